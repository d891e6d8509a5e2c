/** The phone's own record of why the app ended. */
import { registerNativePlugin } from './registry.ts';

export const nativeCrash = registerNativePlugin<{
  read(): Promise<{ readonly record?: unknown }>;
  forget(): Promise<void>;
}>('native/nativeCrashBridge');
