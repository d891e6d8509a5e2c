/*
 * Checks that name-based UUIDs are repeatable and that random ones keep their form without
 * crypto.randomUUID.
 */
import { expect, test, vi } from 'vitest';
import { nameBasedUuid, randomUuid } from './recordIdentity.ts';

test('the same source always gets the same UUID, also after an update of the app', async () => {
  expect(await nameBasedUuid('abc')).toBe('6cc43f85-8fbb-5633-8163-7b5af970e2a4');
  // JSON.stringify keeps the order of keys, so it counts as part of the source.
  expect(await nameBasedUuid({ a: 1, b: 2 })).not.toBe(await nameBasedUuid({ b: 2, a: 1 }));
});

test('a browser without its own random UUIDs still gets valid ones', () => {
  const { getRandomValues } = crypto;
  // The stub has no randomUUID, which forces the fallback; getRandomValues needs the real crypto
  // as its receiver.
  vi.stubGlobal('crypto', { getRandomValues: getRandomValues.bind(crypto) });
  const uuids = [randomUuid(), randomUuid()];
  vi.unstubAllGlobals();
  expect(uuids[0]).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);
  expect(uuids[1]).not.toBe(uuids[0]);
});
