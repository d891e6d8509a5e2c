/*
 * Seals one short text, opens it again, then expects six spoiled attempts to end in the same error
 * class.
 */
import { expect, test } from 'vitest';
import {
  DecryptionFailedError,
  openSealedBytes,
  SEALED_OVERHEAD_BYTES,
  sealBytes,
} from './sealedBytes.ts';

const text = (value: string) => new TextEncoder().encode(value);
const key = new Uint8Array(32).fill(7);

test('sealed bytes open only whole, with their key and in their own place', async () => {
  const secret = text('wear it today');
  const sealed = await sealBytes(key, secret, text('a.jpg'));
  expect(sealed).toHaveLength(secret.length + SEALED_OVERHEAD_BYTES);
  expect(await openSealedBytes(key, sealed, text('a.jpg'))).toEqual(secret);

  // The 13 bytes of text lie at 12 to 24, behind the nonce, so byte 20 is encrypted text. `with`
  // copies, which leaves `sealed` whole for the other attempts.
  const changed = sealed.with(20, sealed[20] ^ 1);
  const attempts: Parameters<typeof openSealedBytes>[] = [
    [new Uint8Array(32), sealed, text('a.jpg')],
    [key, sealed, text('b.jpg')],
    [key, sealed],
    [key, changed, text('a.jpg')],
    [key, sealed.subarray(0, 20), text('a.jpg')],
    [key, new Uint8Array()],
  ];
  for (const attempt of attempts) {
    await expect(openSealedBytes(...attempt)).rejects.toBeInstanceOf(DecryptionFailedError);
  }
});
