/*
 * Drives the labs screen in a real browser, mostly through clicks and typing, and checks its rows,
 * toasts and stored results. Before each test the shared state is put back and a journal is
 * opened; a test then adds results, renders the screen with `showAt` and acts on it. The screen
 * reads its data asynchronously, so expectations poll until it has caught up, and plain `expect`
 * follows only once something polled has arrived. The picture reader is mocked, so `readSlip`
 * decides what text a slip yields.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { readPictureText } from '#lib/care/labSlip/readPictureText.ts';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import {
  isoDateOfEpochDay,
  timestampOfDayAndTime,
  todayEpochDay,
} from '#lib/data/rules/epochDay.ts';
import { page as route, visited } from '#lib/kit/record/route.test.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import { chooseFiles, holdFileChooser } from '../../../../test/picking.ts';
import LabsScreen from './+page.svelte';

// Both route modules resolve to the same test module, so the `url` that `showAt` sets is the one
// the screen reads, and its navigations can be checked in `visited`. Vitest hoists these calls
// above the imports.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));
// With no factory, Vitest replaces the exports by empty mocks: a reading gives undefined until
// `readSlip` queues an answer.
vi.mock('#lib/care/labSlip/readPictureText.ts');

const today = todayEpochDay();
/**
 * `more` is spread last, so its `epochDay` wins over today. Resolves to the result's id, which the
 * link and lock tests use.
 */
const addResult = (analyte: string, value: number, unit: string, more = {}) =>
  journal.labs.upsertResult({ epochDay: today, analyte, value, unit, ...more });

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * A bare DOM click, once the element exists; it doesn't wait until the element is visible or
 * enabled.
 */
const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  find(selector)!.click();
};
/**
 * Runs of white space, line breaks included, become one space, so a row laid out over several
 * lines can be matched as one string.
 */
const textsOf = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].map(({ innerText }) =>
    innerText.replaceAll(/\s+/g, ' ').trim(),
  );
const rows = () => textsOf('[data-list-row="lab-result"]');
const sheetIsGone = () => expect.poll(() => find('[data-sheet]')).toBeNull();
const messages = () => toasts().map(({ message }) => message);
/**
 * Without `exact`, a label that merely contains the word, in any case, would match too.
 */
const field = (name: string) => page.getByLabelText(name, { exact: true });
/**
 * The address has to be set before rendering, so that the first read already knows which result is
 * asked for.
 */
const showAt = async (address = '') => {
  route.url = new URL(`https://app.example/care/labs${address}`);
  return render(LabsScreen);
};

// Module state outlives a test. `mockReset` also drops queued answers that a test never used, and
// `visited` is emptied in place because an imported binding can't be reassigned.
beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  vi.mocked(readPictureText).mockReset();
  prefs.preferredLabUnits = {};
  visited.length = 0;
  await openJournal();
});

test('a result is added, changed, deleted and brought back', async () => {
  await showAt();
  await press('[data-notice-action]');
  await expect.element(page.getByText(/Choose an analyte/)).toBeVisible();
  await page.getByRole('radio', { name: 'custom…' }).click();
  await field('Custom analyte').fill(' SHBG ');
  // A negative number is refused while the form is still open. A decimal comma is accepted: 2,5
  // shows up as 2.5 in the row.
  await field('Value').fill('-2');
  await expect.element(page.getByText('Enter a number to save this result.')).toBeVisible();
  await field('Value').fill('2,5');
  await press('[data-save-lab-result]');
  await expect.poll(rows).toEqual([expect.stringMatching(/^2\.5 /)]);
  // Nothing but "Saved.": the first result of an analyte isn't announced as having a new unit.
  expect(messages()).toEqual(['Saved.']);
  expect(textsOf('[data-segmented="analyte"]')).toEqual(['SHBG']);

  await press('[data-list-row="lab-result"]');
  await expect.element(page.getByText(/needs the draw time/)).toBeVisible();
  await press('[data-add-to-prep-list]');
  await expect.poll(messages).toContain('Added to appointment prep list');
  await press('[data-delete-lab-result]');
  await press('[data-confirm-delete-lab-result]');
  await expect.element(page.getByText('No results yet')).toBeVisible();
  // Calls the undo action of the newest toast directly, which must bring the deleted result back.
  toasts().at(-1)!.onAction!();
  await expect.poll(rows).toHaveLength(1);
});

// The day of the injection counts as day 1. The draw 14 days ago follows the dose of 20 days ago:
// 20 - 14 + 1 = day 7. The draw 4 days ago follows the dose of 6 days ago: 6 - 4 + 1 = day 3.
test('each unit has a trend of its own, and what tells the draws apart is said', async () => {
  const dose = { route: 'im', dose: 4, doseUnit: 'mg', drug: 'Estradiol' };
  for (const daysAgo of [20, 6]) {
    const timestamp = timestampOfDayAndTime(today - daysAgo, '09:00');
    await journal.doses.upsertDose({ ...dose, timestamp });
  }
  const draw = (daysAgo: number, provider = '') => ({ epochDay: today - daysAgo, provider });
  // The space before the unit is deliberate: it must not open a third trend beside pg/mL and
  // pmol/L.
  await addResult('estradiol', 165, ' pg/mL', draw(14, 'Alab'));
  await addResult('estradiol', 212.5, 'pg/mL', draw(4, 'ALAB'));
  await addResult('estradiol', 600, 'pmol/L', draw(2));
  await showAt();
  await expect.poll(() => textsOf('[data-trend-unit]')).toEqual(['pg/mL', 'pmol/L']);
  expect(textsOf('[data-notice="not-comparable"] li')).toEqual([
    'different points in the dosing interval',
    'different labs',
  ]);
  expect(textsOf('[data-chart-values] li')).toEqual([
    expect.stringContaining('Day 7 of the interval · Intramuscular · Alab: 165 pg/mL'),
    expect.stringContaining('Day 3 of the interval · Intramuscular · ALAB: 212.5 pg/mL'),
  ]);
  // The only pmol/L result has no second one to be joined with, so its trend shows this text
  // instead of a chart.
  expect(textsOf('[data-chart-empty]')).toEqual(['Two results make a trend.']);
  // The list runs from the latest draw to the earliest, 2, 4 and 14 days ago, although
  // `readLabLog` returns the earliest first.
  expect(rows().map((row) => row.split(' ')[0])).toEqual(['600', '212.5', '165']);
});

test('the unit follows the analyte until one is typed, and a new one is pointed out', async () => {
  await addResult('estradiol', 600, 'pmol/L');
  await showAt();
  await page.getByRole('button', { name: 'Preferred units' }).click();
  await press('[data-testosterone-unit="nmol/L"]');
  // Spreading turns the reactive object into a plain one for the comparison.
  await expect.poll(() => ({ ...prefs.preferredLabUnits })).toEqual({ testosterone: 'nmol/L' });
  await userEvent.keyboard('{Escape}');
  await sheetIsGone();

  await page.getByRole('button', { name: 'Add a result' }).click();
  await expect.element(field('Unit')).toHaveValue('pmol/L');
  await press('[data-analyte="estradiol"]');
  await expect.element(field('Unit')).toHaveValue('pmol/L');
  await press('[data-analyte="prolactin"]');
  // Prolactin has neither an earlier result nor a preferred unit, so the field is emptied rather
  // than keeping pmol/L.
  await expect.element(field('Unit')).toHaveValue('');
  await press('[data-analyte="testosterone"]');
  await expect.element(field('Unit')).toHaveValue('nmol/L');
  await press('[data-analyte="estradiol"]');
  await expect.element(field('Unit')).toHaveValue('pmol/L');
  // From here on the unit is the person's own, and changing the analyte back and forth must not
  // replace it.
  await field('Unit').fill('pg/mL');
  await press('[data-analyte="testosterone"]');
  await press('[data-analyte="estradiol"]');
  await expect.element(field('Unit')).toHaveValue('pg/mL');
  await field('Value').fill('165');
  await press('[data-save-lab-result]');
  const news = 'pg/mL is new for estradiol, so it gets its own trend.';
  // Estradiol was measured in pmol/L only, so pg/mL is news, and that message takes the place of
  // "Saved.". The second save, of a note, brings no news.
  await expect.poll(messages).toEqual([news]);

  await press('[data-list-row="lab-result"]');
  await field('Note (optional)').fill('fasting');
  await press('[data-save-lab-result]');
  await expect.poll(messages).toEqual([news, 'Saved.']);
});

test('a link shows its result, whatever was saved last; one that is gone is missed', async () => {
  const id = await addResult('prolactin', 12, 'ng/mL');
  await addResult('estradiol', 165, 'pg/mL');
  await showAt(`?date=20000&lab=${id}`);
  await expect
    .poll(() => textsOf('[aria-current="true"]'))
    .toEqual([expect.stringMatching(/^12 /)]);
  // Once the link is followed, `lab` leaves the address while `date` stays.
  await expect.poll(() => visited).toEqual(['/care/labs?date=20000']);

  // Deleting the result that the link had already shown isn't a broken link: the screen falls back
  // to estradiol without the notice. Only an id that can't be found brings it.
  await journal.labs.deleteResult(id);
  await expect.poll(rows).toEqual([expect.stringMatching(/^165 /)]);
  expect(find('[data-notice="source-unavailable"]')).toBeNull();
  route.url = new URL('https://app.example/care/labs?lab=gone');
  await expect.element(page.getByText('This record is unavailable')).toBeVisible();
  expect(rows()).toHaveLength(1);
});

test('what was typed into a result comes back after a lock, whatever was saved last', async () => {
  const id = await addResult('prolactin', 12, 'ng/mL');
  await addResult('estradiol', 165, 'pg/mL');
  const { unmount } = await showAt();
  await page.getByRole('radio', { name: 'prolactin' }).click();
  // As an attribute selector the id also works when it starts with a digit, which `#` wouldn't
  // allow unescaped.
  await press(`[data-list-row="lab-result"][id="${id}"]`);
  await field('Value').fill('13');
  // Stands for the lock: the session is reset while the form is open, then the screen goes. The
  // new screen must reopen the form for the same result, so that saving turns 12 into 13 and adds
  // no row.
  runSessionResetHooks();
  await unmount();
  await showAt();
  await expect.element(field('Value')).toHaveValue('13');
  await press('[data-save-lab-result]');
  await expect.poll(rows).toEqual([expect.stringMatching(/^13 /)]);
});

/**
 * Queues one answer for one reading, an Error as a rejection. The chooser is held before the click
 * that would open it, and the bytes don't matter because the reader is mocked.
 */
const readSlip = async (text: string | Error) => {
  const reading = vi.mocked(readPictureText);
  if (typeof text === 'string') reading.mockResolvedValueOnce(text);
  else reading.mockRejectedValueOnce(text);
  const chooser = holdFileChooser();
  await press('[data-slip-source="gallery"]');
  await chooseFiles(new Uint8Array(8));
  chooser.mockRestore();
};

/** For the first row: the others take it, too. */
const chooseToday = async () => {
  await page.getByLabelText('Date').first().click();
  // The calendar marks today with the value `date`; the value `true` marks the result of a link.
  await press('[aria-current="date"]');
};

test('a slip that can’t be read, or holds no results, leads on', async () => {
  await showAt();
  await page.getByRole('button', { name: 'Import from photo' }).click();
  await readSlip(new Error('no engine'));
  await expect.element(page.getByText(/Couldn't read this photo/)).toBeVisible();
  await press('[data-slip-again]');
  await readSlip('Laboratorium');
  await press('[data-add-manually]');
  await expect.element(page.getByRole('dialog', { name: 'New result' })).toBeVisible();
});

// With a date in the text the row is compared as soon as it is read. Without one, that happens
// only after `change` has set the date. Either way the duplicate is left out, so saving finds
// nothing included.
test.each([
  ['read', isoDateOfEpochDay(today)],
  ['chosen', ''],
])('a slip doesn’t bring a second time what was typed by hand, its date %s', async (_, date) => {
  await addResult('TSH', 2.1, 'mIU/L');
  await showAt();
  await page.getByRole('button', { name: 'Import from photo' }).click();
  await readSlip(`${date}\nTSH 2,1 mIU/L`);
  if (!date) await chooseToday();
  await expect.element(page.getByText('Duplicate')).toBeVisible();
  await press('[data-save-slip]');
  await expect.element(page.getByText('Choose the results to save.')).toBeVisible();
});

test('a save that fails half-way goes on with the rest, also after a lock', async () => {
  let isFull = true;
  await openJournal({
    watch({ labs }) {
      // Kept before the spy takes its place; otherwise the mock would call itself.
      const upsert = labs.upsertResult;
      vi.spyOn(labs, 'upsertResult').mockImplementation(async (result) => {
        if (isFull && result.analyte === 'prolactin') throw new Error('no');
        return upsert(result);
      });
    },
  });
  const { unmount } = await showAt();
  await page.getByRole('button', { name: 'Import from photo' }).click();
  await readSlip('Estradiol 165 pg/mL\nPRL 12,5 ng/mL\nTSH 2,1 mIU/L');
  // `nth` counts from 0, so this is the switch of the TSH row.
  await page.getByRole('switch', { name: 'Include this result' }).nth(2).click();
  await press('[data-save-slip]');
  await expect.element(page.getByText('Every included result needs a date.')).toBeVisible();
  await chooseToday();
  await press('[data-save-slip]');
  // Estradiol is written, then prolactin throws and ends the loop: one saved, two rows left.
  await expect.element(page.getByText(/Results already saved: 1\./)).toBeVisible();

  isFull = false;
  runSessionResetHooks();
  await unmount();
  await showAt();
  await expect.poll(() => document.querySelectorAll('[data-slip-row]').length).toBe(2);
  await press('[data-save-slip]');
  // The count starts again after the lock, so it covers prolactin and TSH but not the estradiol
  // saved earlier.
  await expect.poll(messages).toEqual(['Results saved: 2.']);
  await sheetIsGone();
  expect(await journal.labs.getUsedAnalytes()).toEqual(['estradiol', 'prolactin', 'tsh']);
  expect(textsOf('[data-segmented="analyte"] [aria-checked="true"]')).toEqual(['tsh']);
});

test('an app that ends before its slip is put away brings no result a second time', async () => {
  const { unmount } = await showAt();
  await page.getByRole('button', { name: 'Import from photo' }).click();
  await readSlip(`${isoDateOfEpochDay(today)}\nEstradiol 165 pg/mL\nPRL 12,5 ng/mL`);
  await expect.poll(async () => (await journal.unsavedForms.getForms()).size).toBe(1);
  // Takes the first entry of the map, to be put back later.
  const [[name, form]] = await journal.unsavedForms.getForms();
  await press('[data-save-slip]');
  await sheetIsGone();
  await expect.poll(async () => (await journal.unsavedForms.getForms()).size).toBe(0);
  // Recreates an app that ended after the results were written but before its form was cleared.
  // The wait for size 0 comes first, or the clearing could remove this copy as well.
  await journal.unsavedForms.keep(name, form);
  await unmount();

  await showAt();
  await expect.poll(() => textsOf('[data-slip-row]')).toHaveLength(2);
  // A second "Duplicate" proves that both rows were recognised.
  await expect.element(page.getByText('Duplicate').nth(1)).toBeVisible();
  await press('[data-save-slip]');
  await expect.element(page.getByText('Choose the results to save.')).toBeVisible();
});
