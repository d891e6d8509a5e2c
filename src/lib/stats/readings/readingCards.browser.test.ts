/*
 * Checks in a browser how number headlines are read, and how the cards of a stage appear, count
 * and move. The table calls `readHeadlineNumber` alone, while the other tests render
 * `ReadingsStage`, change its props with `rerender` and read data attributes and running
 * animations. End states are polled because motion takes time; what must hold at once is asserted
 * directly.
 */
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { clearPageChangeMark } from '#lib/shell/motion/arrival.ts';
import { placeGridCells } from './gridCells.ts';
import { readHeadlineNumber } from './headlineNumber.ts';
import ReadingsStage from './ReadingsStage.test.svelte';

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const card = (key: string) => find(`[data-reading="${key}"]`)!;
const headline = (key: string) => card(key)?.querySelector('[data-reading-headline]')?.textContent;
const state = () => find('[data-read-group]')?.dataset.readGroup;
const place = (key: string) => [card(key).dataset.col, card(key).dataset.below];
const motions = (key: string) =>
  card(key)
    .getAnimations()
    .map(({ id }) => id)
    .filter(Boolean);

// The last test leaves reduced motion on the root element, which outlives a rendered stage, so it
// is set back before each test.
beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'normal';
  clearPageChangeMark();
});

// In "1,250 zł" three digits follow the comma, so it parts thousands and 7 gets no decimals; in
// "£1,250.50" two digits follow the point, so 7 becomes "£7.00".
test.each([
  ['42', 42, '7'],
  ['3.4', 3.4, '7.0'],
  ['£1,250.50', 1250.5, '£7.00'],
  ['1,250 zł', 1250, '7 zł'],
  ['Femininity\n20 → 70', undefined, undefined],
  ['5 o’clock shadow', undefined, undefined],
  ['dose day', undefined, undefined],
])('the number in "%s" is %s', (text, value, seven) => {
  const number = readHeadlineNumber(text);
  expect([number?.value, number?.format(7)]).toEqual([value, seven]);
  if (number) expect(number.format(number.value)).toBe(text);
});

test('what was held back appears in one piece, and then its figures count up', async () => {
  const stage = { cards: { mood: '42', tags: 'calm' } };
  const { rerender } = await render(ReadingsStage, { ...stage, ready: false });
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect([state(), headline('mood'), headline('tags')]).toEqual(['held', '0', 'calm']);
  expect(card('mood').checkVisibility({ visibilityProperty: true })).toBe(false);

  await rerender({ ...stage, ready: true });
  await expect.poll(state).toBe('shown');
  await expect.poll(() => headline('mood')).toBe('42');
  await expect.poll(() => find('[data-skeleton]')).toBeNull();

  // The shown stage must not go back to being held when `ready` turns false, and the count goes on
  // from 42 instead of starting again at 0.
  await rerender({ cards: { mood: '45' }, ready: false });
  expect(state()).toBe('shown');
  expect(Number(headline('mood'))).toBeGreaterThanOrEqual(42);
  await expect.poll(() => headline('mood')).toBe('45');
});

test('cells move up when one goes, which fades where it was', async () => {
  expect(placeGridCells(3, 0).map(({ col, below }) => [col, below])).toEqual([
    [0, false],
    [0, true],
    [0, true],
  ]);
  const cards = { a: '1', b: '2', c: '3' };
  const { rerender } = await render(ReadingsStage, { cards });
  await expect.poll(state).toBe('shown');
  expect(place('c')).toEqual(['2', undefined]);

  // Measured before the removal, since the fading card has to keep this left edge while "b"
  // already travels into column 0.
  const { left } = card('a').getBoundingClientRect();
  await rerender({ cards: { b: '2', c: '3' } });
  await expect.poll(() => place('b')).toEqual(['0', undefined]);
  expect(motions('b').sort()).toEqual(['cell-rule', 'cell-travel']);
  expect(card('a').getBoundingClientRect().left).toBeCloseTo(left, 0);
  await expect.poll(() => card('a')).toBeNull();
  await expect.poll(() => motions('b')).toEqual([]);

  // A narrower grid: one more row.
  await rerender({ cards: { b: '2', c: '3' }, columns: 1, width: 200 });
  await expect.poll(() => place('c')).toEqual(['0', '']);
  await expect.poll(() => motions('c')).toEqual([]);

  // With reduced motion "b" must be gone as soon as "c" has its new place, so the next check does
  // not poll.
  document.documentElement.dataset.a11yMotion = 'reduce';
  await rerender({ cards: { c: '3' }, columns: 1, width: 200 });
  await expect.poll(() => place('c')).toEqual(['0', undefined]);
  expect([card('b'), motions('c')]).toEqual([null, []]);
});
