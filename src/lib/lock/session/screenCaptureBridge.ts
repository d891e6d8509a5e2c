/** Keeps the app out of screenshots, screen recordings and the list of recent apps. */
import { registerNativePlugin } from '#lib/native/registry.ts';

export const androidScreenCapture = registerNativePlugin<{
  setAllowed(options: { allowed: boolean }): Promise<void>;
}>('lock/session/screenCaptureBridge');
