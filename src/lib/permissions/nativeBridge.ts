/** What the phone lets the app record, and the way to the phone's own page about the app. */
import { registerNativePlugin } from '#lib/native/registry.ts';

export const nativePermissions = registerNativePlugin<{
  getStatus(): Promise<{ readonly microphone?: string; readonly camera?: string }>;
  openAppInfo(): Promise<unknown>;
}>('permissions/nativeBridge');
