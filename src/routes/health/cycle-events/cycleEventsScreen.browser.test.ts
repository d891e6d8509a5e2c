/*
 * Drives the cycle events page in a browser, from the empty notice through logging, editing and
 * deleting to the week strip and the history chart. Each test opens a new journal, and some add
 * events before rendering. Actions go through the page's buttons, and the results are read from
 * the list, the chart or the journal itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import CycleEventsScreen from './+page.svelte';
import type { CycleEventKind } from '#lib/data/health/cycleEventKinds.ts';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const { cycleEvents } = journal;

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Waits until the button exists and is enabled, because a click on a disabled one would be lost
 * without an error.
 */
const press = async (selector: string) => {
  await expect.poll(() => find(selector)?.matches(':not(:disabled)')).toBe(true);
  find(selector)!.click();
};
const count = (selector: string) => document.querySelectorAll(selector).length;
/**
 * Awaited before the next sheet is opened. Otherwise selectors such as the save button could still
 * match the sheet that is closing.
 */
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();
const listed = () =>
  [...document.querySelectorAll('[data-cycle-event] [data-row-title]')].map(({ textContent }) =>
    textContent.trim(),
  );
const pickDay = (day: number) => press(`button:has([data-week-cell="${day}"])`);
const chosenKind = () => find('[data-sheet] [role="radio"][aria-checked="true"]')?.innerText;
const add = (epochDay: number, kind: CycleEventKind = 'spotting') =>
  cycleEvents.upsertCycleEvent({ epochDay, kind });

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  await openJournal();
});
afterEach(() => void vi.useRealTimers());

test('an event is logged, corrected, deleted and brought back', async () => {
  await render(CycleEventsScreen);
  await press('[data-notice="cycle-events-empty"] button');
  expect(count('.day-strip, .cycle-event-chart')).toBe(0);
  await press('[data-save-cycle-event]');
  await expect.poll(listed).toEqual(['Period occurred']);
  await sheetIsGone();

  await press('[data-cycle-events-today]');
  await page.getByRole('radio', { name: 'Spotting' }).click();
  await press('[data-save-cycle-event]');
  await expect.poll(listed).toEqual(['Spotting']);
  // toMatchObject also compares the length of an array, so this shows that the event was changed
  // in place and no second one was added.
  expect(await cycleEvents.getCycleEvents()).toMatchObject([{ kind: 'spotting', epochDay: today }]);
  await sheetIsGone();

  await press('[data-cycle-event]');
  await press('[data-delete-cycle-event]');
  await expect.element(page.getByText(/^Delete the Spotting entry from /)).toBeVisible();
  await press('[data-confirm-delete-cycle-event]');
  await expect.poll(() => find('[data-notice="cycle-events-empty"]')).not.toBeNull();
  // Calls the undo action of the latest toast directly, without looking for its button.
  toasts().at(-1)!.onAction!();
  await expect.poll(listed).toEqual(['Spotting']);
});

test('a day opens its first event, or a new one on that day; weeks reach back to the first', async () => {
  await add(today - 9);
  await add(today - 2, 'nothing_this_month');
  await add(today - 2);
  await render(CycleEventsScreen);
  // The event of nine days ago lies outside the week shown, so it isn't listed until the strip
  // goes back. Of the two on one day, the one added first comes first, and that is also the one a
  // tap on the day opens.
  await expect.poll(listed).toEqual(['Nothing this month', 'Spotting']);
  await pickDay(today - 2);
  await expect.poll(chosenKind).toBe('Nothing this month');
  await press('[data-close-record]');
  await sheetIsGone();
  await pickDay(today - 3);
  // Nothing is logged on this day, so the sheet starts a new event with its preset kind.
  await expect.poll(chosenKind).toBe('Period occurred');
  await press('[data-save-cycle-event]');
  await expect.poll(listed).toEqual(['Nothing this month', 'Spotting', 'Period occurred']);
  await sheetIsGone();

  await press('[data-strip-earlier]');
  await expect.poll(listed).toEqual(['Spotting']);
  // The week with the oldest event is the last one that can be reached.
  expect(find('[data-strip-earlier]')!.matches(':disabled')).toBe(true);
});

test('the history shows the range that was chosen, and asks for a missing end', async () => {
  await add(today - 400);
  await add(today);
  await render(CycleEventsScreen);
  // Two events are stored, but the one from 400 days ago lies before the range shown at first.
  await expect.poll(() => count('.track .marker')).toBe(1);
  expect(find('[data-cycle-event-history-range]')?.innerText).toMatch(/ to /);
  await press('#cycle-event-range-start');
  await page.getByRole('button', { name: 'Clear date' }).click();
  await expect.element(page.getByText('Choose a start and end date.')).toBeVisible();
  expect(count('.cycle-event-chart, [data-cycle-event-history-range]')).toBe(0);
});
