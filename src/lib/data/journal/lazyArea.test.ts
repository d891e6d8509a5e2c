import { expect, test, vi } from 'vitest';
import { lazyArea } from './lazyArea.ts';

test('an area is fetched once, with its first call, and again only after a failure', async () => {
  const load = vi
    .fn(async () => ({ double: async (value: number) => value * 2 }))
    .mockRejectedValueOnce(new Error('offline'));
  const area = lazyArea(load)(['double']);
  expect(load).not.toHaveBeenCalled();
  await expect(Promise.all([area.double(1), area.double(2)])).rejects.toThrow('offline');
  expect(await Promise.all([area.double(1), area.double(2)])).toEqual([2, 4]);
  expect(load).toHaveBeenCalledTimes(2);
});
