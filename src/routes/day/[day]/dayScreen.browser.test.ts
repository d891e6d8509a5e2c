/*
 * Draws the real day screen in a browser over a test journal and compares the visible rows and
 * notices as plain text. Each test fills the journal, sets the day in the mocked route through
 * `show` and then polls, since the screen reads its data asynchronously. Covered are cycle
 * tracking, the order of a full day, a coming day with planned doses, and days with nothing to
 * show.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { page as route } from '#lib/kit/record/route.test.svelte.ts';
import { fillDay } from '../../../../test/fillDay.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import DayScreen from './+page.svelte';

// Vitest hoists these calls above the imports. Both modules are replaced by the same one that is
// imported here as `route`, so the params written in `show` are those the screen reads.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();

/**
 * The param has to be set before rendering. It takes a string as well, so that a day that doesn't
 * exist can be asked for.
 */
const show = (day: number | string) => {
  (route.params as { day?: string }).day = String(day);
  return render(DayScreen);
};
/**
 * Turns each row into one line: no-break spaces become plain ones, and the lines of text are
 * joined by " | ". `within` narrows the search to a part such as the open sheet.
 */
const rows = (within = '[data-app-root], body') =>
  [...document.querySelectorAll<HTMLElement>(`${within} [data-day-row]`)].map((row) =>
    row.innerText.replaceAll('\u00a0', ' ').split('\n').filter(Boolean).join(' | '),
  );
const notices = () =>
  [...document.querySelectorAll('[data-notice]')].map((notice) =>
    notice.getAttribute('data-notice'),
  );

// Tracking is switched on again before each test because the first one turns it off. Reduced
// motion keeps animations from getting in the way of what is read.
beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  prefs.cycleTrackingChoice = true;
});

test('the cycle is left out while nobody tracks it, also where it is all that a day holds', async () => {
  await openJournal({
    hold: ({ cycleEvents }) =>
      cycleEvents.upsertCycleEvent({ kind: 'spotting', epochDay: today - 3 }),
  });
  prefs.cycleTrackingChoice = false;
  await show(today - 3);
  await expect.poll(notices).toEqual(['day-empty']);
  // The same rendered screen has to bring the event back: the preference hides the record and
  // doesn't delete it.
  prefs.cycleTrackingChoice = true;
  await expect.poll(() => rows()).toEqual(['Spotting']);
});

test('a day lists its entries, and then each other kind of record in a steady order', async () => {
  await openJournal({ hold: (areas) => fillDay(areas, today - 3) });
  await show(today - 3);
  await expect.element(page.getByText('1 entry this day')).toBeVisible();
  // Five rows stand on the screen itself and ten wait behind the button; the sheet then lists all
  // 15, not just the rest.
  await expect.poll(() => rows().length).toBe(5);
  await page.getByText('and 10 more').click();
  await expect.poll(() => rows('[data-sheet]')).toHaveLength(15);
  // This is the order of the makers in `dayRows`, so a change there has to be made here too.
  expect(rows('[data-sheet]')).toEqual([
    'Out',
    '2 mg, Oral | No regimen episode covers this date',
    'estradiol 100',
    '1 Hz | Voice benchmark',
    'Dilation',
    'Headache',
    expect.stringContaining('First noticed'),
    'Spotting',
    '0h 0m | Binder',
    expect.stringContaining('Robin | '),
    'Chin, Laser',
    'Appointment',
    'Surgery | Recovery photos',
    'Robin | Photos',
    'Letter | Document',
  ]);
});

test('a coming day shows each planned thing once, and each dose that is due', async () => {
  await openJournal();
  // The schedule below starts today and repeats every three days, which makes this its next due
  // day. Two doses a day give two rows; with no amounts stored, they show their count alone.
  const day = today + 3;
  await journal.appointments.upsertAppointment({ epochDay: day, place: 'Clinic' });
  await journal.milestones.upsertMilestone({ name: 'Court', epochDay: day });
  const episodeId = await journal.regimen.upsertEpisode({
    drug: 'Estradiol',
    ester: '',
    dose: 2,
    doseUnit: 'mg',
    route: 'oral',
    interval: '',
    startEpochDay: today,
    endEpochDay: null,
    endReason: null,
  });
  await journal.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays: 3 },
    dosesPerDay: 2,
    doseAmounts: [],
    autoLogFromEpochDay: null,
  });
  await show(day);
  await expect
    .poll(() => rows())
    .toEqual([
      'Estradiol | dose 1 of 2',
      'Estradiol | dose 2 of 2',
      'Court',
      'Appointment | Clinic',
    ]);
  // A day that is still to come offers no way to add an entry.
  expect(document.querySelector('[data-day-add]')).toBeNull();
});

// February has no 30th, so the first address names no day at all. The other two are real days
// without records, and whether they lie ahead or behind decides the notice.
test.each([
  ['2026-02-30', ['day-unavailable']],
  [today + 40, ['day-ahead-empty']],
  [today - 40, ['day-empty']],
])('nothing to show on %s', async (day, expected) => {
  await openJournal();
  await show(day);
  await expect.poll(notices).toEqual(expected);
});
