import { beforeEach, expect, test } from 'vitest';
import { emptyDevice } from '../../../../test/device.ts';
import { countInAdvance } from './countedRoom.ts';

beforeEach(emptyDevice);

test('what is counted in advance outweighs thousands of replaced keys, however often it is', async () => {
  await countInAdvance();
  await countInAdvance();
  const { usage } = await navigator.storage.estimate();
  expect(usage).toBeGreaterThan(1000 * 1000);
  expect(usage).toBeLessThan(2 * 2 ** 20);
});
