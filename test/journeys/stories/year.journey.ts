/**
 * Somebody's first year with the app: it begins with a tablet a day and ends with the year's review.
 * Whatever is written in one place must be told the same everywhere, also after a flight or a pause.
 */
import type { Page } from '@playwright/test';
import { expect, test as base } from '../journey.ts';
import {
  chooseLock,
  expectOpenJournal,
  leaveApp,
  openPath,
  pressCalmly,
  returnToApp,
  skipRestOfSetup,
} from '../person.ts';

const test = base.extend({
  locale: ({ hasTouch }, use) => use(hasTouch ? 'pl-PL' : 'en-GB'),
});

const DAY_MS = 86_400_000;
const FIRST_DAY = '2026-01-05';
const TABLETS = 500;
const LONG = { timeout: 30_000 };

const epochDay = (date: string) => Date.parse(date) / DAY_MS;
const sheetIsGone = (page: Page) => expect(page.locator('[data-sheet]')).toHaveCount(0);
const saveEntry = async (page: Page) => {
  await page.locator('[data-save]').click();
  await expect(page.locator('[data-save]')).toHaveCount(0);
};

/** The app has stayed open, and is looked at again. */
const returnAt = async (page: Page, time: string) => {
  await leaveApp(page);
  await page.clock.setSystemTime(new Date(time));
  await returnToApp(page);
};
const startAt = async (page: Page, time: string) => {
  await page.clock.setSystemTime(new Date(time));
  await page.reload();
  await expectOpenJournal(page);
};

const pickMood = async (page: Page, mood: number) => {
  await page.locator(`[data-home-log] [data-mood="${mood}"]`).click();
  await expect(page.locator(`[data-first-step-moods] [data-mood="${mood}"]`)).toBeChecked();
};

/** An entry with the dose of the day and some words. */
const writeWithDose = async (page: Page, mood: number, note: string) => {
  await pickMood(page, mood);
  await pressCalmly(page.locator('[data-entry-continue]'));
  await pressCalmly(page.locator('[data-entry-continue]'));
  await page.locator('[data-log-dose]').click();
  await pressCalmly(page.locator('[data-entry-continue]'));
  await page.locator('textarea').fill(note);
  await saveEntry(page);
};

/**
 * A regimen that begins today, with a reminder, and with doses that log themselves. One that follows
 * another leads to its schedule.
 */
const beginRegimen = async (page: Page, dose: string, isFirst = false) => {
  await pressCalmly(page.locator('[data-list-row="estradiol_oral"]'));
  await page.getByLabel(/^(Dose|Dawka)$/).fill(dose);
  await page.getByLabel(/^(Unit|Jednostka)$/).fill('mg');
  await pressCalmly(page.locator('[data-save-regimen]'));
  if (isFirst) {
    await sheetIsGone(page);
    await pressCalmly(page.locator('[data-list-row="episode"]'));
  }
  await expect(page.locator('[data-reminder-time="0"]')).toBeVisible();
  if (isFirst) {
    await pressCalmly(page.locator('[data-add-amount]'));
    await page.locator('[data-amount-dose="0"]').fill(dose);
  }
  await pressCalmly(page.locator('[data-auto-log-switch] [role="switch"]'));
  await expect(page.locator('[data-auto-log-switch] [role="switch"]')).toBeChecked();
  await pressCalmly(page.locator('[data-close-regimen]'));
  await sheetIsGone(page);
};

const expectTabletsLeft = async (page: Page, count: number) => {
  await openPath(page, '/care');
  const stock = page.locator('[data-list-row="medication-stock"]');
  await expect(stock).toContainText(new RegExp(`\\b${count}\\b`), LONG);
};

/** Up to that day there was one dose a day, and each took one tablet. */
const expectOneDoseADay = async (page: Page, lastDay: string, latest: readonly string[]) => {
  await expectTabletsLeft(page, TABLETS - (epochDay(lastDay) - epochDay(FIRST_DAY) + 1));
  await openPath(page, '/care/doses');
  const rows = page.locator('[data-list-row="dose"]');
  for (const [place, dose] of latest.entries()) {
    await expect(rows.nth(place)).toContainText(`Estradiol ${dose}`);
  }
  const days = await rows.evaluateAll((shown) =>
    shown.map((row) => row.closest('section')!.querySelector('h2')!.textContent),
  );
  expect(days).toEqual([...new Set(days)]);
};

const expectOnDay = async (page: Page, day: string, ...texts: readonly (string | RegExp)[]) => {
  await openPath(page, `/day/${epochDay(day)}`);
  for (const text of texts) await expect(page.locator('main').getByText(text)).toHaveCount(1);
};

test('a year is told the same by every screen', async ({ page }) => {
  // Some forty entries, and eight starts of the app.
  test.setTimeout(900_000);
  page.setDefaultTimeout(45_000);
  const written = new Map<string, number>();
  const device = await page.context().newCDPSession(page);
  const flyTo = (timezoneId: string) =>
    device.send('Emulation.setTimezoneOverride', { timezoneId });

  /** Only a mood, in the evening of each day. */
  const tapMoods = async (month: string, ...days: readonly number[]) => {
    await openPath(page, '/');
    for (const day of days) {
      const date = `${month}-${String(day).padStart(2, '0')}`;
      const mood = (written.size % 5) + 1;
      await returnAt(page, `${date}T20:15+01:00`);
      await pickMood(page, mood);
      await saveEntry(page);
      written.set(date, mood);
    }
  };

  // The first day
  await flyTo('Europe/Warsaw');
  await page.clock.install({ time: new Date(`${FIRST_DAY}T08:30+01:00`) });
  await chooseLock(page, 'device-bound');
  await pressCalmly(page.locator('[data-access-submit]'));
  await skipRestOfSetup(page);
  await openPath(page, '/care/regimen');
  await page.locator('[data-notice-action]').click();
  await beginRegimen(page, '2', true);
  await openPath(page, '/care');
  await pressCalmly(page.locator('[data-list-row="medication-stock"]'));
  await pressCalmly(page.locator('[data-add-stock]'));
  await page.getByLabel(/^(Drug|Lek)$/).fill('Estradiol');
  await page.getByLabel(/^(Quantity|Ilość)$/).fill(String(TABLETS));
  await page.getByLabel(/^(Unit|Jednostka)$/).fill('tabl.');
  await pressCalmly(page.locator('[data-save-stock]'));
  await expect(page.locator('[data-save-stock]')).toHaveCount(0);
  await page.keyboard.press('Escape');
  await sheetIsGone(page);
  await openPath(page, '/');
  await writeWithDose(page, 4, 'The first tablet');
  written.set(FIRST_DAY, 4);
  await expectOneDoseADay(page, FIRST_DAY, ['2 mg']);
  await expectOnDay(page, FIRST_DAY, 'The first tablet', /Estradiol 2\smg/);

  // A winter of entries, and a blood test
  await tapMoods('2026-01', 6, 7, 8, 9, 10, 15, 23, 31);
  await tapMoods('2026-02', 7, 16);
  await openPath(page, '/care/labs');
  await page.locator('[data-notice-action]').click();
  await page.locator('[data-analyte="estradiol"]').click();
  await page.getByLabel(/^(Value|Wartość)$/).fill('350');
  await pressCalmly(page.locator('[data-save-lab-result]'));
  await sheetIsGone(page);
  await openPath(page, '/health/appointments');
  await pressCalmly(page.locator('[data-add]'));
  await page.getByLabel(/^(Kind|Rodzaj)$/).fill('Endo');
  await page.locator('[name="appointment-date"]').click();
  await page.locator('[data-date-picker-entry]').fill('2026-03-02');
  await page.locator('[data-date-picker-apply]').click();
  await pressCalmly(page.locator('[data-save-appointment]'));
  await sheetIsGone(page);
  await pressCalmly(page.locator('[data-add-prep]'));
  await page.getByRole('textbox', { name: /^(New item|Nowy punkt)$/ }).fill('4 mg?');
  await pressCalmly(page.locator('[data-save-appointment-item]'));
  await sheetIsGone(page);
  await tapMoods('2026-02', 24);

  // The visit, and what it changes
  await startAt(page, '2026-03-02T10:00+01:00');
  await openPath(page, '/health/appointments');
  await page.locator('[data-list-row="in-the-room"]').click();
  await expect(page.locator('[data-room-question]')).toHaveText('4 mg?');
  await page.locator('textarea').fill('From today on');
  await pressCalmly(page.locator('[data-room-done]'));
  await page.locator('[data-first-step-moods] [data-mood="5"]').click();
  await saveEntry(page);
  written.set('2026-03-02', 5);
  await openPath(page, '/care/regimen');
  await pressCalmly(page.locator('[data-list-row="episode"]'));
  await pressCalmly(page.locator('[data-end-episode]'));
  await expect(page.locator('[data-end-episode]')).toHaveCount(0);
  await pressCalmly(page.locator('[data-close-regimen]'));
  await sheetIsGone(page);
  await pressCalmly(page.getByRole('button', { name: /^(Add a regimen episode|Dodaj kurację)$/ }));
  await beginRegimen(page, '4');
  await startAt(page, '2026-03-05T20:15+01:00');
  await expectOneDoseADay(page, '2026-03-04', ['4 mg', '4 mg', '4 mg', '2 mg', '2 mg']);
  await expectOnDay(page, '2026-03-02', /From today on/, 'Endo', /Estradiol 4\smg/);
  await openPath(page, '/calendar');
  await expect(page.locator(`li a[href="/day/${epochDay('2026-03-02')}"]`)).toHaveCount(1);
  await openPath(page, '/health/clinician-summary');
  const summary = page.locator('[data-summary-page]');
  for (const text of ['2 mg', '4 mg', '350']) await expect(summary).toContainText(text);

  // A flight east and back
  await openPath(page, '/day/today');
  await page.locator('[data-day-era]').click();
  await page.locator('[data-era-name]').fill('Four');
  await pressCalmly(page.locator('[data-save-era]'));
  await expect(page.locator('[data-era]')).toBeVisible();
  await tapMoods('2026-03', 5, 14, 24);
  await tapMoods('2026-04', 3, 8);
  await flyTo('Asia/Tokyo');
  await startAt(page, '2026-04-09T20:00+09:00');
  await writeWithDose(page, 5, 'Tokyo');
  written.set('2026-04-09', 5);
  await expectOneDoseADay(page, '2026-04-09', ['4 mg']);
  await startAt(page, '2026-04-12T09:00+09:00');
  await expectOneDoseADay(page, '2026-04-11', ['4 mg']);
  await flyTo('Europe/Warsaw');
  await startAt(page, '2026-04-14T09:00+02:00');
  await expectOneDoseADay(page, '2026-04-13', ['4 mg']);
  await expectOnDay(page, '2026-04-08', '21:15', /Estradiol 4\smg/);
  await expectOnDay(page, '2026-04-09', 'Tokyo', /Estradiol 4\smg/);

  // Three weeks without the app
  await tapMoods('2026-04', 16, 28);
  await tapMoods('2026-05', 6, 15);
  await page.clock.setSystemTime(new Date('2026-06-06T09:00+02:00'));
  await page.reload();
  await expect(page.locator('[data-coming-back-item="era"]')).toContainText('Four', LONG);
  await page.locator('[data-coming-back-done]').click();
  await expectOpenJournal(page);
  await expectOneDoseADay(page, '2026-06-05', ['4 mg']);

  // The rest of the year, and the look back
  await tapMoods('2026-06', 6, 20);
  await tapMoods('2026-07', 5, 23);
  await tapMoods('2026-08', 8, 26);
  await tapMoods('2026-09', 13, 30);
  await tapMoods('2026-10', 18);
  await tapMoods('2026-11', 5, 23);
  await tapMoods('2026-12', 11, 31);
  await startAt(page, '2027-01-02T09:00+01:00');
  await expectOneDoseADay(page, '2027-01-01', ['4 mg']);
  await openPath(page, '/wrapped/year');
  const figure = (key: string) => page.locator(`[data-wrapped-figure="${key}"] strong`);
  await expect(figure('entries')).toHaveText(String(written.size));
  const average = [...written.values()].reduce((sum, mood) => sum + mood, 0) / written.size;
  await expect(figure('mood')).toHaveText(
    new RegExp(`^${average.toFixed(1).replace('.', '[.,]')} / 5$`),
  );
});
