/** The phone's back gesture, which a screen can follow while the finger still moves. */
import { registerNativePlugin, type PluginListenerHandle } from './registry.ts';

export const androidStepBack = registerNativePlugin<{
  /** Unless armed, the phone shows the gesture in its own way. */
  setArmed(options: { readonly armed: boolean }): Promise<void>;
  addListener(
    event: 'backStarted' | 'backCancelled',
    listener: () => void,
  ): Promise<PluginListenerHandle>;
  addListener(
    event: 'backProgress',
    listener: (gesture: { readonly progress: number }) => void,
  ): Promise<PluginListenerHandle>;
}>('native/stepBackBridge');
