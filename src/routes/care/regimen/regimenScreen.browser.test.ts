import { tick } from 'svelte';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { attachPreferences, detachPreferences, prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { openPreferenceStore } from '#lib/data/prefs/preferenceStore.ts';
import {
  isoDateOfEpochDay,
  timestampOfDayAndTime,
  todayEpochDay,
  weekdayOfEpochDay,
} from '#lib/data/rules/epochDay.ts';
import { dailyReminderRule } from '#lib/data/rules/reminderRules.ts';
import { formatDayLong } from '#lib/kit/format/days.ts';
import { page as route, visited } from '#lib/kit/record/route.test.svelte.ts';
import { liveRegions } from '#lib/shell/toasts/announcer.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import RegimenScreen from './+page.svelte';
import type { RegimenEpisodeUpsert } from '#lib/data/care/doses/regimen.ts';
import type { ReminderUpsert } from '#lib/data/care/reminders.ts';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const estradiol: RegimenEpisodeUpsert = {
  drug: 'Estradiol',
  ester: null,
  dose: 2,
  doseUnit: 'mg',
  route: 'Oral',
  interval: 'daily',
  startEpochDay: today - 10,
  endEpochDay: null,
  endReason: null,
};

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const part = (selector: string) => page.elementLocator(find(selector)!);
const rows = (key: string) =>
  [...document.querySelectorAll<HTMLElement>(`[data-list-row="${key}"]`)].map(({ innerText }) =>
    innerText.replaceAll('\n', ' '),
  );
const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  find(selector)!.click();
};
const status = () =>
  [...document.querySelectorAll('[data-regimen-status], [data-regimen-failure]')]
    .map(({ textContent }) => textContent.trim())
    .join('');
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();
const messages = () => toasts().map(({ message }) => message);

const showEpisode = async (episode: Partial<RegimenEpisodeUpsert> = {}) => {
  const id = await journal.regimen.upsertEpisode({ ...estradiol, ...episode });
  await render(RegimenScreen);
  await press('[data-list-row="episode"]');
  await expect.poll(() => find('[data-save-schedule]')).not.toBeNull();
  return id;
};

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  route.url = new URL('https://app.example/care/regimen');
  Object.assign(prefs, { hrtStartEpochDay: null, quietHoursEnabled: false });
  await openJournal();
});
afterEach(() => vi.unstubAllGlobals());

test('a regimen is begun from a common one, and then gets its schedule and a pause', async () => {
  await render(RegimenScreen);
  await page.getByRole('button', { name: 'Add a regimen episode' }).last().click();
  await press('[data-list-row="estradiol_oral"]');
  await expect.element(page.getByLabelText('Route')).toHaveValue('Oral');
  await expect.element(page.getByText('Enter a dose amount.')).toBeVisible();
  await page.getByLabelText('Dose', { exact: true }).fill('2,5');
  await page.getByLabelText('Unit').fill('mg');
  await press('[data-save-regimen]');
  await sheetIsGone();
  await expect
    .poll(() => rows('episode'))
    .toEqual([expect.stringMatching(/2\.5 mg · Oral · from/)]);
  expect(liveRegions.polite).toBe('Regimen saved. Without a schedule, no doses are expected.');

  await press('[data-list-row="episode"]');
  await expect.poll(() => find('[data-save-schedule]')).not.toBeNull();
  expect(find('[data-schedule-dirty]')!.textContent).toContain('No schedule is saved yet.');
  await expect.element(page.getByText(/not from this browser/)).toBeVisible();
  await page.getByLabelText('Doses per day').fill('2');
  for (const [index, dose] of ['2', '1'].entries()) {
    await press('[data-add-amount]');
    await expect.poll(() => find(`[data-amount-dose="${index}"]`)).not.toBeNull();
    await part(`[data-amount-dose="${index}"]`).fill(dose);
  }
  await press('[data-save-schedule]');
  await expect.poll(status).toBe('Schedule saved.');
  await press('[data-new-pause]');
  await press('[data-add-pause]');
  await expect.poll(status).toBe('Pause saved.');

  const [episode] = await journal.regimen.getEpisodes();
  expect(await journal.doses.getSchedules()).toMatchObject([
    {
      episodeId: episode.id,
      dosesPerDay: 2,
      doseAmounts: [
        { dose: 2, doseUnit: 'mg' },
        { dose: 1, doseUnit: 'mg' },
      ],
    },
  ]);
  expect((await journal.reminders.getReminders()).map(({ time }) => time)).toEqual([
    '09:00',
    '20:00',
  ]);
  expect(await journal.doses.getPauses()).toMatchObject([
    { startEpochDay: today, endEpochDay: null, reason: 'planned' },
  ]);

  await press('[data-delete-pause]');
  await press('[data-confirm-delete-pause]');
  await expect.poll(() => messages().at(-1)).toBe('Pause removed.');
  toasts().at(-1)!.onAction!();
  await expect.poll(() => journal.doses.getPauses()).toHaveLength(1);
});

test('whoever adds a running pause once more, with its last day, is told that it still goes on', async () => {
  const episodeId = await showEpisode();
  const pause = { episodeId, startEpochDay: today - 5, endEpochDay: null, reason: 'planned' };
  await journal.doses.upsertPause(pause);
  await expect.poll(() => find('[data-delete-pause]')).not.toBeNull();
  await press('[data-new-pause]');
  await press('[name="pause-end"]');
  await expect.poll(() => find('[data-date-picker-entry]')).not.toBeNull();
  await part('[data-date-picker-entry]').fill(isoDateOfEpochDay(today));
  await press('[data-date-picker-apply]');
  await press('[data-add-pause]');
  await expect.poll(status).toMatch(/^Pause saved\. Another pause goes on/);
});

test('pauses that run today are ended, and their days stay paused', async () => {
  const episodeId = await showEpisode();
  const pause = { episodeId, endEpochDay: null, reason: 'planned' };
  await journal.doses.upsertPause({ ...pause, startEpochDay: today - 5 });
  await journal.doses.upsertPause({ ...pause, startEpochDay: today });
  await expect.poll(() => document.querySelectorAll('[data-delete-pause]').length).toBe(2);
  await press('[data-end-pause]');
  await expect.poll(status).toMatch(/^Pause ended\. .* If it was over sooner/);
  expect(await journal.doses.getPauses()).toMatchObject([
    { startEpochDay: today - 5, endEpochDay: today - 1 },
  ]);
  await expect.poll(() => find('[data-end-pause]')).toBeNull();
});

test('what isn’t saved yet keeps the sheet open, and is asked about on the way out', async () => {
  await showEpisode();
  await page.getByLabelText('Doses per day').fill('3');
  await page.getByLabelText('Interval').fill('three times a day');
  await press('[data-save-regimen]');
  await expect.poll(status).toBe('Regimen saved. Schedule changes are still unsaved.');
  expect(find('[data-episode-dirty]')!.textContent).toContain('no unsaved changes');
  await press('[data-close-regimen]');
  await press('[data-discard-record]');
  await sheetIsGone();
  expect(await journal.doses.getSchedules()).toEqual([]);
  expect(await journal.regimen.getEpisodes()).toMatchObject([{ interval: 'three times a day' }]);
});

test('a regimen that another device has ended stays ended when a detail is saved here', async () => {
  const id = await showEpisode();
  await page.getByLabelText('Interval').fill('at night');
  await journal.regimen.endEpisode(id, today);
  await press('[data-save-regimen]');
  await sheetIsGone();
  const stored = { interval: 'at night', endEpochDay: today };
  expect(await journal.regimen.getEpisodes()).toMatchObject([stored]);
});

test('a rhythm that another device has changed stays, unless another one is chosen here', async () => {
  await showEpisode({ doseUnit: 'mg' });
  await press('[data-save-schedule]');
  await expect.poll(status).toBe('Schedule saved.');
  const stored = async () => (await journal.doses.getSchedules())[0];
  const everyNDays = (days: number) => ({ kind: 'everyNDays', everyNDays: days }) as const;
  const changeElsewhere = async (days: number) =>
    journal.doses.upsertSchedule({ ...(await stored()), recurrence: everyNDays(days) });
  await changeElsewhere(5);
  await press('[data-add-amount]');
  await page.elementLocator(find('[data-amount-dose="0"]')!).fill('2');
  await press('[data-save-schedule]');
  await expect.poll(async () => (await stored()).doseAmounts).toHaveLength(1);
  expect((await stored()).recurrence).toEqual(everyNDays(5));

  await changeElsewhere(6);
  await page.getByLabelText('Every (days)').fill('3');
  await press('[data-save-schedule]');
  await expect.poll(async () => (await stored()).recurrence).toEqual(everyNDays(3));
});

test('a lock takes nothing of the sheet that isn’t saved', async () => {
  history.replaceState({ 'sveltekit:metadata': { historyIndex: 3 } }, '');
  const keptForms = async () => (await journal.unsavedForms.getForms()).size;
  const screen = await render(RegimenScreen);
  await page.getByRole('button', { name: 'Add a regimen episode' }).last().click();
  await press('[data-list-row="estradiol_oral"]');
  await page.getByLabelText('Dose', { exact: true }).fill('2');
  await expect.poll(keptForms).toBe(1);
  await screen.unmount();
  const unlocked = await render(RegimenScreen);
  await expect.element(page.getByLabelText('Dose', { exact: true })).toHaveValue('2');
  await expect.element(page.getByLabelText('Route')).toHaveValue('Oral');
  await press('[data-save-regimen]');
  await sheetIsGone();
  await expect.poll(keptForms).toBe(0);
  route.url = new URL(route.url);
  await tick();
  expect(find('[data-sheet]')).toBeNull();

  await press('[data-list-row="episode"]');
  await expect.poll(() => find('[data-save-schedule]')).not.toBeNull();
  await page.getByLabelText('Doses per day').fill('3');
  await press('[data-new-pause]');
  await press('[data-pause-reason="accidental"]');
  await expect.poll(keptForms).toBe(2);
  await unlocked.unmount();
  await render(RegimenScreen);
  await expect.element(page.getByLabelText('Doses per day')).toHaveValue('3');
  await expect.element(part('[data-pause-reason="accidental"]')).toBeChecked();
  await press('[data-close-regimen]');
  await press('[data-discard-record]');
  await sheetIsGone();
  await expect.poll(keptForms).toBe(0);
});

test('a new dose reaches the schedule, also in the open sheet; what stays there is told', async () => {
  const id = await showEpisode();
  const setAmounts = (...doses: number[]) =>
    journal.doses.upsertSchedule({
      episodeId: id,
      recurrence: { kind: 'everyNDays', everyNDays: 1 },
      dosesPerDay: 1,
      doseAmounts: doses.map((dose) => ({ dose, doseUnit: 'mg' })),
      autoLogFromEpochDay: today - 1,
    });
  const reopen = async () => {
    await press('[data-close-regimen]');
    await sheetIsGone();
    await press('[data-list-row="episode"]');
    await expect.poll(() => find('[data-amount-dose]')).not.toBeNull();
  };
  const dose = () => page.getByLabelText('Dose', { exact: true }).first();
  await setAmounts(2);
  await reopen();
  await page.getByLabelText('Doses per day').fill('2');
  await dose().fill('4');
  await press('[data-save-regimen]');
  await expect.poll(status).toBe('Regimen saved. Schedule changes are still unsaved.');
  await press('[data-save-schedule]');
  await expect.poll(status).toBe('Schedule saved.');
  expect(await journal.doses.getSchedules()).toMatchObject([
    { dosesPerDay: 2, doseAmounts: [{ dose: 4, doseUnit: 'mg' }] },
  ]);

  await setAmounts(4, 2);
  await journal.stock.upsertEntry({
    drug: 'estradiol',
    quantity: 1,
    unit: 'pack',
    recordedEpochDay: today,
  });
  await reopen();
  await dose().fill('6');
  await press('[data-save-regimen]');
  await expect
    .poll(status)
    .toMatch(
      /^Regimen saved\. The schedule keeps .*: 4\smg, 2\smg\. The stock is counted in doses/,
    );
  await press('[data-end-episode]');
  await expect.poll(status).toMatch(/^Drug regimen ended\. Today's doses won't be logged for you/);
});

test('a write that fails says so in its part and keeps what was typed, and the focus', async () => {
  await showEpisode({ startEpochDay: today + 3 });
  await press('[data-end-reason="decidedToStop"]');
  find('[data-end-episode]')!.focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(status).toBe('Regimen could not be ended. Try again.');
  await expect.element(part('[data-end-reason="decidedToStop"]')).toBeChecked();
  await expect.poll(() => document.activeElement).toBe(find('[data-end-episode]'));
});

test('a regimen that ends today keeps its reason, and nothing is left to save', async () => {
  await showEpisode();
  await press('[data-end-reason="pausedForNow"]');
  await press('[data-end-episode]');
  await expect.poll(status).toBe('Drug regimen ended.');
  expect(find('[data-end-episode]')).toBeNull();
  await press('[data-close-regimen]');
  await sheetIsGone();
  expect(await journal.regimen.getEpisodes()).toMatchObject([
    { endEpochDay: today, endReason: 'pausedForNow' },
  ]);
});

test('a regimen that had ended before keeps the reason that was chosen first', async () => {
  await showEpisode();
  await press('[data-end-reason="switchedDrugOrRoute"]');
  await press('[name="regimen-end"]');
  await expect.poll(() => find('[data-date-picker-entry]')).not.toBeNull();
  await part('[data-date-picker-entry]').fill(isoDateOfEpochDay(today - 2));
  await press('[data-date-picker-apply]');
  await press('[data-save-regimen]');
  await sheetIsGone();
  expect(await journal.regimen.getEpisodes()).toMatchObject([
    { endEpochDay: today - 2, endReason: 'switchedDrugOrRoute' },
  ]);
});

test('a hidden regimen comes back with its reminders as they were', async () => {
  const id = await showEpisode();
  await press('[data-save-schedule]');
  await expect.poll(status).toBe('Schedule saved.');
  const [{ id: reminderId }] = await journal.reminders.getReminders();
  await journal.reminders.setEnabled(reminderId, false);
  const before = await journal.reminders.getReminders();

  await press('[data-hide-episode]');
  await expect.poll(messages).toEqual(['Estradiol hidden.']);
  await expect.poll(() => rows('hidden-episode')).toHaveLength(1);
  expect(await journal.reminders.getReminders()).toEqual([]);
  toasts()[0].onAction!();
  await expect.poll(() => rows('episode')).toHaveLength(1);
  expect(messages()).toContain('Estradiol is back in the regimen.');
  expect(await journal.reminders.getReminders()).toEqual(before);

  vi.stubGlobal('phoneShell', { plugins: {} });
  await journal.regimen.setEpisodeHidden(id, true);
  await page.getByRole('button', { name: 'Show Estradiol again' }).click();
  await expect.poll(() => rows('episode')).toHaveLength(1);
  await expect
    .poll(messages)
    .toContainEqual(expect.stringMatching(/^Estradiol is back .* reminders are off/));
});

test('a regimen that goes on after its end brings its reminders back', async () => {
  vi.stubGlobal('phoneShell', { plugins: {} });
  await showEpisode();
  await press('[data-save-schedule]');
  await expect.poll(status).toBe('Schedule saved.');
  const reminds = () => part('[data-schedule-remind] [role="switch"]');
  await expect.element(reminds()).toBeChecked();
  await press('[data-end-episode]');
  await expect.poll(status).toBe('Drug regimen ended.');
  await expect.element(reminds()).not.toBeChecked();

  await press('input[name="regimen-end"]');
  await press('[data-date-picker-clear]');
  await press('[data-save-regimen]');
  await expect.poll(() => journal.reminders.getReminders()).toHaveLength(1);
});

test('whoever corrects the first day is told that the days of the doses move with it', async () => {
  const timestamp = timestampOfDayAndTime(today - 2, '12:00');
  await journal.doses.upsertDose({ timestamp, dose: 2, doseUnit: 'mg', route: 'oral' });
  await showEpisode({ startEpochDay: today - 2 });
  await page.getByLabelText('Every (days)').fill('7');
  await press('[data-save-schedule]');
  await expect.poll(status).toContain(`next dose day is ${formatDayLong(today + 5, today)}.`);
  await press('input[name="regimen-start"]');
  await press(`[data-day="${today}"]`);
  await press('[data-save-regimen]');
  const next = `next dose day is ${formatDayLong(today, today)}. The last dose you logged already counts`;
  await expect.poll(status).toMatch(new RegExp(`^Regimen saved.* ${next}`));
});

test('who corrects the first day on the day of a dose is told that it is left to them', async () => {
  const episodeId = await journal.regimen.upsertEpisode({ ...estradiol, startEpochDay: today - 7 });
  await journal.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays: 7 },
    dosesPerDay: 1,
    doseAmounts: [{ dose: 2, doseUnit: 'mg' }],
    autoLogFromEpochDay: today - 7,
  });
  await render(RegimenScreen);
  await press('[data-list-row="episode"]');
  await expect.poll(() => find('[data-save-schedule]')).not.toBeNull();
  await press('input[name="regimen-start"]');
  await press(`[data-day="${today - 6}"]`);
  await press('[data-save-regimen]');
  await expect.poll(status).toMatch(/next dose day is .*\. Today's doses won't be logged for you/);
});

const weekdayIn = (days: number) => weekdayOfEpochDay(today + days);
/** Opens a regimen that logs its doses since yesterday, on the weekday of so many days from today. */
const showWeekly = async (days: number) => {
  vi.useFakeTimers({ toFake: ['Date'], now: timestampOfDayAndTime(today - 1, '12:00') });
  const episodeId = await journal.regimen.upsertEpisode(estradiol);
  await journal.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'weekdays', weekdays: [weekdayIn(days)] },
    dosesPerDay: 1,
    doseAmounts: [{ dose: 2, doseUnit: 'mg' }],
    autoLogFromEpochDay: today - 1,
  });
  vi.useRealTimers();
  await render(RegimenScreen);
  await press('[data-list-row="episode"]');
};
const moveBy = async (from: number, to: number) => {
  await press(`[data-weekday="${weekdayIn(from)}"]`);
  await press(`[data-weekday="${weekdayIn(to)}"]`);
  await press('[data-save-schedule]');
  return `Schedule saved. Counted from the start date, the next dose day is ${formatDayLong(today + to, today)}.`;
};

test('who moves a weekly dose is told what counts for the new day, and that today is left to them', async () => {
  await showWeekly(0);
  const left = await moveBy(0, 1);
  await expect.poll(status).toMatch(`${left} Today's doses won't be logged for you`);
  const dose = { dose: 2, doseUnit: 'mg', route: 'oral', timestamp: Date.now() };
  const id = await journal.doses.upsertDose(dose);
  const counted = await moveBy(1, 2);
  await expect
    .poll(status)
    .toBe(`${counted} The last dose you logged already counts for that day.`);
  await journal.doses.upsertDose({ ...dose, id, status: 'skipped' });
  const skipped = await moveBy(2, 1);
  await expect.poll(status).toMatch(`${skipped} The dose you skipped counts for that day.`);
  const [{ id: episodeId }] = await journal.regimen.getEpisodes();
  const pause = { episodeId, startEpochDay: today, endEpochDay: null, reason: 'planned' };
  await journal.doses.upsertPause(pause);
  await moveBy(1, 2);
  await expect.poll(status).toBe('Schedule saved.');
});

test('who moves a weekly dose right behind one that still waits to be logged is told to log both', async () => {
  await showWeekly(-1);
  const far = await moveBy(-1, 3);
  await expect.poll(status).toBe(far);
  const near = await moveBy(3, 2);
  await expect.poll(status).toMatch(`${near} The dose before it is so close that only one`);
});

test('a first schedule that logs nothing by itself tells of no dose before its first', async () => {
  await showEpisode({ startEpochDay: today, interval: 'every 14 days' });
  await press('[data-save-schedule]');
  const next = `the next dose day is ${formatDayLong(today, today)}.`;
  await expect.poll(status).toBe(`Schedule saved. Counted from the start date, ${next}`);
});

test('the automatic log can be switched off when it has no amounts left to log', async () => {
  await showEpisode();
  const logsForMe = () => page.getByRole('switch', { name: /Log doses/ });
  await press('[data-add-amount]');
  await expect.poll(() => find('[data-amount-dose]')).not.toBeNull();
  await part('[data-amount-dose]').fill('2');
  await logsForMe().click();
  await expect.poll(status).toBe('Schedule saved. Automatic logging is on.');
  expect(await journal.doses.getSchedules()).toMatchObject([
    { autoLogFromEpochDay: today, doseAmounts: [{ dose: 2 }] },
  ]);
  await page.getByLabelText('Route').fill('buccal');
  await press('[data-save-regimen]');
  await expect.poll(status).toMatch(/^Regimen saved\. Its doses aren't logged for you any more/);

  await press('[data-delete-amount]');
  await press('[data-save-schedule]');
  await expect.poll(status).toBe('Schedule saved.');
  await expect.element(logsForMe()).toBeChecked();
  await logsForMe().click();
  await expect.poll(status).toBe('Schedule saved. Automatic logging is off.');
  await expect.element(logsForMe()).not.toBeInTheDocument();
  expect(await journal.doses.getSchedules()).toMatchObject([{ autoLogFromEpochDay: null }]);
});

test('the person’s own reminder for the drug moves into the schedule', async () => {
  const own = { ...dailyReminderRule('07:30'), title: ' estradiol', enabled: true };
  await journal.reminders.upsertReminder(own);
  const id = await showEpisode();
  await expect.element(part('[data-reminder-time="0"]')).toHaveValue('07:30');
  expect(find('[data-schedule-reminders-adopt]')).not.toBeNull();
  await press('[data-save-schedule]');
  await expect.poll(() => find('[data-schedule-reminders-adopt]')).toBeNull();
  expect(await journal.reminders.getReminders()).toMatchObject([
    { time: '07:30', autoSource: `dose:${id}` },
  ]);
});

test('a reminder that was moved stays moved when the schedule is saved, and can be moved there', async () => {
  const id = await showEpisode();
  const times = async () => (await journal.reminders.getReminders()).map(({ time }) => time).sort();
  const reopen = async () => {
    await press('[data-close-regimen]');
    await sheetIsGone();
    await press('[data-list-row="episode"]');
    await expect.poll(() => find('[data-reminder-time="1"]')).not.toBeNull();
  };
  await page.getByLabelText('Doses per day').fill('2');
  await press('[data-save-schedule]');
  await expect.poll(status).toBe('Schedule saved.');
  const evening = (await journal.reminders.getReminders()).find(({ time }) => time === '20:00')!;
  await journal.reminders.upsertReminder({ ...evening, time: '21:00', autoSource: null });

  await reopen();
  await expect.element(part('[data-reminder-time="1"]')).toHaveValue('21:00');
  await press('[data-save-schedule]');
  await expect.poll(() => find('[data-schedule-reminders-adopt]')).toBeNull();
  expect(await times()).toEqual(['09:00', '21:00']);
  expect(await journal.reminders.getReminders()).toMatchObject(
    Array(2).fill({ autoSource: `dose:${id}` }),
  );

  // Both at once: they don't fit the two doses any more, and ring on as the person's own.
  for (const one of await journal.reminders.getReminders()) {
    await journal.reminders.upsertReminder({ ...one, time: '22:00', autoSource: null });
  }
  await expect
    .element(page.getByText('Your own reminders for this drug: 22:00.'))
    .toBeInTheDocument();
});

test('a reminder that was moved follows to the new days once the schedule is saved', async () => {
  vi.stubGlobal('phoneShell', { plugins: {} });
  await showEpisode({ startEpochDay: today - 2 });
  await page.getByLabelText('Every (days)').fill('7');
  await press('[data-save-schedule]');
  await expect.poll(status).toMatch(/^Schedule saved/);
  const [reminder] = await journal.reminders.getReminders();
  await journal.reminders.upsertReminder({ ...reminder, time: '21:00', autoSource: null });
  await press('input[name="regimen-start"]');
  await press(`[data-day="${today}"]`);
  await press('[data-save-regimen]');
  await expect.poll(status).toMatch(/next dose day is .* Your own reminder .* save the schedule/);
  await press('[data-save-schedule]');
  await expect
    .poll(() => journal.reminders.getReminders())
    .toMatchObject([{ time: '21:00', anchorEpochDay: today }]);
});

test.each([
  ['', 0],
  [', beside those of another regimen', 1],
])(
  'whoever ends a regimen is told of a reminder of their own that goes on%s',
  async (_, others) => {
    vi.stubGlobal('phoneShell', { plugins: {} });
    const own = { ...dailyReminderRule('10:00'), title: 'Pill', drug: 'Estradiol', enabled: true };
    await journal.reminders.upsertReminder(own);
    if (others > 0) {
      await journal.doses.upsertSchedule({
        episodeId: await journal.regimen.upsertEpisode({ ...estradiol, startEpochDay: today - 20 }),
        recurrence: { kind: 'everyNDays', everyNDays: 1 },
        dosesPerDay: 1,
        doseAmounts: null,
        autoLogFromEpochDay: null,
        reminderTimes: ['09:00'],
      });
    }
    await showEpisode();
    await press('[data-end-episode]');
    await expect.poll(status).toMatch(/^Drug regimen ended\. A reminder of your own .* 10:00/);
  },
);

test('a reminder of another way to take the drug stays where it is', async () => {
  const own = { ...dailyReminderRule('10:00'), title: 'Estradiol', drug: 'Estradiol' };
  await journal.reminders.upsertReminder({ ...own, enabled: true });
  await showEpisode();
  await page.getByLabelText('Every (days)').fill('7');
  await press('[data-schedule-remind] [role="switch"]');
  await press('[data-save-schedule]');
  await expect.poll(status).toMatch(/^Schedule saved/);
  await press('[data-save-schedule]');
  await expect.poll(() => find('[data-schedule-reminders-others]')).not.toBeNull();
  expect(await journal.reminders.getReminders()).toMatchObject([own]);
});

test('a reminder that was moved goes with the others when the schedule’s are switched off', async () => {
  await showEpisode();
  await press('[data-save-schedule]');
  await expect.poll(status).toBe('Schedule saved.');
  const [reminder] = await journal.reminders.getReminders();
  await journal.reminders.upsertReminder({ ...reminder, time: '21:00', autoSource: null });
  await expect.poll(() => find('[data-schedule-reminders-adopt]')).not.toBeNull();
  await press('[data-schedule-remind] [role="switch"]');
  await press('[data-save-schedule]');
  await expect.poll(() => journal.reminders.getReminders()).toEqual([]);
});

test('whoever was reminded is told when the next regimen doesn’t remind, or the phone can’t', async () => {
  const allow = vi.fn(async () => {});
  vi.stubGlobal('phoneShell', {
    plugins: {
      Reminders: {
        getStatus: async () => ({ notifications: allow.mock.calls.length > 0 ? '' : 'denied' }),
        requestNotificationPermission: allow,
      },
    },
  });
  await showEpisode();
  await press('[data-save-schedule]');
  await expect.poll(status).toBe('Schedule saved.');
  await expect.element(page.getByText('Notifications are off for this app.')).toBeVisible();
  await press('[data-notice="phone-silent"] [data-notice-action]');
  await expect.poll(() => find('[data-notice="phone-silent"]')).toBeNull();
  Object.assign(prefs, { quietHoursEnabled: true, quietHoursEnd: '09:30' });
  await expect
    .poll(() => find('[data-notice="phone-silent"]')?.innerText)
    .toMatch(/quiet hours[^]*09:00/);
  const [reminder] = await journal.reminders.getReminders();
  const off = { ...reminder, enabled: false };
  // Also when it was moved there before.
  await journal.reminders.upsertReminder({ ...off, time: '10:00', autoSource: null });
  await expect.element(page.getByText('Switched off in Reminders: 10:00.')).toBeVisible();
  await journal.reminders.upsertReminder(off as ReminderUpsert);
  await expect.element(page.getByText('Switched off in Reminders: 09:00.')).toBeVisible();

  await press('[data-end-episode]');
  await expect.poll(status).toBe('Drug regimen ended.');
  await press('[data-close-regimen]');
  await sheetIsGone();
  await page.getByRole('button', { name: 'Add a regimen episode' }).last().click();
  await press('[data-list-row="estradiol_oral"]');
  await page.getByLabelText('Drug', { exact: true }).fill('estradiol');
  await page.getByLabelText('Dose', { exact: true }).fill('4');
  await page.getByLabelText('Unit').fill('mg');
  await press('[data-save-regimen]');
  await expect.poll(status).toMatch(/^Regimen saved\. Nothing reminds you of its doses yet/);
  await press('[data-save-schedule]');
  await expect.poll(status).toBe('Schedule saved.');
  expect(await journal.regimen.getEpisodes()).toHaveLength(2);
  expect(await journal.reminders.getReminders()).toHaveLength(1);
});

test('a reminder that was made before the schedule becomes its own, unless another regimen has the drug', async () => {
  const own = { ...dailyReminderRule('20:00'), title: 'Estradiol', drug: 'Estradiol' };
  await journal.reminders.upsertReminder({ ...own, enabled: true });
  const id = await showEpisode();
  await press('[data-save-schedule]');
  await expect.poll(status).toBe('Schedule saved.');
  const [moved, ...more] = await journal.reminders.getReminders();
  expect([moved, more]).toMatchObject([{ time: '20:00', autoSource: `dose:${id}` }, []]);

  await journal.reminders.upsertReminder({ ...moved, time: '21:00', autoSource: null });
  await press('[data-close-regimen]');
  await sheetIsGone();
  await journal.regimen.upsertEpisode({ ...estradiol, route: 'Patch', startEpochDay: today });
  await expect.poll(() => rows('episode')[0]).toContain('Patch');
  await press('[data-list-row="episode"]');
  await press('[data-save-schedule]');
  await expect.poll(status).toBe('Schedule saved.');
  expect(await journal.reminders.getReminders()).toMatchObject([
    { time: '21:00', autoSource: null },
    { time: '09:00' },
  ]);
});

test('whoever had a schedule is led to that of the next regimen, and told to count their stock', async () => {
  await showEpisode();
  await page.getByLabelText('Doses per day').fill('2');
  await press('[data-add-amount]');
  await page.elementLocator(find('[data-amount-dose="0"]')!).fill('2');
  await page.elementLocator(find('[data-amount-unit="0"]')!).fill('mg');
  await press('[data-auto-log-switch] [role="switch"]');
  await expect.poll(status).toBe('Schedule saved. Automatic logging is on.');
  await journal.stock.upsertEntry({
    drug: 'Estradiol',
    quantity: 60,
    unit: 'tablets',
    recordedEpochDay: today,
  });
  await press('[data-end-episode]');
  await expect.poll(status).toMatch(/^Drug regimen ended/);
  await press('[data-close-regimen]');
  await sheetIsGone();

  await page.getByRole('button', { name: 'Add a regimen episode' }).last().click();
  await press('[data-list-row="estradiol_oral"]');
  await page.getByLabelText('Drug', { exact: true }).fill('Estradiol');
  await page.getByLabelText('Dose', { exact: true }).fill('4');
  await page.getByLabelText('Unit').fill('mg');
  await press('[data-save-regimen]');
  await expect
    .poll(status)
    .toMatch(/^Regimen saved\. No schedule is saved yet\. The stock is counted in doses/);
  await press('[data-save-schedule]');
  await expect.poll(status).toBe('Schedule saved. Automatic logging is off.');
  expect(find('[data-auto-log-switch]')).not.toBeNull();
  expect(await journal.regimen.getEpisodes()).toHaveLength(2);
  // Else the evening's dose would be forgotten.
  expect((await journal.doses.getSchedules()).map(({ dosesPerDay }) => dosesPerDay)).toEqual([
    2, 2,
  ]);
  expect([...(await journal.unsavedForms.getForms()).keys()]).toEqual([]);
});

test('a link opens its regimen once; one that is hidden isn’t there to open', async () => {
  const id = await journal.regimen.upsertEpisode(estradiol);
  route.url = new URL(`https://app.example/care/regimen?episode=${id}`);
  await render(RegimenScreen);
  await expect.element(page.getByLabelText('Drug', { exact: true })).toHaveValue('Estradiol');
  await press('[data-close-regimen]');
  await sheetIsGone();
  await journal.regimen.setEpisodeHidden(id, true);
  await expect.element(page.getByText('This record is unavailable')).toBeVisible();
});

test('a link can point at a row far down the list', async () => {
  const first = await journal.regimen.upsertEpisode(estradiol);
  for (let step = 1; step < 40; step += 1) await journal.regimen.upsertEpisode(estradiol);
  route.url = new URL(`https://app.example/care/regimen#${first}`);
  await render(RegimenScreen);
  await expect.poll(() => find(`[id="${first}"]`)).not.toBeNull();
  // The row was brought into sight, so the address says no more of it.
  await expect.poll(() => visited).toContain(location.pathname + location.search);
  expect(find('[data-sheet]')).toBeNull();
});

test('the list tells what is taken now, newest first, and since when hormones are', async () => {
  const other = { ...estradiol, drug: 'Sertraline', dose: 1000, interval: '' };
  await journal.regimen.upsertEpisode({ ...estradiol, endEpochDay: today - 1 });
  await journal.regimen.upsertEpisode({ ...other, endEpochDay: today });
  await render(RegimenScreen);
  await expect.poll(() => rows('episode')).toHaveLength(2);
  const [sertraline, first] = rows('episode');
  expect(sertraline).toMatch(/^Sertraline Not HRT · 1,000 mg · Oral · .* Current$/);
  expect(first).toMatch(/^Estradiol 2 mg · Oral · daily · [^·]*\d$/);
  expect(rows('hrt-start')).toEqual([expect.stringContaining('From your first HRT episode')]);

  prefs.hrtStartEpochDay = 20_000;
  await expect.poll(() => rows('hrt-start')).toEqual(['HRT start 4 October 2024, set by you']);
  await press('[data-list-row="hrt-start"]');
  await page.getByRole('button', { name: 'Clear', exact: true }).click();
  await expect.poll(() => prefs.hrtStartEpochDay).toBeNull();
});

test('a start of hormones that can’t be stored stays as it was, and nobody reads that it is saved', async () => {
  const { db } = await openJournal();
  const store = await openPreferenceStore(db);
  await attachPreferences({ ...store, set: async () => Promise.reject(new Error('full')) });
  prefs.hrtStartEpochDay = 20_000;
  await render(RegimenScreen);
  await press('[data-list-row="hrt-start"]');
  await page.getByRole('button', { name: 'Clear', exact: true }).click();
  await expect.poll(messages).toEqual(['Could not save that. Try again.']);
  expect([prefs.hrtStartEpochDay, find('[data-sheet]')]).toEqual([20_000, expect.anything()]);
  await detachPreferences();
});
