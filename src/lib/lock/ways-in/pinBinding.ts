/**
 * Four digits alone could be guessed in seconds, so they are joined to a secret of this device. On a
 * phone the key store guards it. A browser keeps it readable among its own files: whoever copies
 * those can try all PINs in about half an hour, and only a passphrase withstands that.
 */
import { encodeBase64 } from '#lib/data/rules/base64.ts';
import { nativePinBindingPlugin } from './pinBindingBridge.ts';
import { deviceKeyRecord } from '../keys/deviceKeyDatabase.ts';

/** Never changes: with another label no stored PIN would fit. */
const BINDING_LABEL = 'journal-pin-binding:v01';

export interface PinBindingStore {
  /** Makes a new key in place of any earlier one, and answers with its secret. */
  create(): Promise<string>;
  read(): Promise<string>;
  remove(): Promise<void>;
}

export class DeviceBindingUnavailableError extends Error {
  override readonly name = 'DeviceBindingUnavailableError';
}

const secretOf = async (key: CryptoKey) => {
  const tag = await crypto.subtle.sign('HMAC', key, new TextEncoder().encode(BINDING_LABEL));
  return encodeBase64(new Uint8Array(tag));
};

const record = deviceKeyRecord('journal-pin-binding');

export const browserPinBinding = (): PinBindingStore => ({
  async create() {
    const algorithm: HmacKeyGenParams = { name: 'HMAC', hash: 'SHA-256' };
    const key = await crypto.subtle.generateKey(algorithm, false, ['sign']);
    await record.save(key);
    return secretOf(key);
  },
  async read() {
    const key = await record.load();
    if (key) return secretOf(key);
    throw new DeviceBindingUnavailableError(
      'this browser no longer holds the device key this PIN was bound to',
    );
  },
  remove: () => record.remove(),
});

export const nativePinBinding = (): PinBindingStore => {
  const secretFrom = ({ secret }: { secret?: string }, refusal: string) => {
    if (secret) return secret;
    throw new DeviceBindingUnavailableError(refusal);
  };
  const label = BINDING_LABEL;
  return {
    create: async () =>
      secretFrom(
        await nativePinBindingPlugin.create({ label }),
        'the phone did not bind a key to this PIN',
      ),
    read: async () =>
      secretFrom(
        await nativePinBindingPlugin.read({ label }),
        'this phone no longer holds the device key this PIN was bound to',
      ),
    remove: () => nativePinBindingPlugin.erase(),
  };
};
