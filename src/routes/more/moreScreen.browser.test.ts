/*
 * Renders the More screen over an opened journal and checks its rows as text. Each test opens the
 * journal before it renders; later writes go straight through `journal`, and polling waits until
 * they reach the page. One string per row holds its section, its state and its visible text, so a
 * single pattern can check all three.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { fillDay } from '../../../test/fillDay.ts';
import { openJournal } from '../../../test/openJournal.ts';
import { journal } from '#lib/data/journal.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { takeHandedOverSearchQuery } from '#lib/entry/search/searchState.ts';
import MoreScreen from './+page.svelte';

const today = todayEpochDay();
/**
 * Gives null when the area has no row, which is how the tests tell that it is not shown.
 */
const lineOf = (key: string) => {
  const row = document.querySelector<HTMLElement>(`[data-list-row="${key}"]`);
  return row && `${row.dataset.hubSection} ${row.dataset.hubLine}: ${row.innerText}`;
};

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'reduce';
});
afterEach(() => vi.restoreAllMocks());

test('each area tells how it stands, and follows what is written', async () => {
  await openJournal({ hold: (areas) => fillDay(areas, today) });
  await render(MoreScreen);
  // Polling waits for the first reading; the checks after it look at the same page without waiting
  // again.
  await expect.poll(() => lineOf('tryouts')).toMatch(/^transition running: .*\n.*Robin, day 1$/);
  expect(lineOf('surgery')).toMatch(/^health running: .*\n.*Day 0 post-op$/);
  expect(lineOf('appointments')).toMatch(/^health next: .*\nAppointment today$/);
  expect(lineOf('dilation')).toMatch(/^health last: .*\nLogged today$/);
  expect(lineOf('photos')).toMatch(/^media no-stream/);
  // This row stays away until the testosterone episode is written further down.
  expect(lineOf('cycle-events')).toBeNull();

  // A finished area leaves its own section for the one called 'finished', while a hidden area
  // loses its row.
  await journal.areaStates.setAreasFinished(['hairRemovalSessions'], today);
  await expect.poll(() => lineOf('hair-removal')).toMatch(/^finished finished/);
  await journal.areaStates.setAreasHidden(['milestones'], true);
  await expect.poll(() => lineOf('milestones')).toBeNull();
  await journal.regimen.upsertEpisode({
    drug: 'Testosterone',
    ester: null,
    dose: 50,
    doseUnit: 'mg',
    route: 'gel',
    interval: '1',
    startEpochDay: today,
    endEpochDay: null,
    endReason: null,
  });
  await expect.poll(() => lineOf('cycle-events')).toMatch(/^health last/);
});

test('the time that something is worn for runs on', async () => {
  await openJournal();
  const minute = 60_000;
  // Begun five minutes ago and without a duration, the session is still running and reads 0h 5m.
  const startTimestamp = Date.now() - 5 * minute;
  await journal.wearSessions.upsertSession({ kind: 'binder', startTimestamp, durationMs: null });
  await render(MoreScreen);
  await expect.poll(() => lineOf('wear')).toMatch(/^body running: .*\n.*0h 5m$/);

  // The real `now` is taken out before the spy replaces it, or the mock would call itself. Two
  // minutes more turn 5m into 7m without the test waiting that long.
  const { now } = Date;
  vi.spyOn(Date, 'now').mockImplementation(() => now() + 2 * minute);
  await expect.poll(() => lineOf('wear')).toMatch(/0h 7m$/);
});

test('a search finds areas at once, then records, and goes on among the entries', async () => {
  await openJournal({
    hold: ({ milestones }) =>
      milestones.upsertMilestone({ name: 'First tryout of my name', epochDay: today }),
  });
  await render(MoreScreen);
  const field = page.getByRole('searchbox');
  // Names the rows in page order, a found record by its search hit and other rows by their list
  // key.
  const keys = () =>
    [...document.querySelectorAll<HTMLElement>('[data-list-row]')].map(
      ({ dataset }) => dataset.searchHit ?? dataset.listRow,
    );
  const outcome = () => document.querySelector('[data-hub-count]')?.textContent.trim();

  await field.fill('  tryout');
  // Read without polling: areas match as soon as the text is typed, while records wait for the
  // typing pause, so there is no count yet.
  expect([keys(), outcome()]).toEqual([['tryouts'], '']);
  await expect.poll(outcome).toBe('2 results');
  // The 2 results are the area and the milestone; the row that leads on to the entries is not
  // counted.
  expect(keys()).toEqual(['tryouts', 'milestones', 'hub-search-handoff']);

  await field.fill('nowhere');
  await expect.poll(outcome).toBe('0 results');
  const goOn = page.getByRole('link', { name: 'Search your journal for “nowhere”' });
  // Stops the browser from following the link, so the test page stays while the query is still
  // handed over.
  goOn.element().addEventListener('click', (event) => event.preventDefault());
  await goOn.click();
  expect(takeHandedOverSearchQuery()).toBe('nowhere');

  await page.getByRole('button', { name: 'Clear the search' }).click();
  await expect.element(field).toHaveFocus();
  await expect.poll(() => keys().length).toBeGreaterThan(10);
});
