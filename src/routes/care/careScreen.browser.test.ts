import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { timestampOfDayAndTime, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { formatDayShort } from '#lib/kit/format/days.ts';
import { page as route, visited } from '#lib/kit/record/route.test.svelte.ts';
import { stripTransientParams } from '#lib/shell/navigation/transientParams.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../test/openJournal.ts';
import CareScreen from './+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();

const prescribe = (drug: string) =>
  journal.regimen.upsertEpisode({
    drug,
    ester: 'valerate',
    dose: 4,
    doseUnit: 'mg',
    route: 'IM',
    interval: 'weekly',
    startEpochDay: today - 100,
    endEpochDay: null,
    endReason: null,
  });
const take = (daysAgo: number) =>
  journal.doses.upsertDose({
    timestamp: timestampOfDayAndTime(today - daysAgo, '00:00'),
    route: 'im',
    dose: 0.1,
    doseUnit: 'mg',
    drug: 'Estradiol',
  });
const count = (quantity: number) =>
  journal.stock.upsertEntry({
    drug: 'Estradiol',
    quantity,
    unit: 'vials',
    recordedEpochDay: today - 2,
  });

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  find(selector)!.click();
};
const rows = (key: string) =>
  [...document.querySelectorAll<HTMLElement>(`[data-list-row="${key}"]`)].map(({ innerText }) =>
    innerText.replaceAll('\n', ' '),
  );
const marks = () =>
  [...document.querySelectorAll('[data-care-mark]')].map((mark) => [
    mark.getAttribute('data-care-mark'),
    mark.getAttribute('href'),
  ]);
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();
const isMarked = (id: string) => find(`[data-care-lane="${id}"]`)?.matches('.is-source') ?? false;

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  route.url = new URL('https://app.example/care');
  prefs.cycleTrackingChoice = null;
  await openJournal();
});

test('who takes nothing finds the ways on, and no timeline', async () => {
  await render(CareScreen);
  await expect
    .poll(() => rows('medication-stock'))
    .toEqual(['Medication stock Nothing counted yet']);
  expect(rows('labs')).toEqual(['Lab results']);
  expect(rows('clinician-summary')[0]).toMatch(/ to today, 10 sections$/);
  expect([marks(), rows('regimen')]).toEqual([[], []]);
});

test('the timeline leads to the doses and the lab result, and to the stock', async () => {
  const id = await prescribe('Estradiol');
  const dose = await take(1);
  await take(2);
  await take(3);
  await count(5);
  await journal.doses.upsertSchedule({
    episodeId: id,
    recurrence: { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay: 1,
    doseAmounts: [],
    autoLogFromEpochDay: null,
  });
  const drawn = today - 400;
  const lab = await journal.labs.upsertResult({
    epochDay: drawn,
    analyte: 'estradiol',
    value: 512.5,
    unit: 'pmol/L',
  });
  await render(CareScreen);
  await expect.poll(marks).toEqual([
    ['labDraw', `/care/labs?date=${drawn}&lab=${lab}#${lab}`],
    ['today', null],
    ['lastDose', `/care/doses?date=${today - 1}&episode=${id}&dose=${dose}#${dose}`],
    ['nextDose', `/care/doses?date=${today}&episode=${id}&view=schedule`],
    ['runOut', null],
  ]);
  // Without its year, it would pass for one of these weeks.
  expect(find('[data-care-mark="labDraw"]')!.innerText).toContain(formatDayShort(drawn));
  expect(rows('labs')[0]).toMatch(/^Lab results estradiol 512.5 pmol\/L, /);
  expect(rows('regimen')[0]).toMatch(/^Estradiol · valerate 4 mg, intramuscular Taking since /);
  await expect.element(page.getByText('0.3 mg intramuscular in the last 90 days')).toBeVisible();
  const runOut = formatDayShort(today + 2);
  expect(rows('regimen-stock')).toEqual([`3 vials left Running low, projected around ${runOut}`]);

  await press('[data-care-lane] .name');
  expect(document.activeElement?.id).toBe(`care-med-${id}`);
  await press('[data-care-mark="runOut"]');
  await expect.element(page.getByLabelText('Quantity')).toHaveValue('5');
});

test('the regimen that the person comes from is marked, however the link named it', async () => {
  await take(1);
  const [first, second] = [await prescribe('Estradiol'), await prescribe('estradiol')];
  route.url = new URL(`https://app.example/care?episode=${second}`);
  const { unmount } = await render(CareScreen);
  await expect.poll(() => [isMarked(first), isMarked(second)]).toEqual([false, true]);

  find('[data-care-mark="lastDose"]')!.addEventListener('click', (event) => event.preventDefault());
  await press('[data-care-mark="lastDose"]');
  await unmount();
  await render(CareScreen).then(async (again) => {
    await expect.poll(() => [isMarked(first), isMarked(second)]).toEqual([true, false]);
    await again.unmount();
  });

  route.url = stripTransientParams(new URL('https://app.example/care?drug=ESTRADIOL'))!;
  await render(CareScreen);
  await expect.poll(() => isMarked(first)).toBe(true);
  expect(visited.at(-1)).toBe(`/care?episode=${first}`);
});

test('medication is counted, and no longer, with a way back', async () => {
  await take(0);
  await take(1);
  await render(CareScreen);
  await press('[data-list-row="medication-stock"]');
  await press('[data-add-stock]');
  await press('[data-save-stock]');
  await expect.element(page.getByText(/Enter how many you have/)).toBeVisible();
  const enter = async (quantity: string) => {
    await page.getByLabelText('Drug', { exact: true }).fill('Estradiol');
    await page.getByLabelText('Quantity').fill(quantity);
    await page.getByLabelText('Unit', { exact: true }).fill('vials');
    await press('[data-save-stock]');
  };
  await enter('10,5');
  await expect
    .poll(() => rows('stock'))
    .toEqual([expect.stringMatching(/^Estradiol 10.5 vials left/)]);
  await expect.poll(() => document.querySelectorAll('[data-sheet]').length).toBe(1);

  // A refill takes the place of the last count, but not unasked.
  await press('[data-add-stock]');
  await enter('28');
  await expect.element(page.getByText(/10\.5 vials left\. The new count/)).toBeVisible();
  expect(await journal.stock.getEntries()).toMatchObject([{ quantity: 10.5 }]);
  await press('[data-replace-stock]');
  await expect.poll(() => rows('stock')).toEqual([expect.stringMatching(/^Estradiol 28 vials/)]);
  await expect.poll(() => document.querySelectorAll('[data-sheet]').length).toBe(1);

  await press('[data-list-row="stock"]');
  await press('[data-delete-stock]');
  await press('[data-confirm-delete-stock]');
  await sheetIsGone();
  expect(await journal.stock.getEntries()).toEqual([]);
  const undo = toasts().find(({ message }) => message === 'No longer tracking Estradiol.')!;
  undo.onAction!();
  await expect.poll(() => journal.stock.getEntries()).toHaveLength(1);
});

test('a count that gets the name of another drug is entered anew', async () => {
  await count(5);
  const { id, ...other } = (await journal.stock.getEntries())[0];
  await journal.stock.upsertEntry({ ...other, drug: 'Estradot', quantity: 3 });
  await render(CareScreen);
  await press('[data-list-row="medication-stock"]');
  await page.getByText('Estradot', { exact: true }).click();
  await page.getByLabelText('Drug', { exact: true }).fill('Estradiol');
  await press('[data-save-stock]');
  await press('[data-replace-stock]');
  await expect.element(page.getByText('Enter how many you have.')).toBeVisible();
  expect(await journal.stock.getEntries()).toMatchObject([{ id, quantity: 5 }, { quantity: 3 }]);
  await page.getByLabelText('Quantity').fill('8');
  await press('[data-save-stock]');
  await expect
    .poll(() => journal.stock.getEntries())
    .toMatchObject([{ drug: 'Estradiol', quantity: 8, recordedEpochDay: today }]);
});

test('a count that was never saved is still of its own day when it comes back on another', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const begin = async (day: number, historyIndex: number) => {
    vi.setSystemTime(timestampOfDayAndTime(day, '12:00'));
    history.replaceState({ 'sveltekit:metadata': { historyIndex } }, '');
    const screen = await render(CareScreen);
    await press('[data-list-row="medication-stock"]');
    await press('[data-add-stock]');
    return screen;
  };
  const screen = await begin(today - 3, 3);
  await page.getByLabelText('Drug', { exact: true }).fill('Estradiol');
  await page.getByLabelText('Quantity').fill('10');
  await expect.poll(async () => (await journal.unsavedForms.getForms()).size).toBe(1);
  await screen.unmount();

  await begin(today, 5);
  await expect.element(page.getByLabelText('Quantity')).toHaveValue('10');
  await page.getByLabelText('Unit', { exact: true }).fill('pills');
  await press('[data-save-stock]');
  await expect
    .poll(() => journal.stock.getEntries())
    .toMatchObject([{ quantity: 10, recordedEpochDay: today - 3 }]);
});

test('whoever tracks the cycle sees its latest events', async () => {
  prefs.cycleTrackingChoice = true;
  for (const daysAgo of [90, 60, 30, 1]) {
    await journal.cycleEvents.upsertCycleEvent({ kind: 'spotting', epochDay: today - daysAgo });
  }
  await render(CareScreen);
  await expect.poll(() => rows('cycle-event')).toHaveLength(3);
  prefs.cycleTrackingChoice = false;
  await expect.poll(() => rows('cycle-event')).toEqual([]);
});
