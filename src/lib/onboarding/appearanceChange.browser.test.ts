/*
 * Runs changes of palette and theme in a real browser and polls until the transition has cleaned
 * up after itself. Preferences change inside the transition's callback, so the old look is still
 * there right after a choice.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { bloomRingGradient } from './bloom.ts';
import { choosePalette, chooseTheme } from './paletteChange.ts';

const root = document.documentElement;
const look = () => `${prefs.palette} ${prefs.theme}`;
/**
 * `unmark` has to take away both the mark and `--bloom-at`, or this stays false.
 */
const isOver = () => !('appearanceTransition' in root.dataset) && !root.style.cssText;
const rings = () => document.querySelector('[data-bloom-rings]');

beforeEach(() => {
  root.dataset.a11yMotion = 'normal';
  // Supplies the one ring colour; with none, `addRings` adds nothing and the rings could not be
  // seen.
  document.body.innerHTML =
    '<div data-flag-sun><i style="display: block; width: 9px; background: red"></i></div>';
  Object.assign(prefs, { palette: 'trans', theme: 'light' });
});
afterEach(() => void vi.restoreAllMocks());

test('the newest choice wins, also when it takes back one that is still coming', async () => {
  const start = vi.spyOn(document, 'startViewTransition');
  choosePalette('trans');
  chooseTheme('light');
  expect(start).not.toHaveBeenCalled();

  choosePalette('rainbow');
  // The stored palette is still 'trans', yet this choice must replace the pending 'rainbow'.
  choosePalette('trans');
  chooseTheme('dark');
  expect(look()).toBe('trans light');
  await expect.poll(look).toBe('trans dark');
  await expect.poll(rings).not.toBeNull();
  await expect.poll(isOver, { timeout: 5000 }).toBe(true);
  expect([look(), rings()]).toEqual(['trans dark', null]);
});

test('without motion nothing blooms, and without transitions the look is there at once', async () => {
  root.dataset.a11yMotion = 'reduce';
  choosePalette('lesbian');
  await expect.poll(look).toBe('lesbian light');
  expect(rings()).toBeNull();
  await expect.poll(isOver, { timeout: 5000 }).toBe(true);

  // An own property hides the method of the prototype; deleting it below brings the method back.
  Object.defineProperty(document, 'startViewTransition', { value: undefined, configurable: true });
  choosePalette('rainbow');
  expect([look(), isOver()]).toEqual(['rainbow light', true]);
  Reflect.deleteProperty(document, 'startViewTransition');
});

test('the rings lie beyond the page, the innermost first', () => {
  expect(bloomRingGradient(['red', 'blue'], 100, 140)).toBe(
    'radial-gradient(circle farthest-side, transparent 0 100px, blue 100px 114px, #000 114px 120px, red 120px 134px, #000 134px 140px)',
  );
});
