import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { timestampOfDayAndTime, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { page as route, visited } from '#lib/kit/record/route.test.svelte.ts';
import { stripTransientParams } from '#lib/shell/navigation/transientParams.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import DosesScreen from './+page.svelte';
import type { RegimenEpisodeUpsert } from '#lib/data/care/doses/regimen.ts';
import type { DoseUpsert } from '#lib/data/care/doses/writeDose.ts';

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
const mg = (dose: number) => ({ dose, doseUnit: 'mg' });
const pill = (day: number, dose: Partial<DoseUpsert> = {}): DoseUpsert => ({
  timestamp: timestampOfDayAndTime(day, '20:00'),
  route: 'oral',
  drug: 'Estradiol',
  ...mg(2),
  ...dose,
});
const keepSchedule = (episodeId: string, dosesPerDay = 1) =>
  journal.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay,
    doseAmounts: [mg(2), mg(1)],
    autoLogFromEpochDay: null,
  });

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  find(selector)!.click();
};
const rows = (key: string) =>
  [...document.querySelectorAll<HTMLElement>(`[data-list-row="${key}"]`)].map(({ innerText }) =>
    innerText.replaceAll(/\s+/g, ' ').trim(),
  );
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();
const messages = () => toasts().map(({ message }) => message);
const showAt = async (query: string) => {
  route.url = new URL(`https://app.example/care/doses${query}`);
  return render(DosesScreen);
};

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  prefs.adherenceRegimenPick = null;
  visited.length = 0;
  await openJournal();
});

test('a dose is logged, changed, deleted and brought back', async () => {
  await showAt('');
  await press('[data-notice="doses-empty"] [data-notice-action]');
  await expect.element(page.getByText('Enter a dose amount greater than zero.')).toBeVisible();
  await page.getByLabelText('Dose', { exact: true }).fill('2,5');
  await page.getByLabelText('Unit').fill('mg');
  await press('[data-dose-route="im"]');
  await expect.element(page.getByText('Choose an injection site.')).toBeVisible();
  await press('[data-injection-site="thigh-left"]');
  await press('[data-save-dose]');
  await sheetIsGone();
  expect(messages()).toEqual(['Dose saved.']);
  await expect.poll(() => rows('dose')).toHaveLength(1);
  expect(rows('dose')[0]).toMatch(
    /^2\.5 mg \d.* · Intramuscular · Thigh, left · Oil No regimen episode covers this date$/,
  );

  await press('[data-list-row="dose"]');
  await press('[data-dose-part="what"]');
  await press('[data-dose-route="oral"]');
  await press('[data-save-dose]');
  await sheetIsGone();
  await expect.poll(() => rows('dose')[0]).toMatch(/ · Oral No regimen/);

  await press('[data-list-row="dose"]');
  await press('[data-delete-dose]');
  await expect.element(page.getByText('Only this dose will be deleted.')).toBeVisible();
  await press('[data-confirm-delete-dose]');
  await sheetIsGone();
  await expect.poll(() => rows('dose')).toEqual([]);
  toasts().at(-1)!.onAction!();
  await expect.poll(() => rows('dose')).toHaveLength(1);
});

test('a dose that was half written for one drug leaves no amount in one for another', async () => {
  const standAt = (historyIndex: number) =>
    history.replaceState({ 'sveltekit:metadata': { historyIndex } }, '');
  const amount = () => page.getByLabelText('Dose', { exact: true });
  const ids = [
    await journal.regimen.upsertEpisode(estradiol),
    await journal.regimen.upsertEpisode({ ...estradiol, drug: 'Spironolactone', dose: 100 }),
  ];
  const begin = async (id: string) => {
    route.url = new URL(`https://app.example/care/doses?add=1&episode=${id}`);
    const screen = await render(DosesScreen);
    await press('[data-dose-part="what"]');
    return screen;
  };
  standAt(3);
  const screen = await begin(ids[0]);
  await amount().fill('3');
  await expect.poll(async () => (await journal.unsavedForms.getForms()).size).toBe(1);
  await screen.unmount();
  // After a lock the same form is there again.
  route.url = new URL('https://app.example/care/doses');
  const unlocked = await render(DosesScreen);
  await press('[data-dose-part="what"]');
  await expect.element(amount()).toHaveValue('3');
  await unlocked.unmount();

  standAt(5);
  const other = await begin(ids[1]);
  await expect.element(amount()).toHaveValue('100');
  await amount().fill('50');
  await expect.poll(async () => (await journal.unsavedForms.getForms()).size).toBe(2);
  await other.unmount();

  // Neither has taken the other's place.
  standAt(3);
  route.url = new URL('https://app.example/care/doses');
  await render(DosesScreen);
  await press('[data-dose-part="what"]');
  await expect.element(amount()).toHaveValue('3');
});

test('a correction that a lock has interrupted is open again', async () => {
  history.replaceState({ 'sveltekit:metadata': { historyIndex: 3 } }, '');
  await journal.doses.upsertDose(pill(today));
  const amount = () => page.getByLabelText('Dose', { exact: true });
  const screen = await showAt('');
  await press('[data-list-row="dose"]');
  await press('[data-dose-part="what"]');
  await amount().fill('3');
  await expect.poll(async () => (await journal.unsavedForms.getForms()).size).toBe(1);
  await screen.unmount();
  await showAt('');
  await press('[data-dose-part="what"]');
  await expect.element(amount()).toHaveValue('3');
});

test('a dose that comes back after a lock is of now, unless the person had set its time', async () => {
  history.replaceState({ 'sveltekit:metadata': { historyIndex: 3 } }, '');
  await journal.regimen.upsertEpisode(estradiol);
  const at = (time: string) => vi.setSystemTime(timestampOfDayAndTime(today, time));
  const kept = async () => JSON.stringify([...(await journal.unsavedForms.getForms()).values()]);
  const timeText = () => find('[data-dose-part="when"]')!.innerText;
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  at('08:00');
  const screen = await showAt('');
  await press('[data-notice="doses-empty"] [data-notice-action]');
  await press('[data-dose-part="what"]');
  await page.getByLabelText('Dose', { exact: true }).fill('3');
  await expect.poll(kept).toContain('"3"');
  await screen.unmount();

  at('21:15');
  const unlocked = await showAt('');
  await expect.poll(() => find('[data-dose-part="when"]')).not.toBeNull();
  expect(timeText()).toContain('21:15');
  await press('[data-dose-part="when"]');
  await page.getByLabelText('Time').click();
  await press('[data-time-picker-entry]');
  await page.elementLocator(find('[data-time-picker-entry]')!).fill('20:00');
  await press('[data-time-picker-apply]');
  await expect.poll(kept).toContain('"20:00"');
  await unlocked.unmount();

  at('21:30');
  await showAt('');
  await expect.poll(() => find('[data-dose-part="when"]')).not.toBeNull();
  expect(timeText()).toContain('20:00');
});

test('a dose that is begun at the minute of one that was never saved is of its own day', async () => {
  const standAt = (historyIndex: number) =>
    history.replaceState({ 'sveltekit:metadata': { historyIndex } }, '');
  await journal.regimen.upsertEpisode(estradiol);
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const begin = async (day: number, historyIndex: number) => {
    vi.setSystemTime(timestampOfDayAndTime(day, '09:00'));
    standAt(historyIndex);
    const screen = await showAt('?add=1');
    await press('[data-dose-part="what"]');
    return screen;
  };
  const amount = () => page.getByLabelText('Dose', { exact: true });
  const screen = await begin(today - 3, 3);
  await amount().fill('3');
  await expect.poll(async () => (await journal.unsavedForms.getForms()).size).toBe(1);
  await screen.unmount();

  await begin(today, 5);
  await expect.element(amount()).toHaveValue('2');
  await press('[data-save-dose]');
  await sheetIsGone();
  const [dose] = await journal.doses.getDoses(today - 5, today);
  expect(dose).toMatchObject({ dose: 2, timestamp: timestampOfDayAndTime(today, '09:00') });
});

test('who logs a dose by hand sees that the schedule has logged it already', async () => {
  const episodeId = await journal.regimen.upsertEpisode(estradiol);
  const autoLogSlot = { episodeId, epochDay: today, indexInDay: 0 };
  const logged = pill(today, { timestamp: Date.now(), source: 'schedule', autoLogSlot });
  const id = await journal.doses.upsertDose(logged);
  await showAt('');
  await expect.poll(() => rows('dose')).toEqual([expect.stringContaining('from your schedule')]);
  await page.getByRole('button', { name: 'Log', exact: true }).click();
  await expect
    .poll(() => find('[data-same-day-doses]')?.innerText)
    .toMatch(
      /^Already logged for that day:\s+Estradiol 2 mg · Oral · .* · logged from your schedule/,
    );
  await press('[data-close-record]');
  await sheetIsGone();

  await page.getByRole('button', { name: 'I skipped this' }).click();
  await expect.poll(() => rows('dose')[0]).toMatch(/skipped, was logged from your schedule$/);
  expect(await journal.doses.getDoseById(id)).toMatchObject({
    status: 'skipped',
    source: 'schedule',
    autoLogSlot,
  });
});

test('the map shows how the sites stood before the dose that is edited', async () => {
  const shot = (day: number, injectionSite: string) =>
    journal.doses.upsertDose(pill(day, { route: 'im', injectionSite, vehicle: 'oil' }));
  await shot(today - 9, 'thigh-left');
  await shot(today - 3, 'thigh-left');
  await shot(today - 5, 'abdomen-left');
  await shot(today, 'deltoid-right');
  await showAt('');
  await press('[data-list-row="dose"]');
  const last = page.getByRole('radio', { name: 'Thigh, left, last one went here' });
  await expect.element(last).toBeVisible();
  const levelOf = (site: string) =>
    find(`[data-injection-site="${site}"] [data-level]`)!.dataset.level;
  expect(['thigh-left', 'abdomen-left', 'deltoid-right'].map(levelOf)).toEqual(['3', '2', '0']);
  await expect.element(page.getByText('3 days ago')).toBeVisible();
});

test('a failed save keeps the sheet and what was typed', async () => {
  const id = await journal.doses.upsertDose(pill(today));
  await showAt('');
  await press('[data-list-row="dose"]');
  await press('[data-dose-part="what"]');
  await page.getByLabelText('Dose', { exact: true }).fill('3');
  await journal.doses.deleteDose(id);
  await press('[data-save-dose]');
  await expect.poll(() => find('[data-save-failed]')).not.toBeNull();
  await expect.element(page.getByLabelText('Dose', { exact: true })).toHaveValue('3');
});

test('a link begins a dose for its regimen, once', async () => {
  await journal.regimen.upsertEpisode(estradiol);
  const gel = await journal.regimen.upsertEpisode({ ...estradiol, dose: 1, route: 'Gel' });
  await showAt(`?add=1&episode=${gel}`);
  await expect.element(page.getByText('Choose an application site.')).toBeVisible();
  expect(find('[data-dose-part="what"]')!.innerText).toMatch(/^1 mg\s*Estradiol\s*Gel/);
  expect(visited).toEqual([`/care/doses?episode=${gel}`]);
});

test('a link begins the dose that was missed on a day, and keeps to that day', async () => {
  const weekly = await journal.regimen.upsertEpisode({ ...estradiol, startEpochDay: today - 9 });
  await journal.doses.upsertSchedule({
    episodeId: weekly,
    recurrence: { kind: 'everyNDays', everyNDays: 7 },
    dosesPerDay: 1,
    doseAmounts: null,
    autoLogFromEpochDay: null,
    reminderTimes: ['07:30'],
  });
  await showAt(`?add=1&episode=${weekly}&date=${today - 9}`);
  await press('[data-save-dose]');
  await sheetIsGone();
  expect(visited).toEqual([`/care/doses?episode=${weekly}`]);
  expect(await journal.doses.getDoses(today - 9, today)).toMatchObject([
    { timestamp: timestampOfDayAndTime(today - 9, '07:30'), drug: 'Estradiol' },
  ]);
});

test('an older link names the drug, which the address forgets', async () => {
  const id = await journal.regimen.upsertEpisode(estradiol);
  stripTransientParams(new URL('https://app.example/care/doses?drug=estradiol%20'));
  await showAt('');
  await expect.poll(() => visited).toEqual([`/care/doses?episode=${id}`]);
  expect(find('[data-sheet]')).toBeNull();
});

test('the log reaches back as far as it is asked to, and ahead to a dose with a wrong year', async () => {
  const old = await journal.doses.upsertDose(pill(today - 200));
  await journal.doses.upsertDose(pill(today - 90));
  await journal.doses.upsertDose(pill(today + 365));
  await showAt('');
  await expect.poll(() => rows('dose')).toHaveLength(2);
  await press('[data-earlier-doses]');
  await press('[data-earlier-doses]');
  await expect.poll(() => rows('dose')).toHaveLength(3);
  await expect.element(page.getByText('The last 270 days')).toBeVisible();
  expect(find('[data-earlier-doses]')).toBeNull();

  route.url = new URL(`https://app.example/care/doses?dose=${old}`);
  await expect.poll(() => find('[aria-current]')?.id).toBe(old);
  route.url = new URL('https://app.example/care/doses#gone');
  await expect.element(page.getByText('Dose unavailable')).toBeVisible();
});

test('deleting the dose a link pointed at leaves the doses around it in sight', async () => {
  const linked = await journal.doses.upsertDose(pill(today - 200));
  await journal.doses.upsertDose(pill(today - 199, mg(3)));
  await showAt(`?dose=${linked}`);
  await expect.poll(() => rows('dose')).toHaveLength(2);
  await press('[data-list-row="dose"][aria-current]');
  await press('[data-delete-dose]');
  await press('[data-confirm-delete-dose]');
  await sheetIsGone();
  await expect.poll(() => rows('dose')).toEqual([expect.stringContaining('3 mg')]);
  expect(find('[data-notice="dose-unavailable"]')).toBeNull();
});

test('the schedule is shown beside what was logged, without paused days', async () => {
  const episodeId = await journal.regimen.upsertEpisode({ ...estradiol, startEpochDay: today - 2 });
  await keepSchedule(episodeId, 2);
  await journal.doses.upsertPause({
    episodeId,
    startEpochDay: today - 1,
    endEpochDay: today - 1,
    reason: 'planned',
  });
  await journal.doses.upsertDose(pill(today - 2));
  await journal.doses.upsertDose(pill(today - 1));
  await showAt(`?view=schedule&date=${today}`);
  await expect.poll(() => rows('expected-dose')).toHaveLength(4);
  expect(rows('expected-dose').map((row) => row.replace(/^.* \d{4} /, ''))).toEqual([
    'dose 2 of 2 1 mg expected Nothing logged',
    'dose 1 of 2 2 mg expected Nothing logged',
    'dose 2 of 2 1 mg expected Nothing logged',
    'dose 1 of 2 2 mg expected 2 mg · Taken',
  ]);
  expect(document.querySelectorAll('[aria-current]')).toHaveLength(2);
  expect(rows('dose-pause')).toHaveLength(1);
  expect(rows('unexpected-dose')).toEqual([expect.stringMatching(/^Estradiol 2 mg · Oral/)]);
});

test('of several drugs the one picked last is compared, unless the address names another', async () => {
  const first = await journal.regimen.upsertEpisode(estradiol);
  const second = await journal.regimen.upsertEpisode({ ...estradiol, drug: 'Progesterone' });
  await keepSchedule(second);
  await showAt(`?view=schedule&episode=${first}`);
  await expect.element(page.getByText(/^Estradiol has no schedule yet/)).toBeVisible();
  await page.getByRole('radio', { name: 'Progesterone' }).click();
  await expect.element(page.getByText(/^Expected doses for Progesterone/)).toBeVisible();
  expect(prefs.adherenceRegimenPick).toBe('Progesterone');
  await page.getByRole('radio', { name: 'Logged' }).click();
  await page.getByRole('radio', { name: 'Against the schedule' }).click();
  await expect.element(page.getByText(/^Expected doses for Progesterone/)).toBeVisible();
});
