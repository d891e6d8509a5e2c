/*
 * Checks what the page tells the phone about wrong PINs counted on the web, with a stubbed
 * localStorage for the record and a mock in place of the plugin.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { readAndroidPinAccounting } from './lockTimingBridge.ts';

afterEach(() => vi.unstubAllGlobals());

// The string "3" isn't a finite number, so that record is dropped and 0 is sent.
test.each([
  [undefined, 0, false],
  ['{"wrongAttempts":"3","acceptingFrom":0}', 0, false],
  ['{"wrongAttempts":-3,"acceptingFrom":0}', 0, false],
  ['{"wrongAttempts":2.2,"acceptingFrom":1700000000000}', 3, true],
  ['{"wrongAttempts":1e12,"acceptingFrom":0}', 2147483647, false],
])('a page that counted %s tells the phone %i', async (kept, wrongAttempts, pending) => {
  vi.stubGlobal('localStorage', { getItem: () => kept ?? null });
  const getPinWait = vi.fn();
  vi.stubGlobal('phoneShell', { plugins: { LockTiming: { getPinWait } } });
  await readAndroidPinAccounting();
  expect(getPinWait).toHaveBeenCalledWith({
    owner: expect.stringMatching(/^[0-9a-f-]{36}$/),
    legacyWrongAttempts: wrongAttempts,
    legacyPending: pending,
  });
});
