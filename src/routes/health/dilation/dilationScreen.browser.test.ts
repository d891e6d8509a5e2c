/*
 * Drives the dilation screen in a real browser against an opened journal. A test opens the journal
 * first, renders the screen, acts through its buttons and fields, and then checks the words shown
 * and often what the journal stored. Procedures, schedules and sessions are also written straight
 * to the journal while the screen is up, and the screen has to follow without being rendered
 * again. The journal, the toasts and the route are shared by all tests, so each one starts from a
 * reset. Screen updates come late, so most checks poll.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { page as route } from '#lib/kit/record/route.test.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import DilationScreen from './+page.svelte';
import type { JournalAreas } from '#lib/data/journal/journalRegistry.ts';

// Vitest hoists these mocks above the imports. Both names resolve to the module imported here as
// `route`, so the address set before each test is the one the screen's own imports lead to.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const { procedures, taper } = journal;

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * A missing element gives undefined, not true, so this also waits for the element to appear. The
 * wait matters because `click()` on a disabled button does nothing and reports nothing.
 */
const press = async (selector: string) => {
  await expect.poll(() => find(selector)?.matches(':not(:disabled)')).toBe(true);
  find(selector)!.click();
};
/**
 * The words of separate blocks come with line breaks between them. Collapsing them lets a whole
 * row be compared as one line, such as "Today Session 1 of 2 easy".
 */
const wordsOf = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].map(({ innerText }) =>
    innerText.replace(/\s+/g, ' ').trim(),
  );
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();
/**
 * Throws if the form isn't open, so it suits a form that is already on screen.
 */
const canSave = () => find('[data-save-schedule]')!.matches(':not(:disabled)');
/**
 * The pattern fits the frequency label of either kind of stage. The labels have to be unique, so
 * this works while a single stage is shown.
 */
const fillStage = async (frequency: string, days: string) => {
  await page.getByLabelText(/^Every how many days|^How many times a day/).fill(frequency);
  await page.getByLabelText('For how many days').fill(days);
};
/**
 * Surgery nine days ago lies before every start day used below, so no schedule begins too soon
 * unless a test moves the surgery. Resolves to the id of the procedure.
 */
const addProcedure = (name = 'Surgery') =>
  procedures.upsertProcedure({ name, kind: 'vaginoplasty', surgeryEpochDay: today - 9 });
/**
 * `watch` receives the journal's areas, so that a test can replace a method with one that rejects.
 */
const openWith = async (watch?: (areas: JournalAreas) => void) => {
  await openJournal({ watch });
  return addProcedure();
};

beforeEach(() => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  route.url = new URL('https://app.example/health/dilation');
});

test('a schedule is copied in for the procedure that needs it, and changed later', async () => {
  await openJournal();
  await render(DilationScreen);
  await expect.poll(() => find('[data-notice="dilation-no-procedure"] a')).not.toBeNull();
  await addProcedure('First');
  const second = await addProcedure('Second');
  await press('[data-notice="dilation-schedule-empty"] button');
  await fillStage('2', '14');
  // The stage is complete, but with two procedures `draftOfSchedule` preselects neither. With one
  // it would have been chosen already.
  expect(canSave()).toBe(false);
  await page.getByRole('radio', { name: 'Second' }).click();
  await expect.poll(canSave).toBe(true);

  await press('[data-delete-stage]');
  await expect.poll(canSave).toBe(false);
  await press('[data-add-stage]');
  await page.getByRole('radio', { name: 'Times a day' }).click();
  await fillStage('3', '7');
  await press('[data-save-schedule]');
  await expect.poll(() => wordsOf('[data-schedule]')[0]).toMatch(/Second .* 3 times a day$/);
  // A stage typed as times a day is stored with `everyNDays` 1 beside its count.
  const stored = await taper.getTaper();
  expect(stored).toMatchObject({
    procedureId: second,
    startEpochDay: today,
    stages: [{ everyNDays: 1, timesPerDay: 3, days: 7 }],
  });

  await press('[data-schedule]');
  await fillStage('2', '7');
  await press('[data-save-schedule]');
  await expect.poll(() => wordsOf('[data-schedule]')[0]).toMatch(/2 times a day$/);
  // The same id shows that the edit changed the schedule in place and didn't add a second one.
  expect((await taper.getTaper())?.id).toBe(stored!.id);
  // The schedule goes with its procedure. "First" is still there, so the screen asks for a
  // schedule and not for a procedure.
  await procedures.deleteProcedure(second);
  await expect.poll(() => find('[data-notice="dilation-schedule-empty"]')).not.toBeNull();
});

test('a schedule half typed comes back after a lock, and stays when it can’t be saved', async () => {
  await openWith((areas) => {
    areas.taper.upsertTaper = () => Promise.reject(new Error('no'));
  });
  const screen = await render(DilationScreen);
  await press('[data-notice="dilation-schedule-empty"] button');
  await fillStage('2', '14');
  // Unmounting and rendering again plays the lock: the draft has to outlive the component.
  await screen.unmount();
  await render(DilationScreen);
  await expect.element(page.getByLabelText('For how many days')).toHaveValue('14');
  await press('[data-save-schedule]');
  await expect.poll(() => toasts().at(-1)?.message).toBe('Could not save that. Try again.');
  expect(find('[data-stage]')).not.toBeNull();
});

test('sessions are logged, corrected, deleted and brought back', async () => {
  const procedureId = await openWith();
  await taper.upsertTaper({
    procedureId,
    startEpochDay: today - 1,
    stages: [{ everyNDays: 1, timesPerDay: 2, days: 9 }],
  });
  await render(DilationScreen);
  // The second row is pressed, yet the session shows up in the first: sessions are paired with the
  // day's slots from the front, whichever row they were logged from.
  await press('[data-dilation-today="1"]');
  await page.getByLabelText('Note').fill('  easy ');
  await press('[data-save-dilation-session]');
  await expect
    .poll(() => wordsOf('[data-dilation-today]'))
    .toEqual(['Today Session 1 of 2 easy', 'Session 2 of 2 Nothing logged']);
  // The next press is meant for the screen beneath, so the sheet has to be gone first.
  await sheetIsGone();

  await press(`[data-session-day="${today - 1}"]`);
  await press('[data-save-dilation-session]');
  // Without a note the row says "Logged"; a note would stand in its place.
  await expect.poll(() => wordsOf('[data-session-day]')[0]).toMatch(/Session 1 of 2 Logged$/);
  // Yesterday's session was saved last but comes first: the order is by day, not by time of
  // saving.
  expect(await taper.getSessions()).toMatchObject([
    { epochDay: today - 1, note: '' },
    { epochDay: today, note: 'easy' },
  ]);
  await sheetIsGone();

  await press('[data-dilation-today="0"]');
  await press('[data-delete-dilation-session]');
  await press('[data-confirm-delete-dilation-session]');
  await expect.poll(() => wordsOf('[data-dilation-today]')[0]).toMatch(/Nothing logged$/);
  // The newest toast offers the undo, which has to bring back the note as well.
  toasts().at(-1)!.onAction!();
  await expect.poll(() => wordsOf('[data-dilation-today]')[0]).toMatch(/easy$/);
});

test('a schedule is to be looked at again once its surgery comes later, unless somebody has begun', async () => {
  const id = await openWith();
  await taper.upsertTaper({
    procedureId: id,
    startEpochDay: today - 2,
    stages: [{ everyNDays: 1, timesPerDay: 3, days: 14 }],
  });
  await render(DilationScreen);
  // Waiting for the schedule gives the next check its meaning: before loading, the notice would be
  // missing anyway.
  await expect.poll(() => wordsOf('[data-schedule]')[0]).toMatch(/3 times a day$/);
  const notice = '[data-notice="dilation-before-surgery"]';
  expect(find(notice)).toBeNull();

  const surgery = { id, name: 'Surgery', kind: 'vaginoplasty' };
  // The same id moves the surgery to 20 days ahead. The schedule began two days ago and no session
  // is logged, so it now begins before the surgery.
  await procedures.upsertProcedure({ ...surgery, surgeryEpochDay: today + 20 });
  await press(`${notice} button`);
  await expect.poll(() => find('#dilation-start-day')).not.toBeNull();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect.poll(() => find(notice)).not.toBeNull();
  // Yesterday lies between the start day and the surgery, which counts as having begun on purpose.
  await taper.upsertSession({ epochDay: today - 1 });
  await expect.poll(() => find(notice)).toBeNull();
});

test('a schedule that can’t be read is not taken for none', async () => {
  await openWith((areas) => {
    areas.taper.getTaper = () => Promise.reject(new Error('no'));
  });
  await render(DilationScreen);
  await expect.element(page.getByText("Couldn't read your journal")).toBeVisible();
  // Checked only once the error is visible, since an empty screen would pass too.
  expect(find('[data-notice="dilation-schedule-empty"]')).toBeNull();
});
