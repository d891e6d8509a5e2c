import { expect, test, vi } from 'vitest';
import { lazyArea } from './lazyArea.ts';

test('an area is fetched once, with its first call, and again only after a failure', async () => {
  const area = { getEras: async (days: number) => days * 2 };
  const load = vi.fn(async () => area).mockRejectedValueOnce(new Error('offline'));
  const { getEras } = lazyArea('eras', load);
  expect(load).not.toHaveBeenCalled();
  await expect(Promise.all([getEras(1), getEras(2)])).rejects.toThrow('offline');
  expect(await Promise.all([getEras(1), getEras(2)])).toEqual([2, 4]);
  expect(load).toHaveBeenCalledTimes(2);
});

test('what is written first is stored first, whichever of two areas is fetched later', async () => {
  const stored: string[] = [];
  const { upsertEra } = lazyArea('eras', async () => ({
    upsertEra: async (name: string) => void stored.push(name),
  }));
  await upsertEra('Before');
  await Promise.all([upsertEra('After'), (async () => stored.push('a tag'))()]);
  expect(stored).toEqual(['Before', 'After', 'a tag']);
});
