/*
 * Renders the screen with the breathing figure and checks that the breath keeps its place through
 * pauses, and that the list of links follows the journal. Time is a variable that the tests move
 * by hand: the clock and the animation frames both read it, so the breath advances by exact
 * amounts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { openJournal } from '../../../test/openJournal.ts';
import SafeSpace from './+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const rows = () =>
  [...document.querySelectorAll<HTMLElement>('[data-list-row]')].map((row) => row.dataset.listRow);
const toggle = () => find('[data-breath-toggle]')!;
const action = () => find('[data-breath-stage]')!.ariaLabel;
const spoken = () => find('[data-breath-word]')!.textContent;
const marker = () => find('[data-breath-figure] > circle:last-child')!.getAttribute('cx');

let now = 0;
/**
 * The event alone would not do, as whoever hears it reads the state from the document.
 */
const show = (visibilityState: DocumentVisibilityState) => {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(visibilityState);
  document.dispatchEvent(new Event('visibilitychange'));
};

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  now = 1000;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  // Frames come by timer and carry the set time. The timer's number serves as the frame's, so that
  // cancelling clears the right one.
  vi.spyOn(window, 'requestAnimationFrame').mockImplementation((draw) =>
    Number(setTimeout(() => draw(now), 5)),
  );
  vi.spyOn(window, 'cancelAnimationFrame').mockImplementation((frame) => clearTimeout(frame));
});
afterEach(() => vi.restoreAllMocks());

test('the breath goes on, rests, and rests by itself while the app is out of sight', async () => {
  await openJournal();
  await render(SafeSpace);
  expect(spoken()).toBe('');
  toggle().click();
  await expect.poll(spoken).toBe('Inhale');
  // The breath out runs from 8000 to 12,000 ms, so 9000 lies a quarter into it.
  now += 9000;
  await expect.poll(spoken).toBe('Exhale');
  const place = marker();

  show('hidden');
  await expect.poll(action).toBe('Begin breathing');
  // If this minute counted, the breath would be at 69,000 ms, which is 5000 into a cycle and thus
  // a hold.
  now += 60_000;
  show('visible');
  await expect.poll(action).toBe('Pause');
  expect([spoken(), marker()]).toEqual(['Exhale', place]);

  // Paused by the person this time, so coming back into sight must not set it going again. Had it
  // gone on, 13,000 ms would be a hold.
  toggle().click();
  show('hidden');
  show('visible');
  now += 4000;
  await expect.poll(action).toBe('Begin breathing');
  expect([spoken(), marker()]).toEqual(['Exhale', place]);
});

test('good moments are offered as soon as there is one', async () => {
  await openJournal();
  await render(SafeSpace);
  expect(rows()).toEqual(['resources']);
  // The screen stays mounted: the new row must come from the change in the journal, without a
  // reload.
  await journal.entries.upsertEntry({ epochDay: todayEpochDay(), mood: 2, starred: true });
  await expect.poll(rows).toEqual(['resources', 'evidence']);
});
