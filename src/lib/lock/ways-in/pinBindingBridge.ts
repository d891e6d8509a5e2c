/** The phone's key that ties a PIN to this device. */
import { registerNativePlugin } from '#lib/native/registry.ts';

interface PinBindingPlugin {
  /** Makes a new key in place of any earlier one. */
  create(options: { label: string }): Promise<{ readonly secret?: string }>;
  read(options: { label: string }): Promise<{ readonly secret?: string }>;
  erase(): Promise<void>;
}

export const nativePinBindingPlugin = registerNativePlugin<PinBindingPlugin>(
  'lock/ways-in/pinBindingBridge',
);
