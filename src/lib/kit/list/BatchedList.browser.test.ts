import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import LongList from './LongList.test.svelte';

const rowCount = () => document.querySelectorAll('.row').length;
const more = () => document.querySelector<HTMLElement>('[data-batched-more]');
const settled = () => new Promise((resolve) => setTimeout(resolve, 100));

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'reduce';
});

test('a list grows by its button, and shows as much again when one comes back', async () => {
  const props = { count: 75, listKey: 'doses', autoGrow: false };
  const { unmount } = await render(LongList, props);
  const seen: [number, string | undefined][] = [];
  for (let press = 0; press < 3; press += 1) {
    seen.push([rowCount(), more()?.innerText]);
    if (more()) await page.elementLocator(more()!).click();
  }
  expect(seen).toEqual([
    [30, 'Show 30 more'],
    [60, 'Show 15 more'],
    [75, undefined],
  ]);
  await unmount();
  const again = await render(LongList, props);
  expect(rowCount()).toBe(75);
  await again.unmount();
  await render(LongList, { ...props, listKey: 'episodes' });
  expect(rowCount()).toBe(30);
});

test('an item that must be in sight opens its batch, for this visit only', async () => {
  const props = { count: 75, listKey: 'labs', autoGrow: false };
  const { rerender, unmount } = await render(LongList, { ...props, focusIndex: 31 });
  expect(rowCount()).toBe(60);
  await rerender({ focusIndex: 65 });
  expect(rowCount()).toBe(75);
  await unmount();
  await render(LongList, props);
  expect(rowCount()).toBe(30);
});

test('a list grows by itself while its end is near, and no further', async () => {
  await render(LongList, { count: 200, listKey: 'visits' });
  await settled();
  expect(rowCount()).toBe(30);
  const region = document.querySelector('[data-app-scroll-region]')!;
  region.scrollTop = region.scrollHeight;
  await expect.poll(rowCount).toBe(60);
  await settled();
  expect(rowCount()).toBe(60);
});

test('a new record comes softly, a further batch at once', async () => {
  document.documentElement.dataset.a11yMotion = 'normal';
  const movingRows = () => {
    const moving = document.getAnimations().map(({ effect }) => (effect as KeyframeEffect).target);
    return new Set(moving.map((element) => element?.closest('.record')).filter(Boolean)).size;
  };
  const { rerender } = await render(LongList, { count: 75, listKey: 'changes', autoGrow: false });
  await expect.poll(movingRows).toBe(0);
  more()!.click();
  await expect.poll(rowCount).toBe(60);
  expect(movingRows()).toBe(0);
  await rerender({ count: 20 });
  await expect.poll(rowCount).toBe(20);
  void rerender({ count: 21 });
  await expect.poll(movingRows).toBe(1);
});
