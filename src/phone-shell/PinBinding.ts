/** The phone's key that ties a PIN to the device. */
import { encodeBase64 } from '#lib/data/rules/base64.ts';
import type { ShellMemory } from './memory.ts';

export const PIN_BINDING_KEY = 'pin-binding-key';

export const makePinBinding = (memory: ShellMemory) => {
  const secretFor = async (label: string) => {
    const key = await memory.get<CryptoKey>(PIN_BINDING_KEY);
    // Without a key, before `create` or after `erase`, the answer has no `secret` rather than an
    // error.
    if (!key) return {};
    // The same key and label give the same tag each time, so `read` repeats what `create` returned
    // until a new key is made.
    const tag = await crypto.subtle.sign('HMAC', key, new TextEncoder().encode(label));
    return { secret: encodeBase64(new Uint8Array(tag)) };
  };

  return {
    async create({ label }: { label: string }) {
      const algorithm = { name: 'HMAC', hash: 'SHA-256' };
      // The key can sign but not be exported, and it replaces an earlier one.
      await memory.set(
        PIN_BINDING_KEY,
        await crypto.subtle.generateKey(algorithm, false, ['sign']),
      );
      return secretFor(label);
    },
    read: ({ label }: { label: string }) => secretFor(label),
    erase: () => memory.delete(PIN_BINDING_KEY),
  };
};
