/*
 * Mounts AreaFinish in a real browser over a newly opened journal and judges each press by the
 * area states stored afterwards, not by the screen alone. Records go in through `hold` while the
 * journal opens, so the component finds them when it renders. How far a record's day lies from
 * today, measured against QUIET_AREA_DAYS, decides whether the section is offered for closing.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { QUIET_AREA_DAYS, type FinishableArea } from '#lib/data/rules/finishableAreas.ts';
import { openJournal } from '../../../test/openJournal.ts';
import AreaFinish from './AreaFinish.svelte';
import type { JournalAreas } from '#lib/data/journal/journalRegistry.ts';

const row = (name: string) => page.getByRole('button', { name });
const press = (name: string) => row(name).click();
/**
 * One attribute serves both pausing and closing. The query runs once, at the call, so the control
 * has to be in the document by then.
 */
const endIt = () => page.elementLocator(document.querySelector('[data-area-end]')!).click();

const effectOn = (epochDay: number) => (areas: JournalAreas) =>
  areas.sideEffects.upsertSideEffect({
    name: 'Tired',
    severity: 1,
    epochDay,
    resolvedEpochDay: null,
  });

const show = async (group: FinishableArea, hold?: (areas: JournalAreas) => Promise<unknown>) => {
  await openJournal({ hold });
  return render(AreaFinish, { group });
};

// `prefs` outlives a single test: a refusal stored by one would keep the offer from showing in the
// next.
beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  prefs.areaFinishOfferDeclined = [];
});

test('a section is paused, resumed and closed with all that belongs to it', async () => {
  await show('voice');
  await press('Pause this for now');
  await endIt();
  await expect.element(row('Resume')).toHaveFocus();
  // The group spans two data areas, so one press has to write the same day to both, and a pause
  // must not count as finished.
  const paused = { suspendedEpochDay: todayEpochDay(), finishedEpochDay: null };
  expect(await journal.areaStates.getAreaStates()).toMatchObject({
    voiceBenchmarks: paused,
    voicePracticeTakes: paused,
  });

  await press('Resume');
  await expect.element(row('Close this section')).toHaveFocus();
  await press('Close this section');
  await endIt();
  await press('Reopen');
  await expect.element(row('Pause this for now')).toBeVisible();
  // Reopening leaves no entry at all, rather than entries whose days are null.
  expect(await journal.areaStates.getAreaStates()).toEqual({});
});

test('a quiet section is offered for closing on the day of its last record', async () => {
  // The limit is inclusive: a record exactly QUIET_AREA_DAYS old already makes the section quiet.
  // The expected finish is that record's day, not today.
  const lastDay = todayEpochDay() - QUIET_AREA_DAYS;
  await show('effects', effectOn(lastDay));
  await press('Close it');
  await endIt();
  await expect.element(row('Reopen')).toHaveFocus();
  expect(await journal.areaStates.getAreaStates()).toMatchObject({
    personalEffects: { finishedEpochDay: lastDay },
    sideEffects: { finishedEpochDay: lastDay },
  });
});

test('whoever goes on with a quiet section isn’t asked again, and can still close it', async () => {
  await show('effects', effectOn(todayEpochDay() - QUIET_AREA_DAYS));
  await page.getByText("No, I'm still tracking this").click();
  await expect.element(row('Close this section')).toBeVisible();
  // `querySelector` doesn't wait, so this absence means something only after the button above has
  // been seen.
  expect(document.querySelector('[data-notice]')).toBeNull();
  expect(prefs.areaFinishOfferDeclined).toEqual(['personalEffects', 'sideEffects']);
});

test('a section with a younger record isn’t asked about, nor can each be paused', async () => {
  // One day short of the limit, the counterpart of the inclusive case above.
  await show('effects', effectOn(todayEpochDay() - QUIET_AREA_DAYS + 1));
  await expect.element(row('Close this section')).toBeVisible();
  expect(row('Pause this for now').query()).toBeNull();
  expect(document.querySelector('[data-notice]')).toBeNull();
});

test('a section that could not be closed stays open, with its day', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Only the first call is rejected; the spy then falls through to the real method, so a second
  // press can succeed.
  await openJournal({
    watch: ({ areaStates }) =>
      vi.spyOn(areaStates, 'setAreasFinished').mockRejectedValueOnce(new Error('no')),
  });
  await render(AreaFinish, { group: 'wear' });
  await press('Close this section');
  await endIt();
  // Waits for the failure to be logged, so that the next press is a retry and not a double click.
  await expect.poll(() => error.mock.calls.length).toBe(1);
  await endIt();
  await expect.element(row('Reopen')).toBeVisible();
  error.mockRestore();
});
