/** Clears what the phone shell itself keeps of the journal. */
import { registerNativePlugin } from '#lib/native/registry.ts';

export const nativeDeviceReset = registerNativePlugin<{
  wipe(): Promise<void>;
  clearWebStorage(): Promise<void>;
}>('lock/session/nativeDeviceResetBridge');
