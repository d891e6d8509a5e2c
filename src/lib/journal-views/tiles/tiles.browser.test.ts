/*
 * Tries a tile in a real browser: its number counting up, the link and the buttons on one card,
 * and where the focus goes when a card leaves. Values on their way are read right after rendering,
 * final ones are polled, because the count runs over several frames.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { readTileNumber } from './tileNumber.ts';
import Tile from './Tile.svelte';
import TileShelf from './TileShelf.test.svelte';

const root = document.documentElement;
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const value = () => find('[data-tile-value]')?.textContent;

// The mark sits on the document's root and outlives a test, so the 'reduce' set below would
// otherwise carry over.
beforeEach(() => {
  root.dataset.a11yMotion = 'normal';
});

test('a number counts up to itself and on from there; anything else stands at once', async () => {
  const card = { key: 'days', title: 'Days', href: '#days' };
  const tile = await render(Tile, { ...card, value: '40' });
  expect(Number(value())).toBeLessThan(40);
  await expect.poll(value).toBe('40');
  await tile.rerender({ ...card, value: '60' });
  // The second count goes on from 40; starting at zero again would fail here.
  expect(Number(value())).toBeGreaterThanOrEqual(40);
  await expect.poll(value).toBe('60');
  await tile.rerender({ ...card, value: '4 mg' });
  expect(value()).toBe('4 mg');

  root.dataset.a11yMotion = 'reduce';
  await tile.rerender({ ...card, value: '80' });
  expect(value()).toBe('80');
  // Only '7' reads the same when written again. '07' consists of digits but comes back as '7', and
  // the other four fail the digit check, which makes five undefined.
  expect(['7', '07', '1,200', '4.5', '', undefined].map(readTileNumber)).toEqual([
    7,
    ...Array.from({ length: 5 }),
  ]);
});

test('the card leads on, its buttons do only what they say', async () => {
  location.hash = '';
  const marks: boolean[] = [];
  // Looked up inside the handler, because the mark has to be there before the action runs.
  const act = vi.fn(() =>
    marks.push(find('[data-tile]')!.hasAttribute('data-intentional-tile-exit')),
  );
  const dismiss = vi.fn();
  const tile = await render(Tile, {
    key: 'wear',
    title: 'Binding now',
    note: 'since 9:00',
    href: '#wear',
    action: { icon: 'stop', label: 'Stop wear timer', onclick: act },
    dismiss: { label: 'Hide', onclick: dismiss },
  });
  await userEvent.tab();
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  expect([act.mock.calls.length, marks]).toEqual([1, [true]]);
  await tile.getByRole('button', { name: 'Hide' }).click();
  expect([dismiss.mock.calls.length, location.hash]).toEqual([1, '']);
  // These handlers leave the tile standing, so the mark must go away again by itself.
  await expect.poll(() => find('[data-intentional-tile-exit]')).toBeNull();

  // The note belongs to the card, too.
  const { left, top } = tile.getByText('since 9:00').element().getBoundingClientRect();
  // Clicks whatever lies on top at that point, as a pointer would, so anything covering the link
  // there would show.
  (document.elementFromPoint(left + 2, top + 8) as HTMLElement).click();
  expect(location.hash).toBe('#wear');
});

test('the keyboard goes on from the next card when one goes, and from the heading after the last', async () => {
  const shelf = await render(TileShelf);
  const hide = async (key: string) => {
    // The focus has to be inside the card that goes, or there would be nothing to hand on.
    (shelf.getByRole('button', { name: `Hide ${key}` }).element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => find(`[data-tile="${key}"]`)).toBeNull();
  };
  await hide('doses');
  expect(document.activeElement).toBe(find('[data-tile="letter"]'));
  await hide('letter');
  expect(document.activeElement).toBe(find('h1'));
});
