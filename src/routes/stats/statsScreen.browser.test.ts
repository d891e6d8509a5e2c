/*
 * Runs the whole statistics screen in a real browser against a journal that is opened anew for
 * each test. Tests write entries, render the screen, act on it through keys, clicks or made-up
 * pointer events, and read the result back from data attributes and links. Since reading and
 * drawing take time, most expectations are polled; a plain expect stands where an earlier poll has
 * already waited, or where something must hold at once. Days are counted back from today, so 29 to
 * 0 is the usual stretch of thirty days.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import {
  isoDateOfEpochDay,
  monthsBefore,
  timestampOfDayAndTime,
  todayEpochDay,
} from '#lib/data/rules/epochDay.ts';
import { page as route } from '#lib/kit/record/route.test.svelte.ts';
import { chromeState } from '#lib/shell/chromeState.svelte.ts';
import { pickLatestRecapPeriod } from '#lib/stats/recapPeriods.ts';
import { rememberSpan } from '#lib/stats/span/spans.ts';
import { railPositionOfDay } from '#lib/stats/span/timeRail.ts';
import { openJournal } from '../../../test/openJournal.ts';
import StatsScreen from './+page.svelte';

// Both modules are replaced by the same one, so the address set on `route` before each test is the
// one that the screen gets from `$app/state`.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

/**
 * Read once with the real clock. Tests that move the clock on still count from this day, which is
 * why later days come out negative.
 */
const today = todayEpochDay();
const find = <Found extends HTMLElement>(selector: string) =>
  document.querySelector<Found>(selector);
/**
 * Waits until the element exists and clicks it through the DOM, so it needn't be in view.
 */
const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  find(selector)!.click();
};
/**
 * Both ends as days before today. While the rail isn't drawn the values are NaN, which equals no
 * expected number, so a poll goes on waiting.
 */
const chosen = () =>
  ['start', 'end'].map(
    (edge) => today - Number(find<HTMLInputElement>(`[data-span-edge="${edge}"]`)?.value),
  );
/**
 * The text of the row ends in the count, hence patterns such as /5$/.
 */
const entries = () => find('[data-span-figures] [data-list-row="span-entries"]')?.innerText;
/**
 * The first day that a reading's link carries. Slots marked inert are passed over, so the answer
 * comes from readings that can be used.
 */
const linked = (reading: string) => {
  const href = find<HTMLAnchorElement>(
    `[data-readings-slot]:not([inert]) [data-reading="${reading}"]`,
  )?.href;
  return href && new URL(href).searchParams.get('from');
};
const daysAgo = (days: number) => isoDateOfEpochDay(today - days);

/**
 * One entry for each argument. A day that is repeated gets several entries, which is how tests
 * reach a count without more days.
 */
const write = async (...days: number[]) => {
  for (const ago of days) await journal.entries.upsertEntry({ epochDay: today - ago, mood: 4 });
};

// What outlives a single render is put back here: session state, the motion setting, the address
// and the remembered stretch. Day 0 lies before the start of every rail in these tests, so
// SpanChoice finds the remembered stretch outside it and takes the default.
beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  route.url = new URL('https://app.example/stats');
  // Remembered by an earlier test.
  rememberSpan({ start: 0, end: 0 });
  await openJournal();
});
// A faked Date or a replaced setPointerCapture would otherwise reach the next test.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('an empty journal offers to begin, and too few entries to go on', async () => {
  const { unmount } = await render(StatsScreen);
  await press('[data-notice="stats-empty"] button');
  expect(chromeState.chooserOpen).toBe(true);
  // This state is shared by the module and not by the render, so it has to be closed by hand.
  chromeState.chooserOpen = false;

  // Four entries are one short: the figures stay away and a new entry is offered. The fifth turns
  // both around.
  await write(3, 2, 1, 0);
  await expect.poll(() => find('[data-new-entry]')).not.toBeNull();
  expect(find('[data-span-figures]')).toBeNull();
  await write(0);
  await expect.poll(entries).toMatch(/5$/);
  await expect.poll(() => find('[data-new-entry]')).toBeNull();
  await unmount();
});

test('keys and taps on the rail change all that follows the span, which is kept', async () => {
  // The oldest entry, 400 days back, sets where the rail starts, and so where Home leads.
  await write(400, 100, 3, 2, 1, 0);
  await journal.eras.upsertEra({
    name: 'Out',
    startEpochDay: today - 150,
    endEpochDay: today - 90,
  });
  const { unmount } = await render(StatsScreen);
  await expect.poll(chosen).toEqual([29, 0]);
  await expect.poll(() => linked('day-by-day')).toBe(daysAgo(29));

  find('[data-span-edge="start"]')!.focus();
  await userEvent.keyboard('{Home}');
  await expect.poll(chosen).toEqual([400, 0]);
  await expect.poll(entries).toMatch(/6$/);
  await expect.poll(() => linked('day-by-day')).toBe(daysAgo(400));

  // As a phone's screen reader does.
  const start = find<HTMLInputElement>('[data-span-edge="start"]')!;
  // Setting the value from code fires no event, so the input event is sent separately, with no key
  // or pointer before it.
  start.value = String(today - 100);
  start.dispatchEvent(new Event('input', { bubbles: true }));
  await expect.poll(() => linked('day-by-day')).toBe(daysAgo(100));

  // Named already.
  await press('[data-rail-era]');
  // The stretch equals an era that exists, so there is nothing to offer a name for.
  await expect.poll(chosen).toEqual([150, 90]);
  await expect.poll(() => linked('day-by-day')).toBe(daysAgo(150));
  expect(find('[data-era-offer]')).toBeNull();
  await unmount();

  // A new render has only the remembered stretch to go by.
  await render(StatsScreen);
  await expect.poll(chosen).toEqual([150, 90]);
});

test('what is known already stands at once, without fading in', async () => {
  document.documentElement.dataset.a11yMotion = 'normal';
  await write(3, 2, 1, 0, 0);
  const { unmount } = await render(StatsScreen);
  // The first visit has to finish reading, or the second would have nothing known to show.
  await expect.poll(() => find('[data-read-group="shown"] [data-reading]')).not.toBeNull();
  await unmount();

  await render(StatsScreen);
  // Looked up without a poll on purpose: waiting would let a fade run out unseen.
  const part = find('[data-readings-slots]')!;
  expect(part.getAnimations()).toEqual([]);
  expect(getComputedStyle(part).opacity).toBe('1');
});

// Only Date is faked, so polls and frames keep running on real timers. The visibilitychange event
// stands for the return to the app, and the largest value of the end handle shows that the new day
// has arrived.
test('the latest days move on while the app stays open, a chosen stretch stays', async () => {
  const comeBackAfter = async (days: number) => {
    const now = timestampOfDayAndTime(today + days, '12:00');
    vi.useFakeTimers({ toFake: ['Date'], now });
    document.dispatchEvent(new Event('visibilitychange'));
    const end = () => Number(find<HTMLInputElement>('[data-span-edge="end"]')?.max);
    await expect.poll(end).toBe(today + days);
  };
  await write(60, 0);
  await render(StatsScreen);
  await expect.poll(chosen).toEqual([29, 0]);
  await comeBackAfter(7);
  // Seven days on, the default thirty days run from 22 days before the first today to 7 days after
  // it.
  await expect.poll(chosen).toEqual([22, -7]);
  find('[data-span-edge="start"]')!.focus();
  await userEvent.keyboard('{Home}');
  await expect.poll(() => linked('day-by-day')).toBe(daysAgo(60));
  // Home made the stretch a chosen one. It still lies within the rail, so its end stays at day 7
  // while today moves on to day 14.
  await comeBackAfter(14);
  expect(chosen()).toEqual([60, -7]);
});

test('a key counts also when the rail changes its width before the span is told', async () => {
  await write(60, 3, 2, 1, 0);
  await render(StatsScreen);
  await expect.poll(() => find('[data-span-window]')).not.toBeNull();
  find('[data-span-edge="start"]')!.focus();
  await userEvent.keyboard('{Home}');
  // The width changes before anything has waited for the readings to follow the key, and the key
  // must still count.
  find('[data-span-rail]')!.style.width = '200px';
  await expect.poll(() => linked('day-by-day')).toBe(daysAgo(60));
});

test('what the app brings back by itself is there again on the next visit', async () => {
  const { start } = pickLatestRecapPeriod(today);
  // Five entries on the first day of the latest recap period; `write` wants days ago, hence the
  // subtraction.
  await write(...[0, 0, 0, 0, 0].map(() => today - start));
  // Later visits meet whatever the earlier ones left behind, and the message tells which of them
  // failed.
  for (const visit of ['first', 'second', 'third']) {
    const { unmount } = await render(StatsScreen);
    await expect.poll(() => find('[data-tile="wrapped"]'), { message: visit }).not.toBeNull();
    await unmount();
  }
});

test('no hidden part of the body is named, and a day that a letter brings back isn’t called good', async () => {
  // The same day a year ago gets a high mood, a low one and a letter that unlocks on it. The tile
  // has to speak of the letter.
  const yearAgo = monthsBefore(today, 12);
  await openJournal({
    async hold({ entries, letters, bodyRegions }) {
      const feel = (felt: Record<string, number>) =>
        entries.upsertEntry({ epochDay: today, mood: 4, bodyRegions: felt });
      await feel({ genitals: 10 });
      await feel({ genitals: 20, chest: 90 });
      await bodyRegions.setRegionHidden('genitals', true);
      await entries.upsertEntry({ epochDay: yearAgo, mood: 5 });
      await entries.upsertEntry({ epochDay: yearAgo, mood: 1 });
      await letters.addLetter({ epochDay: yearAgo - 9, unlockEpochDay: yearAgo, text: 'Dear me' });
    },
  });
  await render(StatsScreen);
  // Only white space may stand between the heading and the chest, so another region named first
  // would fail the match.
  await expect.poll(() => document.body.innerText).toMatch(/Body map\s+chest\s+euphoria 80/);
  await expect
    .poll(() => find('[data-tile="on-this-day"]')?.innerText)
    .toMatch(/A letter from your past/);
});

test('what lies below the readings stays where it is scrolled to while something opens', async () => {
  document.documentElement.dataset.a11yMotion = 'normal';
  await write(365, 2, 1, 0);
  const { container } = await render(StatsScreen);
  // Makes the container the scrolling box, low enough that there is something to scroll.
  container.style.cssText = 'height: 300px; overflow: auto';
  await expect.poll(() => find('[data-tile="on-this-day"]')?.checkVisibility()).toBe(true);
  // An animation still running from the first render would move the tiles and spoil the starting
  // measure.
  await expect.poll(() => document.getAnimations().length).toBe(0);
  const tiles = find('[data-look-back-tiles]')!;
  for (const scrolled of [150, 250]) {
    container.scrollTop = scrolled;
    const { top } = tiles.getBoundingClientRect();
    await press('[data-tile="on-this-day"]');
    for (let frame = 0; frame < 8; frame += 1) {
      // The timeout runs after the frame's own callbacks, so the position is taken once that
      // frame's resize handling has had its turn. One jump that lasts a single frame is enough to
      // fail.
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      expect(Math.abs(tiles.getBoundingClientRect().top - top)).toBeLessThan(1);
    }
    await expect.poll(() => document.getAnimations().length).toBe(0);
  }
});

test('what cannot be read is not called empty, and can be tried again', async () => {
  // The names of the reads that fail. The wrappers look here on each call, so deleting a name
  // mends that read for the next attempt.
  const busy = new Set(['bounds', 'recap']);
  await openJournal({
    hold: ({ entries }) => entries.upsertEntry({ epochDay: today, mood: 4 }),
    watch: ({ eras, stats }) => {
      // The real methods are kept before they are replaced, or the wrappers would call themselves.
      const { getJournalBounds } = eras;
      const { recap } = stats;
      const failing = (name: string) => busy.has(name) && Promise.reject(new Error('busy'));
      eras.getJournalBounds = () => failing('bounds') || getJournalBounds();
      stats.recap = (...span) => failing('recap') || recap(...span);
    },
  });
  await render(StatsScreen);
  const failure = page.getByText("Couldn't read your journal");
  await expect.element(failure).toBeVisible();
  expect(find('[data-notice="stats-empty"]')).toBeNull();

  busy.delete('bounds');
  await press('[role="status"] button');
  // With the bounds read, a journal of one day gives a rail of one day. The recap still fails, so
  // the message has to stay until the second retry.
  await expect.poll(chosen).toEqual([0, 0]);
  await expect.element(failure).toBeVisible();
  busy.delete('recap');
  await press('[role="status"] button');
  await expect.poll(() => linked('day-by-day')).toBe(daysAgo(0));
  await expect.element(failure).not.toBeInTheDocument();
});

test('a tap on an end moves nothing, nor does a drag that something else breaks off', async () => {
  await write(400, 0);
  await render(StatsScreen);
  await expect.poll(chosen).toEqual([29, 0]);
  await expect.poll(() => find('[data-span-window]')).not.toBeNull();
  // A browser throws when asked to capture a pointer that isn't really down, and these events are
  // made by script.
  vi.spyOn(Element.prototype, 'setPointerCapture').mockReturnValue();
  const start = find('[data-span-edge="start"]')!;
  const { left } = find('[data-rail-area]')!.getBoundingClientRect();
  const point = (type: string) =>
    start.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX: left, pointerId: 1 }));
  // The tap lands at the far left of the rail, away from the handle's day, and still moves
  // nothing, as no move comes between down and up.
  point('pointerdown');
  point('pointerup');
  expect(chosen()).toEqual([29, 0]);
  point('pointerdown');
  point('pointermove');
  await expect.poll(chosen).toEqual([400, 0]);
  // The drag had already shown 400 days; breaking it off brings back the stretch from before it.
  point('pointercancel');
  await expect.poll(chosen).toEqual([29, 0]);
});

test('the last week can be chosen, though on a rail of years it is narrow', async () => {
  await write(3000, 3, 2, 1, 0);
  await render(StatsScreen);
  await expect.poll(chosen).toEqual([29, 0]);
  await expect.poll(() => find('[data-span-window]')).not.toBeNull();
  vi.spyOn(Element.prototype, 'setPointerCapture').mockReturnValue();
  const start = find('[data-span-edge="start"]')!;
  const { left, width } = find('[data-rail-area]')!.getBoundingClientRect();
  // The place of the day six days ago as a share of the width. On a rail of 3000 days a week is
  // about a five-hundredth of it, so a small error would land on another day.
  const clientX = left + width * railPositionOfDay(today - 6, today - 3000, today);
  for (const type of ['pointerdown', 'pointermove', 'pointerup']) {
    start.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX, pointerId: 1 }));
  }
  await expect.poll(chosen).toEqual([6, 0]);
});

test('a dragged end stops at the other one, and the stretch can be named once', async () => {
  await write(60, 3, 2, 1, 0);
  await render(StatsScreen);
  await expect.poll(chosen).toEqual([29, 0]);
  await expect.poll(() => find('[data-span-window]')).not.toBeNull();
  const end = find('[data-span-edge="end"]')!;
  const { left } = find('[data-rail-area]')!.getBoundingClientRect();
  vi.spyOn(Element.prototype, 'setPointerCapture').mockReturnValue();
  const point = (type: string, clientX: number) =>
    end.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX, pointerId: 1 }));
  // The far left is day 60, beyond the start at 29, so the end stops there and leaves a stretch of
  // one day.
  point('pointerdown', left);
  point('pointermove', left);
  await expect.poll(chosen).toEqual([29, 29]);
  point('pointerup', left);

  await expect.poll(() => find<HTMLAnchorElement>('[data-name-era]')?.search).toBeTruthy();
  const query = find<HTMLAnchorElement>('[data-name-era]')!.search;
  expect(query).toBe(`?start=${today - 29}&end=${today - 29}`);
  // Declining counts as an answer. The longer stretch that End makes next contains the declined
  // day, so SpanChoice offers no name for it.
  await press('[data-decline-era]');
  await expect.poll(() => find('[data-era-offer]')).toBeNull();
  end.focus();
  await userEvent.keyboard('{End}');
  await expect.poll(() => linked('day-by-day')).toBe(daysAgo(29));
  expect(find('[data-era-offer]')).toBeNull();
});
