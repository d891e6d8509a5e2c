/** The phone's app as a whole. */
import { registerNativePlugin, type PluginListenerHandle } from './registry.ts';

/** What a plugin answered after the app that had called it was closed. */
export interface RestoredResult {
  readonly pluginId: string;
  readonly methodName: string;
  readonly success: boolean;
  readonly data?: Readonly<Record<string, unknown>>;
  readonly error?: { readonly data?: Readonly<Record<string, unknown>> };
}

export const phoneApp = registerNativePlugin<{
  addListener(
    event: 'appRestoredResult',
    listener: (result: RestoredResult) => void,
  ): Promise<PluginListenerHandle>;
  /** While somebody listens, the phone leaves its back button to the app. */
  addListener(event: 'backButton', listener: () => void): Promise<PluginListenerHandle>;
  minimizeApp(): Promise<void>;
}>('native/backNavigation');
