/*
 * Renders the strip once and takes it through different counts and pointer events, reading the
 * results from its data attributes. The steps of the test build on each other: the pointer checks
 * need the first counts, and each label must be gone before the next one is awaited.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import OrderedStrip from './OrderedStrip.svelte';

const stepsOf = (...counts: number[]) =>
  counts.map((count, index) => ({ step: index + 1, count, name: `mood ${index + 1}` }));
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const shares = () =>
  [...document.querySelectorAll('[data-strip-share]')].map(({ textContent }) => textContent.trim());
/**
 * Made by hand, so that the pointer type can be chosen; it bubbles, so a listener further up would
 * hear it as well.
 */
const point = (type: string, pointerType: string) =>
  find('[data-strip-step="1"]')!.dispatchEvent(
    new PointerEvent(type, { pointerType, bubbles: true }),
  );

test('parts tell their share where there is room, and when they are pointed at', async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  // The browser's own pointer may rest on the strip.
  document.body.style.pointerEvents = 'none';
  const countFull = (count: number) => `${count} days`;
  // Of 1000 days, 99 are 9.9%: too little for a text in the part, though its label rounds to the
  // same 10% as its neighbour.
  const { rerender } = await render(OrderedStrip, { steps: stepsOf(100, 99, 801), countFull });
  expect(shares()).toEqual(['10%100', '', '80%801']);
  expect(find('[data-strip-step="2"]')!.ariaLabel).toBe('mood 2 10% · 99 days');

  // The label of a part at the edge stays over the strip.
  point('pointerenter', 'mouse');
  await expect
    .poll(() => find('[data-strip-label]')?.textContent.trim())
    .toBe('mood 1 · 100 · 10%');
  const [strip, label] = ['[data-chart="strip"]', '[data-strip-label]'].map((selector) =>
    find(selector)!.getBoundingClientRect(),
  );
  expect(label.left).toBeGreaterThanOrEqual(strip.left);
  point('pointerleave', 'mouse');
  await expect.poll(() => find('[data-strip-label]')).toBeNull();
  // A touch has no hovering: the first tap opens the label and the second closes it.
  point('pointerup', 'touch');
  await expect.poll(() => find('[data-strip-label]')).not.toBeNull();
  point('pointerup', 'touch');
  await expect.poll(() => find('[data-strip-label]')).toBeNull();

  // Unlike textContent, innerText breaks lines as the layout does, which keeps the two names
  // apart.
  const ends = () => find('[data-strip-ends]')!.innerText.split('\n').filter(Boolean);
  expect(ends()).toEqual(['mood 1', 'mood 3']);
  await rerender({ steps: stepsOf(0, 2, 1, 5, 0) });
  // Empty steps at either end are passed over, so the names are those of steps 2 and 4.
  expect(ends()).toEqual(['mood 2', 'mood 4']);

  // With a total of 0 there is nothing to divide by, and the share must still read 0%.
  await rerender({ steps: stepsOf(0, 0) });
  expect(shares()).toEqual(['', '']);
  expect(find('[data-strip-step="1"]')!.ariaLabel).toBe('mood 1 0% · 0 days');
});
