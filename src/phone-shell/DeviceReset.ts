/** Clears what the phone itself keeps of the journal. */
import { AUTO_EXPORT_KEYS } from './AutoExport.ts';
import { KEYSTORE_KEYS } from './Keystore.ts';
import { PIN_ACCOUNT } from './LockTiming.ts';
import { PIN_BINDING_KEY } from './PinBinding.ts';
import type { ShellMemory } from './memory.ts';

export const makeDeviceReset = (memory: ShellMemory) => ({
  async wipe() {
    const keys = [...KEYSTORE_KEYS, PIN_BINDING_KEY, PIN_ACCOUNT, ...AUTO_EXPORT_KEYS];
    for (const key of keys) await memory.delete(key);
  },
  /** A real phone clears the page's own storage once more; here the page has done all there is. */
  clearWebStorage: async () => {},
});
