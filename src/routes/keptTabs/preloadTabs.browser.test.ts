import { preloadCode } from '$app/navigation';
import { afterEach, expect, test, vi } from 'vitest';
import { preloadTabs } from './preloadTabs.ts';

vi.mock('$app/navigation', () => ({ preloadCode: vi.fn() }));

const root = document.documentElement;
const touch = (type: string) =>
  document.body.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1 }));
const loaded = () => vi.mocked(preloadCode).mock.calls.map(([path]) => path);
const aWhile = () => new Promise((resolve) => setTimeout(resolve, 200));

afterEach(() => delete root.dataset.splash);

test('the other tabs are loaded one by one, while nothing else is going on', async () => {
  vi.mocked(preloadCode).mockReturnValue(new Promise(() => {}));
  root.dataset.splash = '';
  const first = new AbortController();
  const aborted = preloadTabs(first.signal);
  await aWhile();
  expect(loaded()).toEqual([]);
  delete root.dataset.splash;
  await expect.poll(loaded).toEqual(['/calendar']);
  await aWhile();
  expect(loaded()).toHaveLength(1);
  first.abort();
  await aborted;

  vi.mocked(preloadCode).mockResolvedValue();
  const rest = preloadTabs(new AbortController().signal);
  touch('pointerdown');
  await aWhile();
  expect(loaded()).toHaveLength(1);
  touch('pointerup');
  await rest;
  expect(loaded()).toEqual(['/calendar', '/stats', '/more']);
});
