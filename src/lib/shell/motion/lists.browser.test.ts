/*
 * Renders small lists in a real browser, changes what they hold and checks where things stand on
 * the screen, in the middle of a move and after it. The list tests note positions before a
 * rerender, compare them right after it, and often wait until the document has no animations left
 * to compare again. Other tests build bare elements by hand and call a motion function on them
 * directly. All share one document, so the motion setting and the page change mark are reset
 * before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { clearPageChangeMark, markPageChange } from './arrival.ts';
import { fadeOutOfFlow } from './listItems.ts';
import MovingList from './MovingList.test.svelte';
import { restOutOfSight } from './restOutOfSight.ts';
import SwappedText from './SwappedText.test.svelte';

/**
 * Rounded, so that fractions of a pixel do not break the comparisons. It throws if nothing
 * matches, whereas item() answers null.
 */
const box = (selector: string) => {
  const { top, left } = document.querySelector(selector)!.getBoundingClientRect();
  return { top: Math.round(top), left: Math.round(left) };
};
const item = (name: string) => document.querySelector<HTMLElement>(`[data-item="${name}"]`);
/**
 * A finished animation that still fills is counted too, so a clone held that way has to be removed
 * before this turns true.
 */
const isStill = () => document.getAnimations().length === 0;
const nextFrame = () => new Promise(requestAnimationFrame);

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'normal';
  // A mark left by an earlier test would keep the lists from moving.
  clearPageChangeMark();
});

const BUSY_FRAME_MS = 40;

/**
 * Follows an element until nothing moves, and answers its largest step between two frames. What
 * moves on while a busy machine skips frames is no jump.
 */
const largestStep = async (selector: string) => {
  let largest = 0;
  let last = { ...box(selector), at: performance.now() };
  // At least one frame is compared, even if no animation is running yet.
  do {
    await nextFrame();
    const now = { ...box(selector), at: performance.now() };
    const step = Math.max(Math.abs(now.top - last.top), Math.abs(now.left - last.left));
    if (now.at - last.at < BUSY_FRAME_MS) largest = Math.max(largest, step);
    last = now;
  } while (!isStill());
  // One more frame shows whether anything shifts vertically once the last animation has let go.
  await nextFrame();
  return Math.max(largest, Math.abs(box(selector).top - last.top));
};

/** A busy machine can skip the frames in between. */
const IF_BUSY = { retry: 3 };

// The watched element ends up "travel" px from its start, and each counted step must stay below
// half of that: 25px for rows, 55px for tabs.
test.each([
  { kind: 'rows', without: ['a', 'c'], watched: '[data-item="c"]', travel: 50 },
  { kind: 'rows', without: ['a', 'b'], watched: '[data-below]', travel: 50 },
  { kind: 'tabs', without: ['a', 'c'], watched: '[data-item="c"]', travel: 110 },
] as const)(
  '$kind make room without a jump',
  IF_BUSY,
  async ({ kind, without, watched, travel }) => {
    const { rerender } = await render(MovingList, { kind, names: without });
    const start = box(watched);
    await rerender({ names: ['a', 'b', 'c'] });
    expect(await largestStep(watched)).toBeLessThan(travel / 2);
    const end = box(watched);
    // Adding both axes lets one check serve rows, which move down, and tabs, which move sideways.
    expect(end.top - start.top + end.left - start.left).toBe(travel);
  },
);

test('a chip that leaves a wrapped row lets the others slide, and nothing below jumps', async () => {
  const names = ['a', 'b', 'c', 'd'];
  const { rerender } = await render(MovingList, { kind: 'chips', names });
  const [second, third] = [box('[data-item="b"]'), box('[data-item="c"]')];
  const below = box('[data-below]');
  await rerender({ names: ['a', 'c', 'd'] });
  // The chip is pinned where it stood, so the layout has closed up already. The others only look
  // unmoved: their animations start from the old places, and a margin on the list holds up what is
  // below.
  expect(getComputedStyle(item('b')!).position).toBe('fixed');
  expect(box('[data-item="b"]')).toEqual(second);
  expect(box('[data-item="c"]')).toEqual(third);
  expect(box('[data-below]')).toEqual(below);
  await expect.poll(isStill).toBe(true);
  expect(item('b')).toBeNull();
  expect(box('[data-item="c"]')).toEqual(second);
  expect(box('[data-below]').top).toBe(below.top - 50);

  // The way back mirrors this: the third chip is still seen in the second place, although the
  // layout has made room again.
  await rerender({ names });
  expect(box('[data-item="c"]')).toEqual(second);
  await expect.poll(isStill).toBe(true);
  expect(box('[data-item="c"]')).toEqual(third);
});

test('a tile that takes another shape shows the old one until it is in its new place', async () => {
  const { rerender, container } = await render(MovingList, {
    kind: 'tiles',
    names: ['a', 'b', 'c', 'd', 'e'],
  });
  const tile = item('e')!;
  const width = (element: Element) => Math.round(element.getBoundingClientRect().width);
  // The whole markup is kept, to prove at the end that the move leaves no style or attribute on
  // the tile.
  const [before, { left }] = [tile.outerHTML, box('[data-item="e"]')];
  await rerender({ names: ['a', 'b', 'd', 'e'] });
  // Clones are appended in the order of their siblings, so the one for the last tile comes last.
  const clone = [...container.querySelectorAll('[data-list] > [aria-hidden]')].at(-1)!;
  expect([width(clone), width(tile)]).toEqual([155, 320]);
  expect(Math.round(clone.getBoundingClientRect().left)).toBe(left);
  // Without its data attributes the clone cannot be found in place of the real tile.
  expect(clone.hasAttribute('data-item')).toBe(false);
  expect(getComputedStyle(tile).opacity).toBe('0');
  await expect.poll(isStill).toBe(true);
  expect(clone.isConnected).toBe(false);
  expect(tile.outerHTML).toBe(before);
});

test('right after a change of screen only what was sent away moves', async () => {
  const { rerender } = await render(MovingList, { kind: 'rows', names: ['a', 'b', 'c'] });
  markPageChange();
  // Only this row is marked as sent away: "a" and "c" go at once, and "d" appears without an
  // animation.
  item('b')!.dataset.intentionalTileExit = '';
  await rerender({ names: ['d'] });
  await nextFrame();
  const seen = ['a', 'b', 'c', 'd'].filter((name) => item(name)?.checkVisibility());
  expect(seen).toEqual(['b', 'd']);
  expect(item('d')!.getAnimations()).toEqual([]);
});

test('what leaves together is measured before the first of it has gone', async () => {
  const row = document.createElement('div');
  row.style.cssText = 'display: flex; width: 200px';
  row.innerHTML = '<p style="flex: 1 0 0">a</p><p style="flex: 1 0 0">b</p>';
  document.body.replaceChildren(row);
  const both = [...row.querySelectorAll('p')];
  // Both parts share 200px. If the first left the flow before the second was measured, the second
  // would stretch and be fixed at 200px instead of 100px.
  const begin = both.map((part) => fadeOutOfFlow(part, {}, { direction: 'both' }));
  begin.forEach((leave) => leave({ direction: 'out' }));
  await nextFrame();
  expect(both.map(({ style }) => [style.position, style.width])).toEqual([
    ['absolute', '100px'],
    ['absolute', '100px'],
  ]);
});

test('what is wanted again before it has gone stands where it stood, as often as it goes', async () => {
  const { rerender } = await render(SwappedText, { text: 'a' });
  const shown = (text: string) => document.querySelector<HTMLElement>(`[data-text="${text}"]`)!;
  // Going back and forth more than once matters: Svelte reports only the first leaving, and later
  // ones are noticed through "inert".
  for (const text of ['b', 'a', 'b', 'a']) {
    await rerender({ text });
    await nextFrame();
    expect(getComputedStyle(shown(text)).position).toBe('static');
    expect(getComputedStyle(shown(text === 'a' ? 'b' : 'a')).position).toBe('absolute');
  }
});

test('a long list keeps its height while what is out of sight rests', async () => {
  const list = document.createElement('div');
  const parts = [10, 3000, 70, 500].map((height) => {
    const part = document.createElement('div');
    part.innerHTML = `<p style="height: ${height}px; margin: 0"></p>`;
    return part;
  });
  list.append(...parts);
  document.body.replaceChildren(list);
  parts.forEach(restOutOfSight);
  // The child is asked, since resting skips the contents of a part and not the part itself.
  const rests = () =>
    parts.map((part) => !part.firstElementChild!.checkVisibility({ contentVisibilityAuto: true }));
  await expect.poll(rests).toEqual([false, false, true, true]);
  // 10 + 3000 + 70 + 500: the resting parts still take up their real heights.
  expect(list.getBoundingClientRect().height).toBe(3580);
});
