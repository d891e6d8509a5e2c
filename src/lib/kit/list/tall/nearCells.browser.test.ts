import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import TallGrid from './TallGrid.test.svelte';

const region = () => document.querySelector<HTMLElement>('[data-app-scroll-region]')!;
const cells = () => [...document.querySelectorAll<HTMLElement>('.cell')];
const cell = (name: number) => cells().find(({ innerText }) => innerText === String(name));
const focused = () => (document.activeElement as HTMLElement).innerText;
const frame = () => new Promise(requestAnimationFrame);

/** What stands in the middle of the screen, or further up. */
const inSight = (down = 0.5) => {
  const { left, top, height } = region().getBoundingClientRect();
  return (document.elementFromPoint(left + 10, top + down * height) as HTMLElement).innerText;
};
const scrollTo = async (top: number) => {
  region().scrollTop = top;
  await frame();
  await frame();
  await expect.poll(() => cells().length).toBeGreaterThan(100);
};

test('a grid is as high as all its cells, and draws those near what is seen', async () => {
  await render(TallGrid, { count: 2000 });
  const height = region().scrollHeight;
  expect(height).toBeGreaterThan(500 * 50);
  for (const top of [12_000, 300, height]) {
    await scrollTo(top);
    expect(Number(inSight()) % 4).toBe(0);
    expect(cells().length).toBeLessThan(260);
    expect(region().scrollHeight).toBe(height);
  }
});

test('the keyboard goes from one end to the other, and on from where it was', async () => {
  await render(TallGrid, { count: 2000 });
  await scrollTo(12_000);
  page.getByText('before').element().focus({ preventScroll: true });
  await userEvent.tab();
  expect(focused()).toBe('0');
  page.getByText('after').element().focus({ preventScroll: true });
  await userEvent.tab({ shift: true });
  expect(focused()).toBe('1999');

  await scrollTo(12_000);
  cell(1000)!.focus();
  await scrollTo(0);
  await expect.poll(() => inSight()).toBe('20');
  expect(focused()).toBe('1000');
  for (let step = 0; step < 10; step += 1) await userEvent.tab();
  expect(focused()).toBe('1010');
});

test('cells stay in order when one goes, and when the grid becomes wider', async () => {
  const { rerender } = await render(TallGrid, { count: 2000, wantedIndex: 1500 });
  cell(1500)!.scrollIntoView();
  await expect.poll(() => cells().length).toBeGreaterThan(100);
  const place = (name: number) => {
    const { left, top } = cell(name)!.getBoundingClientRect();
    const corner = cell(1500)!.getBoundingClientRect();
    return [(left - corner.left) / 100, (top - corner.top) / 50];
  };
  expect([1501, 1504].map(place)).toEqual([
    [1, 0],
    [0, 1],
  ]);
  await rerender({ without: 1502 });
  expect([1503, 1504].map(place)).toEqual([
    [2, 0],
    [3, 0],
  ]);
  await rerender({ without: undefined, width: 630 });
  await expect.poll(() => place(1506)).toEqual([0, 1]);
  expect(place(1502)).toEqual([2, 0]);
});

test('whoever turns the phone, and turns it back, still looks at the same cells', async () => {
  const { rerender } = await render(TallGrid, { count: 2000 });
  await scrollTo(12_000);
  const seen = Number(inSight(0.1));
  const lastColumn = () => {
    const { left } = region().getBoundingClientRect();
    return Math.max(...cells().map((one) => (one.getBoundingClientRect().left - left) / 100));
  };
  for (const [width, columns] of [
    [630, 6],
    [430, 4],
    [230, 2],
  ]) {
    await rerender({ width });
    await expect.poll(lastColumn).toBe(columns - 1);
    expect(Math.abs(Number(inSight(0.1)) - seen)).toBeLessThan(12);
    expect(region().scrollHeight).toBeGreaterThan((2000 / columns) * 50);
  }
});
