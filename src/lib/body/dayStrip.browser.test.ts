/*
 * Renders the day strip in a browser and checks paging, picking and how days look and are read
 * aloud. Days are compared as offsets from a fixed today, so 0 is today and -6 the first day of
 * the week shown, which ends with today rather than on a set weekday.
 */
import axe from 'axe-core';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { epochDayFromIsoDate, type EpochDay } from '#lib/data/rules/epochDay.ts';
import { formatDayShort } from '#lib/kit/format/days.ts';
import DayStrip, { type DayMark } from './DayStrip.svelte';
import { dayStripMessages } from './dayStripTexts.ts';

const TODAY = epochDayFromIsoDate('2026-01-04')!;
/**
 * Days without an entry fall back to `off` in `markOf`, so just today and yesterday stand out.
 */
const marks: Readonly<Record<EpochDay, DayMark>> = { [TODAY]: 'logged', [TODAY - 1]: 'expected' };
const strip = {
  today: TODAY,
  markOf: (day: EpochDay) => marks[day] ?? 'off',
  labelOf: (day: EpochDay, mark: DayMark) => dayStripMessages.dayState(formatDayShort(day), mark),
  earliest: null,
};

const earlier = page.getByRole('button', { name: 'The week before' });
const later = page.getByRole('button', { name: 'The week after' });
const cells = () => [...document.querySelectorAll<HTMLElement>('[data-week-cell]')];
const shownDays = () => cells().map(({ dataset }) => Number(dataset.weekCell) - TODAY);
const week = () => document.querySelector('[data-strip-week]')?.textContent.trim();

beforeEach(() => {
  Object.assign(document.documentElement.dataset, { theme: 'light', a11yMotion: 'reduce' });
});

// With the first record seven days back, there is exactly one earlier week to page to.
test('the keyboard pages to the first record and back, and picks a day', async () => {
  const onPick = vi.fn();
  await render(DayStrip, { ...strip, earliest: TODAY - 7, onPick });
  expect(week()).toBe('29 Dec to 4 Jan');
  await expect.element(later).toBeDisabled();

  // The later button is disabled, so the first Tab lands on the earlier one.
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  await expect.poll(week).toBe('22 Dec to 28 Dec');
  expect(shownDays()).toEqual([-13, -12, -11, -10, -9, -8, -7]);
  await expect.element(earlier).toBeDisabled();
  // Paging has just disabled the button that was pressed. Focus must move to the other one, or the
  // keyboard user would lose their place.
  await expect.element(later).toHaveFocus();

  await userEvent.keyboard('{Enter}');
  await expect.element(earlier).toHaveFocus();
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  // Back in the current week, Tab goes from the earlier button to the first day, six days before
  // today.
  expect(onPick).toHaveBeenLastCalledWith(TODAY - 6);
  await page.getByRole('button', { name: 'Today, 4 Jan 2026: logged' }).click();
  expect(onPick).toHaveBeenLastCalledWith(TODAY);
});

// The shown week reaches back to `TODAY - 6`, so a first record on that day leaves nothing to page
// to, while one a day older does. Null stands for no record at all.
test.each([
  { earliest: null, canPage: false },
  { earliest: TODAY - 6, canPage: false },
  { earliest: TODAY - 7, canPage: true },
])('there is a week before this one: $canPage', async ({ earliest, canPage }) => {
  await render(DayStrip, { ...strip, earliest });
  expect(earlier.element().hasAttribute('disabled')).toBe(!canPage);
});

test('days are told apart without being buttons, and move on at midnight', async () => {
  const { container, rerender } = await render(DayStrip, strip);
  const looks = () =>
    cells().map((cell) => {
      const { borderColor, backgroundColor } = getComputedStyle(cell);
      return `${borderColor} ${backgroundColor}`;
    });
  // The last three cells are off, expected and logged, one of each, so three distinct looks prove
  // that the marks differ.
  expect(new Set(looks().slice(-3)).size).toBe(3);
  // Seven days less the logged and the expected one.
  expect(document.querySelectorAll('[data-blank]')).toHaveLength(5);
  // Without `onPick` a day is exposed as an image with a label, not as a button.
  await expect.element(page.getByRole('img', { name: '3 Jan 2026: expected' })).toBeVisible();
  const { violations } = await axe.run(container);
  expect(violations.map(({ id }) => id)).toEqual([]);

  await rerender({ today: TODAY + 1 });
  // The window moves by one day, and yesterday's offsets stay relative to the old `TODAY`, hence
  // the 1.
  expect(shownDays()).toEqual([-5, -4, -3, -2, -1, 0, 1]);
  await expect.element(page.getByRole('img', { name: 'Today, 5 Jan 2026: off' })).toBeVisible();
});
