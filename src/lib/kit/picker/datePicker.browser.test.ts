/*
 * Drives the date picker in a browser, through a small form around it and, in one test, through
 * its month chooser alone. The tests press keys, click, drag and roll as a user would, and then
 * look at what the page shows: the title, the focused day, the popover and the value in
 * data-date-value. The helpers look these up afresh on every call, as elements come and go between
 * the steps. Title and focus are polled, because they may follow the input a moment later. The
 * tests share one page, so its size and motion setting are set again before each of them.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { attachJournal, journalIsOpen, journalSessionEnded } from '#lib/data/journal.ts';
import { epochDayOfYmd, isoDateOfEpochDay, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import type { JournalRegistry } from '#lib/data/journal/journalRegistry.ts';
import DateForm from './DateForm.test.svelte';
import { monthIndex } from './monthGrid.ts';
import MonthJump from './MonthJump.svelte';

const find = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const field = () => page.getByLabelText('Surgery day', { exact: true }).first();
const shownDate = () => find('[data-date-value]').dataset.dateValue;
const popover = () => document.querySelector('.picker-popover');
/**
 * Counted as in monthGrid.ts, year times 12 plus a month from 0, so April 2026 is 24315. Pages
 * that are inert are left out.
 */
const currentMonth = () =>
  Number(find('[data-date-picker-month]:not([inert])').dataset.datePickerMonth);
/**
 * Gives back a poll, not a text: a caller has to await the matcher, or nothing is checked.
 */
const title = () => expect.poll(() => find('[data-date-picker-title]').innerText.trim());
/**
 * Turns the epoch day in data-day of the focused element into an ISO date. An element without one
 * gives undefined, and the poll goes on.
 */
const focusedDay = () =>
  expect.poll(() => {
    const { day } = (document.activeElement as HTMLElement).dataset;
    return day && isoDateOfEpochDay(Number(day));
  });

/**
 * Ends only when the focus has reached the chosen day, since keys that are pressed earlier would
 * go elsewhere.
 */
const open = async (props: object = {}) => {
  await render(DateForm, { value: '2026-03-05', ...props });
  await field().click();
  await focusedDay().toBe('2026-03-05');
};

// Needed because one test sets the motion to "reduce" on the root element, and another makes the
// viewport as narrow as a phone.
beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'normal';
  await page.viewport(1280, 800);
});

test('keys reach any day, and Enter picks it', async () => {
  await render(DateForm, { value: '2026-03-30' });
  await expect.element(field()).toHaveValue('30 Mar 2026');
  find('[data-date-value]').focus();
  // A space on the closed field must not open the popover; the arrow down does.
  await userEvent.keyboard(' ');
  expect(popover()).toBeNull();

  await userEvent.keyboard('{ArrowDown}');
  await focusedDay().toBe('2026-03-30');
  // Three days on from 30 March is 2 April, so the keys also cross into the next month. Shift with
  // PageUp then goes back 12 months, to the same day in 2025.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}{ArrowRight}');
  await title().toBe('April 2026');
  await focusedDay().toBe('2026-04-02');
  await userEvent.keyboard('{Shift>}{PageUp}{/Shift}');
  await title().toBe('April 2025');
  await userEvent.keyboard('{Enter}');
  expect(shownDate()).toBe('2025-04-02');
  expect(document.activeElement).toBe(field().element());
  await expect.poll(popover).toBeNull();
});

test('a date that is typed on the closed field, or beside the days, is taken from its first digit on', async () => {
  await render(DateForm, { value: '2026-03-05' });
  find('[data-date-value]').focus();
  // The field has the focus but no popover is open yet: the first "2" must open the entry and
  // still be part of the date.
  await userEvent.keyboard('2028-12-31{Enter}');
  expect(shownDate()).toBe('2028-12-31');
  await expect.poll(popover).toBeNull();
  await field().click();
  await focusedDay().toBe('2028-12-31');
  // Now the focus is on a day in the grid, and the digits have to find their way from there.
  await userEvent.keyboard('2027-01-02{Enter}');
  expect(shownDate()).toBe('2027-01-02');
});

test('arrows turn the month, and the keyboard still finds a way into it', async () => {
  await open();
  await page.getByRole('button', { name: 'Next month' }).click();
  await title().toBe('April 2026');
  // 5 March is no longer on the page, so the first day of April has to take the Tab.
  await userEvent.keyboard('{Tab}');
  await focusedDay().toBe('2026-04-01');
});

test('a typed date is taken only within the range', async () => {
  const today = todayEpochDay();
  await open({ max: isoDateOfEpochDay(today) });
  const entry = page.getByLabelText('Date (YYYY-MM-DD)');
  // One day past the maximum, the nearest date that must be refused.
  await entry.fill(isoDateOfEpochDay(today + 1));
  await userEvent.keyboard('{Enter}');
  // This is a copy of the message at this moment; after the next fill it has to be read from the
  // element again.
  const { validationMessage } = entry.element() as HTMLInputElement;
  expect(validationMessage).toBe('Enter a valid date within the allowed range.');
  expect(shownDate()).toBe('2026-03-05');

  await entry.fill('2026-01-31');
  // Typing alone clears the message, before the date is used.
  expect((entry.element() as HTMLInputElement).validationMessage).toBe('');
  await page.getByRole('button', { name: 'Use date' }).click();
  expect(shownDate()).toBe('2026-01-31');
});

test('the date that keys or "Today" lead to is the one that is used', async () => {
  await open();
  // The arrow moves only the focus, from 5 to 6 March. "Use date" has to take that day, not the
  // one the picker was opened with.
  await userEvent.keyboard('{ArrowRight}');
  await page.getByRole('button', { name: 'Use date' }).click();
  expect(shownDate()).toBe('2026-03-06');

  // The popover goes away with a delay. A click on the field before that could meet the old one.
  await expect.poll(popover).toBeNull();
  await field().click();
  await page.getByRole('button', { name: 'Today' }).click();
  await page.getByRole('button', { name: 'Use date' }).click();
  expect(shownDate()).toBe(isoDateOfEpochDay(todayEpochDay()));
});

test('a click elsewhere takes a typed date, but not past one that is none; Escape drops it', async () => {
  await open();
  const entry = page.getByLabelText('Date (YYYY-MM-DD)');
  const clickBeside = () => userEvent.click(document.body, { position: { x: 900, y: 20 } });
  // It has the form of a date, but February has no day 31, so the click beside must leave a
  // message.
  await entry.fill('31.2.2026');
  await clickBeside();
  expect((entry.element() as HTMLInputElement).validationMessage).not.toBe('');
  await entry.fill('2026-05-03');
  // Escape drops the text, so the click after it has nothing to take and 5 March stays.
  await userEvent.keyboard('{Escape}');
  await clickBeside();
  await expect.poll(popover).toBeNull();
  expect(shownDate()).toBe('2026-03-05');

  await field().click();
  await entry.fill('2026-05-03');
  // Text is often selected past the edge.
  await userEvent.dragAndDrop(entry, document.body, { targetPosition: { x: 900, y: 20 } });
  expect(shownDate()).toBe('2026-03-05');
  await clickBeside();
  await expect.poll(popover).toBeNull();
  expect(shownDate()).toBe('2026-05-03');
});

test('a drag turns the month and picks no day', async () => {
  await open();
  const viewport = find('[data-date-picker-viewport]');
  // Starts at 200 px: to 20 is 180 px to the left and turns forward, to 330 is 130 px to the right
  // and turns back. The 10 px downwards are too few to make it a vertical move.
  const dragTo = (x: number) =>
    userEvent.dragAndDrop(viewport, viewport, {
      sourcePosition: { x: 200, y: 100 },
      targetPosition: { x, y: 110 },
      steps: 10,
    });
  await dragTo(20);
  await title().toBe('April 2026');
  await dragTo(330);
  await title().toBe('March 2026');
  expect(shownDate()).toBe('2026-03-05');
  expect(popover()).not.toBeNull();

  // A plain click after the drags must pick its day, so the click that a drag swallows can't be a
  // later one.
  await page.getByRole('button', { name: /10 March 2026/ }).click();
  expect(shownDate()).toBe('2026-03-10');
});

test('a trackpad turns one month, however long it rolls on', async () => {
  await open();
  const viewport = find('[data-date-picker-viewport]');
  // dispatchEvent() answers false when the picker has called preventDefault(), and so tells who
  // gets the roll: a steep one is left to the page, a sideways one turns the month.
  const roll = (deltaX: number, deltaY = 0) =>
    viewport.dispatchEvent(new WheelEvent('wheel', { deltaX, deltaY, cancelable: true }));
  expect(roll(5, 20)).toBe(true);
  for (let count = 0; count < 5; count += 1) expect(roll(60)).toBe(false);
  // Polled every 5 ms, so that the second batch follows soon after the turn, like the tail of the
  // same roll.
  await expect.poll(currentMonth, { interval: 5 }).toBe(monthIndex(2026, 3));
  for (let count = 0; count < 5; count += 1) roll(60);
  // Far longer than the 120 ms after which a roll counts as finished, so a second turn would show
  // by now.
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(currentMonth()).toBe(monthIndex(2026, 3));
});

test('the title leads to any month; Escape goes back to the days, then to the field', async () => {
  await open({ max: '2027-02-10' });
  await page.getByRole('button', { name: 'March 2026' }).click();
  await expect.element(page.getByRole('radio', { name: 'March' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await focusedDay().toBe('2026-03-05');

  await page.getByRole('button', { name: 'March 2026' }).click();
  await page.getByRole('button', { name: 'Next year' }).click();
  // The maximum lies in 2027, so the arrow that was just pressed is disabled and the focus has to
  // move to the one that leads back.
  await expect.element(page.getByRole('button', { name: 'Next year' })).toBeDisabled();
  await expect.element(page.getByRole('button', { name: 'Previous year' })).toHaveFocus();
  await expect.element(page.getByRole('radio', { name: 'March' })).toBeDisabled();
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByRole('radio', { name: 'February' })).toHaveFocus();
  // From February to January, back to February, and then towards March, which is disabled: the
  // focus must stay on February for Enter.
  await userEvent.keyboard('{ArrowLeft}{ArrowRight}{ArrowRight}{Enter}');
  await title().toBe('February 2027');
  await focusedDay().toBe('2027-02-05');
  await expect.element(page.getByRole('button', { name: 'Next month' })).toBeDisabled();

  // The month was only looked at. Escape keeps the value of 5 March 2026.
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement).toBe(field().element());
  await expect.poll(popover).toBeNull();
  expect(shownDate()).toBe('2026-03-05');
});

test('without motion the months change all the same', async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  await open();
  const next = page.getByRole('button', { name: 'Next month' });
  // The second click may come while the first change is still fading. Both have to count, from
  // March to May.
  await next.click();
  await next.click();
  await title().toBe('May 2026');
  await expect.poll(currentMonth).toBe(monthIndex(2026, 4));
});

test.each([320, 360, 390])(
  'on a phone %i px wide each day stands under its weekday',
  async (width) => {
    await page.viewport(width, 740);
    await open();
    await expect.element(page.getByRole('heading', { name: 'Surgery day' })).toBeVisible();
    const middle = (element: Element) => {
      const { left, width } = element.getBoundingClientRect();
      return left + width / 2;
    };
    const weekdays = [...document.querySelectorAll('.weekdays > span')];
    expect(weekdays.map(({ textContent }) => textContent).join('')).toBe('MTWTFSS');
    // Pairs of a date and its column from Monday as 0. 1 March 2026 is a Sunday and the 2nd a
    // Monday, so both outer columns are checked; the 31st is a Tuesday.
    for (const [date, weekday] of [
      [1, 6],
      [2, 0],
      [31, 1],
    ]) {
      const day = find(`[data-day="${epochDayOfYmd(2026, 3, date)}"]`);
      // With 0 digits the middles may differ by less than half a pixel.
      expect(middle(day), `${date}`).toBeCloseTo(middle(weekdays[weekday]), 0);
      expect(day.offsetWidth).toBeGreaterThanOrEqual(43);
    }
  },
);

test('the panel stands beside its field from 1024 px on, and rises as a sheet below', async () => {
  const { unmount } = await render(DateForm, { width: 1023 });
  await field().click();
  await expect.element(page.getByRole('dialog', { name: 'Surgery day' })).toBeVisible();
  expect(popover()).toBeNull();
  // The first form has to go, or field() would still find its input before the second one.
  await unmount();

  await render(DateForm, { width: 1024, top: 700 });
  await field().click();
  await expect.poll(popover).not.toBeNull();
  const place = () => popover()!.getBoundingClientRect();
  // At 700 px down in a window 800 px high the panel opens above the field, with 8 px between
  // them. Polled, as the place may settle late.
  await expect.poll(() => place().bottom).toBe(field().element().getBoundingClientRect().top - 8);
  await userEvent.click(document.body, { position: { x: 900, y: 20 } });
  await expect.poll(popover).toBeNull();
});

test('in a sheet the panel opens above it and closes alone', async () => {
  await render(DateForm, { inSheet: true });
  await field().click();
  await expect.poll(() => popover()?.closest('[data-sheet-scrim]')).toBeTruthy();
  await page.getByRole('button', { name: 'Today' }).click();
  // After "Today" the focus must still be in the popover, so that Escape closes the popover and
  // not the sheet.
  await expect.poll(() => popover()!.contains(document.activeElement)).toBe(true);
  await userEvent.keyboard('{Escape}');
  await expect.poll(popover).toBeNull();
  await expect.element(page.getByRole('dialog', { name: 'Surgery' })).toBeVisible();
  expect(document.activeElement).toBe(field().element());
});

test('in the journal the months with entries are marked', async () => {
  // One entry, on 3 February 2025. Months count from 1 here, but from 0 in the props and calls of
  // MonthJump.
  const entryCountsByDay = vi.fn(async () => [{ day: epochDayOfYmd(2025, 2, 3), count: 1 }]);
  const areas = { stats: { entryCountsByDay } };
  attachJournal({ areas, commands: {} } as unknown as JournalRegistry);
  journalIsOpen();
  const onPick = vi.fn();
  await render(MonthJump, { year: 2025, month: 0, onYear: () => {}, onPick });
  const february = page.getByRole('radio', { name: 'February, has entries' });
  await expect.element(february).toBeVisible();
  // One question for the whole year, with both ends included.
  expect(entryCountsByDay).toHaveBeenCalledWith(
    epochDayOfYmd(2025, 1, 1),
    epochDayOfYmd(2025, 12, 31),
  );
  await page.getByRole('radio', { name: 'January' }).click();
  await userEvent.keyboard('{ArrowRight}{Enter}');
  // Just two calls: the arrow moves to February without picking it, and Enter picks.
  expect(onPick.mock.calls).toEqual([
    [2025, 0],
    [2025, 1],
  ]);
  journalSessionEnded();
});
