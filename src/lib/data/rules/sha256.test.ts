/*
 * Checks the piecewise hash against the browser's own at lengths around the block border: 55 bytes
 * still leave room for the padding, 56 need another block.
 */
import { expect, test } from 'vitest';
import { createSha256 } from './sha256.ts';

test.each([0, 1, 55, 56, 63, 64, 65, 119, 120, 128, 100_003])(
  '%i bytes in pieces give the same as all at once',
  async (length) => {
    const bytes = Uint8Array.from({ length }, (_, i) => (i * 151 + (i >> 8)) % 256);
    const sha256 = createSha256();
    // 37 doesn't divide 64, so pieces run across block borders.
    for (let start = 0; start < length; start += 37)
      sha256.update(bytes.subarray(start, start + 37));
    const whole = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes));
    expect(sha256.digest()).toEqual(whole);
  },
);
