/*
 * Feeds fake plugins to androidKeyAnswer and compares the whole answer it gives. The table fixes
 * hasKey to true, so control goes straight to unlock and the answer depends on what the phone
 * says. The last test starts from a phone without a key and goes through status and create
 * instead.
 */
import { expect, test, vi } from 'vitest';
import { androidKeyAnswer, EMPTY_PROMPT } from './androidKey.ts';
import type { KeystorePlugin } from './keystoreBridge.ts';

/**
 * Mixed case on purpose: the pairs "0a" and "F0" become 10 and 240, and the other 30 bytes are
 * zero.
 */
const hexKey = '0aF'.padEnd(64, '0');
const dataKey = Uint8Array.from([0x0a, 0xf0, ...new Array(30).fill(0)]);
const refused = (outcome: string, wayForward: string) => ({
  kind: 'refused',
  authentication: { outcome, unlocksJournal: false, wayForward },
});

// Cutting one digit leaves 63, and "g" is no hex digit, so neither may yield a key. Every object
// inherits a toString, which must not pass for a known outcome.
test.each([
  [
    { outcome: 'authenticated', hexKey },
    { kind: 'key', dataKey },
  ],
  [
    { outcome: 'authenticated', hexKey, biometricsChanged: true },
    { kind: 'key', dataKey, biometricsChanged: true },
  ],
  [{ outcome: 'authenticated', hexKey: hexKey.slice(1) }, refused('failed', 'retry')],
  [{ outcome: 'authenticated', hexKey: `g${hexKey.slice(1)}` }, refused('failed', 'retry')],
  [{ outcome: 'authenticated' }, refused('failed', 'retry')],
  [{ outcome: 'keyInvalidated' }, { kind: 'invalidated' }],
  [{ outcome: 'cancelled' }, refused('cancelled', 'retry')],
  [{ outcome: 'lockedOut' }, refused('lockedOut', 'deviceCredential')],
  [{ outcome: 'biometricsChanged' }, refused('biometricsChanged', 'deviceCredential')],
  [{ outcome: 'toString' }, refused('failed', 'retry')],
])('a phone that answers %o', async (answer, expected) => {
  // The fake has no status: a call to it would throw, so these rows also show that a known hasKey
  // saves the question.
  const plugin = { unlock: async () => answer } as unknown as KeystorePlugin;
  expect(await androidKeyAnswer(plugin, EMPTY_PROMPT, { hasKey: true })).toEqual(expected);
});

test('a key is made only where one is asked for, and needs a screen lock', async () => {
  const create = vi.fn<KeystorePlugin['create']>(async () => ({ outcome: 'created', hexKey }));
  const plugin = { status: async () => ({ hasKey: false }), create } as unknown as KeystorePlugin;
  expect(await androidKeyAnswer(plugin, EMPTY_PROMPT)).toEqual({ kind: 'invalidated' });
  expect(create).not.toHaveBeenCalled();

  const request = { create: true, authRequired: false };
  expect(await androidKeyAnswer(plugin, EMPTY_PROMPT, request)).toEqual({ kind: 'key', dataKey });
  expect(create).toHaveBeenCalledWith({ authRequired: false });
  create.mockResolvedValue({ outcome: 'anything else' });
  const noLock = refused('noDeviceCredential', 'setDeviceLock');
  expect(await androidKeyAnswer(plugin, EMPTY_PROMPT, request)).toEqual(noLock);
});
