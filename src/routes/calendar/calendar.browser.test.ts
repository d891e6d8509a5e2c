/*
 * Covers the calendar at three levels: the month grid rendered with entries, visits and surgeries
 * from a real journal, the list of latest days below a chosen place, and the plain objects that
 * remember the month and fold it. Tests that need a journal open their own. Where timing matters,
 * a promise is held open by hand, so that the state in between can be looked at before the answer
 * arrives.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import {
  dateOfEpochDay,
  epochDayOfYmd,
  timestampOfDayAndTime,
  todayEpochDay,
} from '#lib/data/rules/epochDay.ts';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { page as route } from '#lib/kit/record/route.test.svelte.ts';
import { chromeState } from '#lib/shell/chromeState.svelte.ts';
import { endArrival, startArrival } from '#lib/shell/motion/arrival.ts';
import { openJournal } from '../../../test/openJournal.ts';
import CalendarMonthGrid from './CalendarMonthGrid.svelte';
import { CalendarPlace } from './calendarPlace.svelte.ts';
import JournalDays from './JournalDays.svelte';
import { MonthFold } from './monthFold.svelte.ts';
import type { JournalAreas } from '#lib/data/journal/journalRegistry.ts';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));

/**
 * `epochDayOfYmd` counts months from 1, while the grid's `month` counts from 0 as `Date` does.
 * March is 3 here and 2 in `MARCH`.
 */
const march = (day: number) => epochDayOfYmd(2026, 3, day)!;
const MARCH = { year: 2026, month: 2 };

const write = (day: number, time: string, mood: number) =>
  journal.entries.upsertEntry({ epochDay: day, timestamp: timestampOfDayAndTime(day, time), mood });

beforeEach(() => {
  // Without motion, changes of the grid needn't be waited out; the folding test turns it on again.
  document.documentElement.dataset.a11yMotion = 'reduce';
  route.url = new URL('https://app.example/calendar');
});

test('a day that went from bad to good is split; each day leads where it can', async () => {
  await openJournal();
  await write(march(3), '09:00', 2);
  await write(march(3), '20:00', 4);
  const screen = await render(CalendarMonthGrid, MARCH);
  const split = screen.getByRole('link', { name: '3 March, 2 entries, from 2.0 to 4.0' });
  // A day with entries opens that day, an empty one opens a new entry for it.
  await expect.element(split).toHaveAttribute('href', `/day/${march(3)}`);
  const halves = [...split.element().querySelectorAll<HTMLElement>('.half')];
  expect(halves.map(({ style }) => style.backgroundColor)).toEqual([
    'var(--mood-2)',
    'var(--mood-4)',
  ]);
  await expect
    .element(screen.getByRole('link', { name: '4 March, no entries' }))
    .toHaveAttribute('href', `/entry/new/${march(4)}`);

  const links = () => screen.getByRole('link').elements().length;
  // June of next year lies wholly in the future, where days without plans have no link. Seeing 0
  // first also proves that the 31 afterwards come from a new drawing.
  await screen.rerender({ year: dateOfEpochDay(todayEpochDay()).getFullYear() + 1, month: 5 });
  await expect.poll(links).toBe(0);
  await screen.rerender(MARCH);
  await expect.poll(links).toBe(31);
  await screen.rerender({ ...MARCH, compact: true });
  expect(links()).toBe(0);
  const strip = document.querySelector('[data-cal-month-state="strip"]')!;
  // The strip keeps a cell for each of the 31 days, but without links, icons, dates or split
  // halves.
  expect(strip.querySelectorAll('[data-cal-cell]')).toHaveLength(31);
  expect(strip.querySelectorAll('svg, [data-cal-date], .half')).toHaveLength(0);
});

test('a planned visit and a surgery are marked, and lead to their day', async () => {
  await openJournal();
  // Next year keeps these days in the future whenever the test runs, so a link can only come from
  // something planned.
  const year = dateOfEpochDay(todayEpochDay()).getFullYear() + 1;
  const june = (day: number) => epochDayOfYmd(year, 6, day)!;
  await journal.appointments.upsertAppointment({ epochDay: june(3) });
  const screen = await render(CalendarMonthGrid, { year, month: 5 });
  const expectMarked = async (...days: number[]) => {
    for (const day of days) {
      const link = screen.getByRole('link', { name: `${day} June, something coming up` });
      await expect.element(link).toHaveAttribute('href', `/day/${june(day)}`);
      expect(link.element().querySelector('.mark')).toBeVisible();
    }
    // The count makes sure that no day besides the given ones is marked.
    expect(screen.container.querySelectorAll('.mark')).toHaveLength(days.length);
  };
  await expectMarked(3);
  // The grid isn't rendered again by the test: it has to notice the change in the journal itself.
  await journal.procedures.upsertProcedure({ name: 'Top surgery', surgeryEpochDay: june(17) });
  await expectMarked(3, 17);
});

test('a month stays until everything about the next one has been read', async () => {
  const { areas } = await openJournal();
  const { stats } = areas;
  await write(march(3), '09:00', 2);
  const screen = await render(CalendarMonthGrid, MARCH);
  const month = () => document.querySelector('[data-cal-month-state]')?.getAttribute('aria-label');
  await expect.element(screen.getByRole('link', { name: '3 March, 1 entry' })).toBeVisible();

  let answer!: () => void;
  const waiting = new Promise<never[]>((resolve) => (answer = () => resolve([])));
  // Set only after March is on the screen, so that just the reading for April hangs.
  vi.spyOn(stats, 'daySpread').mockReturnValue(waiting);
  await screen.rerender({ year: 2026, month: 3 });
  // A fixed wait, because polling for "March 2026" would succeed at once, before April had a
  // chance to appear too early.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(month()).toBe('March 2026');
  answer();
  await expect.poll(month).toBe('April 2026');
});

/** Few and short enough for all of them to fit on the screen. */
const showTwelveDays = async (watch?: (areas: JournalAreas) => void) => {
  const today = todayEpochDay();
  await openJournal({
    async hold({ entries }) {
      // One entry on each of twelve days running back from today, so the number of cards equals
      // the number of days shown.
      for (let ago = 0; ago < 12; ago += 1) {
        await entries.upsertEntry({ epochDay: today - ago, mood: 3 });
      }
    },
    watch,
  });
  await render(JournalDays, {
    place: new CalendarPlace(),
    isCurrentMonth: true,
    hasEntries: true,
  });
};
const countEntries = () => document.querySelectorAll('[data-entry-card]').length;
const waitForReads = () => new Promise((resolve) => setTimeout(resolve, 100));

test('the latest days fill the screen, also where their number is known late', async () => {
  let tellNumber!: (days: number) => void;
  const number = new Promise<number>((resolve) => (tellNumber = resolve));
  // The count stays unanswered until `tellNumber` is called, while the entries themselves can be
  // read.
  await showTwelveDays(({ entries }) => void (entries.countDistinctDays = () => number));
  await expect.poll(countEntries).toBe(5);
  // Lets the first five days settle, so that the late number alone has to make the list grow.
  await waitForReads();
  tellNumber(12);
  await expect.poll(countEntries).toBeGreaterThan(5);
});

test('they also do where a tab that moves in holds them back', async () => {
  // Both the arrival and the moving tab must be set before rendering, or the list would fill at
  // once.
  startArrival();
  chromeState.tabMoving = true;
  await showTwelveDays();
  await waitForReads();
  expect(countEntries()).toBe(0);
  chromeState.tabMoving = false;
  endArrival();
  await expect.poll(countEntries).toBeGreaterThan(5);
});

test('a step back finds the month that was left, a lock forgets it', () => {
  // Only the `url` of a navigation target is given here.
  const at = (path: string) => ({ url: new URL(path, location.href) });
  const calendar = at('/calendar');
  const day = at('/day/1');
  const place = new CalendarPlace();
  const opened = [place.year, place.month];
  place.jumpTo(2025, 0);
  // One step back from January 2025 crosses the year: December 2024, which is month 11, with
  // direction -1.
  place.step(-1);
  place.growList();
  expect([place.year, place.month, place.direction]).toEqual([2024, 11, -1]);
  // Following a link from the calendar to a day is what stores the place; the step back below
  // reads it, with the list grown from 5 to 10 days.
  place.follow({ type: 'link', from: calendar, to: day });

  const found = new CalendarPlace({ type: 'popstate', delta: 0, from: day, to: calendar });
  expect([found.year, found.month, found.recentDaysLimit]).toEqual([2024, 11, 10]);
  // Leaves once more before the lock, so that there is a stored place for the reset to forget.
  found.follow({ type: 'link', from: calendar, to: day });
  runSessionResetHooks();
  const later = new CalendarPlace({ type: 'popstate', delta: 0, from: day, to: calendar });
  expect([later.year, later.month, later.recentDaysLimit]).toEqual([...opened, 5]);
});

test('who has the current month before them goes on with it, who looked elsewhere stays', () => {
  // The last day of March, so that one day later the current month is another one.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 31) });
  const [place, elsewhere] = [new CalendarPlace(), new CalendarPlace()];
  // Back and forth again ends on the current month, which must count the same as never having left
  // it.
  place.step(-1);
  place.step(1);
  elsewhere.jumpTo(2025, 0);
  vi.setSystemTime(new Date(2026, 3, 1));
  expect([place.month, place.isCurrentMonth]).toEqual([3, true]);
  expect([elsewhere.month, elsewhere.isCurrentMonth]).toEqual([0, false]);
  vi.useRealTimers();
});

test('a month that is left while it folds lies still and folded', async () => {
  // The setup switches motion off, but this test needs a running animation to interrupt.
  document.documentElement.dataset.a11yMotion = 'normal';
  await openJournal();
  const { container } = await render(CalendarMonthGrid, MARCH);
  const fold = new MonthFold();
  await fold.toggle(container);
  expect(fold.open).toBe(true);
  // Not awaited on purpose: another toggle and `close` come while it still folds, and `close` has
  // the last word.
  const folding = fold.toggle(container);
  void fold.toggle(container);
  fold.close();
  await folding;
  expect(fold.open).toBe(false);
  // A leftover animation could go on holding the grid in a half-open look although `open` is
  // false.
  expect(container.getAnimations({ subtree: true })).toEqual([]);
});
