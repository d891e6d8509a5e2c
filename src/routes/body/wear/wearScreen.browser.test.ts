/*
 * Drives the whole wear screen in a browser, from the empty notice to the chart, against a journal
 * opened anew before each test. Sessions are seeded straight into the journal or typed into the
 * form, and results are read both from the page and from the journal, so a row that merely looks
 * right isn't enough. Screen and journal work asynchronously, so helpers poll before they act, and
 * most page expectations poll too. Clock, phone global, spies and motion setting are shared by all
 * tests, which is why setup and teardown reset them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import {
  isoDateOfEpochDay,
  startOfDayTimestamp,
  startOfWeek,
  timestampOfDayAndTime,
  todayEpochDay,
} from '#lib/data/rules/epochDay.ts';
import { formatDayShort } from '#lib/kit/format/days.ts';
import { page as route } from '#lib/kit/record/route.test.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import WearScreen from './+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const HOUR_MS = 3_600_000;
const today = todayEpochDay();

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Clicks through the DOM once the element exists. Unlike a locator's click, this doesn't wait for
 * the element to be visible or enabled.
 */
const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  find(selector)!.click();
};
/**
 * Rows spread over several lines and elements, so white space is collapsed to let one pattern
 * describe a whole row.
 */
const textsOf = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].map(({ innerText }) =>
    innerText.replaceAll(/\s+/g, ' ').trim(),
  );
const history = () => textsOf('[data-wear-session]');
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();
const messages = () => toasts().map(({ message }) => message);
/**
 * Without `exact`, "Day" would match any label that contains these letters.
 */
const field = (name: string) => page.getByLabelText(name, { exact: true });
/**
 * Null hours make a session that is still running. `more` comes last, so it can add an `id` and
 * thereby write over an existing session.
 */
const add = (startTimestamp: number, hours: number | null, more = {}) =>
  journal.wearSessions.upsertSession({
    kind: 'binder',
    startTimestamp,
    durationMs: hours === null ? null : hours * HOUR_MS,
    ...more,
  });

// The route and the preference have to be set before a test renders the screen.
beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  route.url = new URL('https://app.example/body/wear');
  prefs.wearDurationCueEnabled = true;
  await openJournal();
});
// A fake clock or a `phoneShell` left behind would change what the next test sees.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('a session is started and stopped from its row; its reminder goes with it', async () => {
  vi.stubGlobal('phoneShell', { plugins: {} });
  await render(WearScreen);
  await press('[data-notice="wear-empty"] [data-notice-action]');
  await page.getByRole('radio', { name: 'Tucking' }).click();
  await expect.element(page.getByText(/Never use duct tape/)).toBeVisible();
  await page.getByRole('switch', { name: 'Remind me' }).click();
  // The switch is on but the hours are empty, which counts as a missing reminder time and blocks
  // the start.
  await expect.element(page.getByRole('button', { name: 'Start wear timer' })).toBeDisabled();
  // A decimal comma has to be understood as well as a point.
  await field('Hours after starting').fill('1,5');
  await press('[data-start-wear-session]');
  await sheetIsGone();
  await expect
    .poll(() => textsOf('[data-wear-running]'))
    .toEqual([expect.stringMatching(/^Tucking now Started at .* · 0h 0m Stop$/)]);
  expect(await journal.reminders.getReminders()).toMatchObject([{ title: 'Tucking check-in' }]);

  // A second one can only be written down afterwards.
  await press('[data-add]');
  await expect.poll(() => textsOf('[data-segmented="wear-mode"]')).toEqual(['Earlier']);
  await press('[data-close-record]');
  await sheetIsGone();

  await press('[data-wear-stop]');
  // Stopped at once, the session lasts only moments, yet it is kept and shown as 0h 0m.
  await expect.poll(history).toEqual([expect.stringMatching(/^Tucking · 0h 0m/)]);
  expect(messages()).toContain('Stopped and saved.');
  expect(await journal.reminders.getReminders()).toEqual([]);
});

test('a running session gets a note and a reminder, and goes on', async () => {
  vi.stubGlobal('phoneShell', { plugins: {} });
  // Begun an hour ago: 0.5 hours after the start is half an hour in the past, 3 hours after it is
  // two hours ahead.
  const startTimestamp = Date.now() - HOUR_MS;
  await add(startTimestamp, null);
  await render(WearScreen);
  await press('[data-row-main="wear-running"]');
  await field('Comfort or pain note (optional)').fill('snug');
  await page.getByRole('switch', { name: 'Remind me' }).click();
  await expect.element(page.getByRole('button', { name: 'Save' })).toBeDisabled();
  // Not in half an hour: half an hour after it began.
  await field('Hours after starting').fill('0,5');
  await expect.element(page.getByText('That time has already passed.')).toBeVisible();
  await field('Hours after starting').fill('3');
  // As somebody does to put the phone's keyboard away.
  await userEvent.keyboard('{Enter}');
  await sheetIsGone();
  // Compared as a whole list, so a second message, such as one from saving twice, would fail here.
  expect(messages()).toEqual(['Saved.']);
  // Saving a session that goes on must leave its start untouched, or the elapsed time would jump.
  expect(await journal.wearSessions.getRunningSession()).toMatchObject({
    startTimestamp,
    note: 'snug',
  });
  expect(await journal.reminders.getReminders()).toMatchObject([{ title: 'Binder check-in' }]);

  // However far off the reminder is set, the session can be stopped.
  await press('[data-row-main="wear-running"]');
  // These hours come to about 3.6e18 ms, far beyond the 8.64e15 a `Date` can hold. Stopping asks
  // for no valid reminder, so it must still go through.
  await field('Hours after starting').fill('999999999999');
  await press('[data-stop-wear-session]');
  await expect.poll(history).toEqual([expect.stringMatching(/^Binder · 1h 0m .* · snug$/)]);
  expect(await journal.reminders.getReminders()).toEqual([]);
});

test('whoever wants a reminder is told why the phone won’t ring for it', async () => {
  // The fake plugin reads this variable at each `getStatus`, so granting the permission changes
  // the next answer.
  let notifications = 'denied';
  const allow = async () => void (notifications = '');
  const Reminders = {
    getStatus: async () => ({ notifications }),
    requestNotificationPermission: allow,
  };
  vi.stubGlobal('phoneShell', { plugins: { Reminders } });
  const told = () => textsOf('[data-notice="phone-silent"]').join();
  await render(WearScreen);
  await press('[data-notice="wear-empty"] [data-notice-action]');
  await page.getByRole('switch', { name: 'Remind me' }).click();
  await field('Hours after starting').fill('8');
  await expect.poll(told).toMatch(/Notifications are off/);
  await press('[data-notice="phone-silent"] [data-notice-action]');
  await expect.poll(told).toBe('');

  // The start lies after the end, so these quiet hours run past midnight and cover nearly the
  // whole day. The reminder falls into them at almost any hour the test runs.
  Object.assign(prefs, {
    quietHoursEnabled: true,
    quietHoursStart: '00:01',
    quietHoursEnd: '00:00',
  });
  await expect.poll(told).toMatch(/quiet hours \d\d:\d\d/);
  // The quiet hours stay on while the section is closed and then the display switched off, so each
  // new reason has to show although earlier ones still hold.
  await journal.areaStates.setAreasFinished(['wearSessions'], today);
  await expect.poll(told).toMatch(/this section is closed/);
  prefs.wearElapsedEnabled = false;
  await expect.poll(told).toMatch(/switched off/);
  // `prefs` is one object for the whole file, so switches turned here are put back for the tests
  // that follow.
  Object.assign(prefs, { quietHoursEnabled: false, wearElapsedEnabled: true });
});

test('a session that a sync has ended doesn’t begin again when its note is saved', async () => {
  const id = await add(Date.now() - 2 * HOUR_MS, null);
  await render(WearScreen);
  await press('[data-row-main="wear-running"]');
  await field('Comfort or pain note (optional)').fill('Tight');
  // The same `id` ends the session in the journal while its form is still open as a running one.
  await add(Date.now() - 2 * HOUR_MS, 1, { id });
  // Saving has to wait until the screen knows of the end; otherwise the test would only cover a
  // save that came first.
  await expect.poll(history).toHaveLength(1);
  await press('[data-save-wear-session]');
  await sheetIsGone();
  expect(await journal.wearSessions.getRunningSession()).toBeNull();
  // The hour comes from the journal and the note from the form: neither may overwrite the other.
  expect(history()[0]).toMatch(/^Binder · 1h 0m .* · Tight$/);
});

test('a past session is written down, changed, deleted and brought back', async () => {
  // Eight days back is outside the week first shown, so this session stays hidden until the strip
  // is paged back at the end.
  await add(startOfDayTimestamp(today - 8), 1);
  await render(WearScreen);
  await expect.element(page.getByText('Nothing this week')).toBeVisible();
  await press(`button:has([data-week-cell="${today - 2}"])`);
  await expect.element(field('Day')).toHaveValue(formatDayShort(today - 2));
  // What was worn tomorrow would be on no list.
  await field('Day').click();
  await field('Date (YYYY-MM-DD)').fill(isoDateOfEpochDay(today + 1));
  await userEvent.keyboard('{Enter}{Escape}');
  await expect.element(field('Day')).toHaveValue(formatDayShort(today - 2));
  // Zero and a negative number fail the check for more than 0, "abc" becomes NaN and fails it too,
  // and an empty field is null.
  for (const text of ['0', '-2', 'abc', '']) {
    await field('Duration (hours)').fill(text);
    await expect.element(page.getByRole('button', { name: 'Save' })).toBeDisabled();
  }
  // 6.5 hours are 23,400,000 ms, shown as 6h 30m in the list and in the label of the day's cell.
  await field('Duration (hours)').fill('6,5');
  await field('Comfort or pain note (optional)').fill(' itchy ');
  await press('[data-save-wear-session]');
  await expect.poll(history).toEqual([expect.stringMatching(/^Binder · 6h 30m .* · itchy$/)]);
  expect(find(`button:has([data-week-cell="${today - 2}"])`)!.ariaLabel).toMatch(/: 6h 30m$/);

  // The day now has a session, so its cell opens that one. A new session would leave two rows in
  // the history.
  await press(`button:has([data-week-cell="${today - 2}"])`);
  await page.getByRole('radio', { name: 'Compression' }).click();
  await press('[data-save-wear-session]');
  await expect.poll(history).toEqual([expect.stringMatching(/^Compression · 6h 30m/)]);
  await sheetIsGone();

  await press('[data-wear-session]');
  await press('[data-delete-wear-session]');
  await press('[data-confirm-delete-wear-session]');
  await expect.poll(history).toEqual([]);
  // The newest toast carries the action that brings the deleted session back.
  toasts().at(-1)!.onAction!();
  await expect.poll(history).toHaveLength(1);
  await press('[data-strip-earlier]');
  await expect.poll(history).toEqual([expect.stringMatching(/^Binder · 1h 0m/)]);
});

test('a long binder session is pointed out, and grows while it runs', async () => {
  // `setTimeout` stays real, because polling depends on it; only the date and the interval are
  // moved by hand.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  // At noon, a session of nearly eight hours began at 04:00:30 on the same day, whatever the real
  // time is.
  vi.setSystemTime(timestampOfDayAndTime(today, '12:00'));
  // 7 h 59 min 30 s have passed. The minute added below makes it 8 h 0 min 30 s, just over the
  // limit for the cue.
  await add(Date.now() - 8 * HOUR_MS + 30_000, null);
  await render(WearScreen);
  await expect.poll(() => textsOf('[data-wear-running]').join()).toContain('7h 59m');
  expect(find('[data-wear-duration-cue]')).toBeNull();
  await vi.advanceTimersByTimeAsync(60_000);
  await expect.element(page.getByText('Over 8 hours of binding.')).toBeVisible();
  await page.getByRole('switch', { name: 'Binder duration cue' }).click();
  await expect.poll(() => find('[data-wear-duration-cue]')).toBeNull();
});

test('a night from Sunday to Monday counts for both weeks in the chart', async () => {
  // The Monday of last week. Four hours from 22:00 the evening before end at 02:00, which leaves
  // two hours on each side of the week's border.
  const monday = startOfWeek(today) - 7;
  await add(timestampOfDayAndTime(monday - 1, '22:00'), 4);
  await render(WearScreen);
  const weeks = () => textsOf('[data-chart-values] li');
  await expect.poll(weeks).toHaveLength(2);
  expect(weeks()).toEqual([
    expect.stringMatching(/^Week of .*: 2\.0 hours$/),
    expect.stringMatching(/^Week of .*: 2\.0 hours$/),
  ]);
  // The session began at least eight days ago, so the range of seven days has nothing to draw.
  await page.getByRole('radio', { name: '7 days', exact: true }).click();
  await expect.element(page.getByText('Not enough data in this range yet.')).toBeVisible();
});

test('a lock takes nothing of what is being written', async () => {
  // No SvelteKit router runs here to number the history entry, so the test writes the index
  // itself.
  window.history.replaceState({ 'sveltekit:metadata': { historyIndex: 3 } }, '');
  await add(startOfDayTimestamp(today - 1), 1);
  const screen = await render(WearScreen);
  await press('[data-wear-session]');
  await field('Comfort or pain note (optional)').fill('sore');
  // What was typed is stored with a delay. Unmounting before that would lose it and prove nothing.
  await expect.poll(async () => (await journal.unsavedForms.getForms()).size).toBe(1);
  await screen.unmount();
  // Nothing is pressed this time: the new screen has to open the form again by itself.
  await render(WearScreen);
  await expect.element(field('Comfort or pain note (optional)')).toHaveValue('sore');
});

test('a failed stop says so, and the session goes on', async () => {
  await openJournal({
    // The running session must be written here, since the spy in `watch` rejects every later
    // `upsertSession`.
    hold: ({ wearSessions }) =>
      wearSessions.upsertSession({
        kind: 'binder',
        startTimestamp: Date.now() - HOUR_MS,
        durationMs: null,
      }),
    watch: ({ wearSessions }) =>
      vi.spyOn(wearSessions, 'upsertSession').mockRejectedValue(new Error('not written')),
  });
  await render(WearScreen);
  await press('[data-wear-stop]');
  await expect.poll(messages).toContain('Could not save that. Try again.');
  expect(find('[data-wear-running]')).not.toBeNull();
  // The row reports a failed stop in a toast, while the form shows it in place, so both ways are
  // tried.
  await press('[data-row-main="wear-running"]');
  await press('[data-stop-wear-session]');
  await expect.poll(() => find('[data-save-failed]')).not.toBeNull();
});
