/*
 * Checks that calling `countInAdvance` twice raises the browser's storage estimate by about one
 * megabyte.
 */
import { beforeEach, expect, test } from 'vitest';
import { emptyDevice } from '../../../../test/device.ts';
import { countInAdvance } from './countedRoom.ts';

beforeEach(emptyDevice);

test('what is counted in advance outweighs thousands of replaced keys, however often it is', async () => {
  const readUsage = async () => (await navigator.storage.estimate()).usage!;
  const before = await readUsage();
  await countInAdvance();
  await countInAdvance();
  const added = (await readUsage()) - before;
  expect(added).toBeGreaterThan(1000 * 1000);
  // Two files of 2 ** 20 bytes would reach this bound, so the second call has to reuse the first
  // file.
  expect(added).toBeLessThan(2 * 2 ** 20);
});
