/*
 * Drives the add button and its fan through real pointer, mouse and keyboard events in a browser,
 * then checks what is offered, where it leads and what the journal holds afterwards. Each test
 * opens a journal, with records of its own where it needs them, and renders the stage over it.
 * Navigation is stubbed, so the paths taken collect in `visited`. Most expectations poll, because
 * the fan, its late items and the writes arrive asynchronously.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browserPage, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { isoDateOfEpochDay, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { visited } from '#lib/kit/record/route.test.svelte.ts';
import { chromeState } from '#lib/shell/chromeState.svelte.ts';
import { refuseSecondTaps } from '#lib/shell/secondTap.ts';
import { openJournal } from '../../../../test/openJournal.ts';
import QuickAddStage from './QuickAddStage.test.svelte';
import type { WearSessionUpsert } from '#lib/data/body/wearSessions.ts';

// Both SvelteKit modules resolve to the module that exports `visited`, so the component and the
// tests share one record of navigation.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const HOUR = 3_600_000;
/**
 * Began 30 hours ago and lasted one, so it has ended: it supplies a kind worn last, which the wear
 * item needs, without a running session.
 */
const HELD: WearSessionUpsert = {
  kind: 'tucking',
  startTimestamp: Date.now() - 30 * HOUR,
  durationMs: HOUR,
};

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Looked up anew on each call, since items come and go with the fan and a kept element could be a
 * detached one.
 */
const item = (target: string) => find(`[data-fan-target="${target}"]`);
const fan = () => find('[data-fan]');
const add = () => find('[data-nav-fab]')!;

/**
 * Resolves once focus lies inside the fan, so a following Escape or click meets an open one.
 */
const openFan = async () => {
  add().focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => fan()?.contains(document.activeElement)).toBe(true);
};
const closeFan = async () => {
  await userEvent.keyboard('{Escape}');
  await expect.poll(fan).toBeNull();
};

beforeEach(async () => {
  await browserPage.viewport(390, 844);
  // Keeps movement out of the way; the test about late items sets it back to normal for itself.
  document.documentElement.dataset.a11yMotion = 'reduce';
  chromeState.chooserOpen = false;
  // Emptied in place: the stub holds this same array.
  visited.length = 0;
});

test('letting go between two items takes the last one, and beside the fan none', async () => {
  await openJournal();
  await render(QuickAddStage);
  // Synthetic events give exact coordinates, which the gaps between items call for.
  const send = (type: string, x: number, y: number) => {
    const event = { clientX: x, clientY: y, isPrimary: true, bubbles: true };
    add().dispatchEvent(new PointerEvent(type, event));
  };
  const press = async () => {
    send('pointerdown', 195, 800);
    // Without a fan this yields undefined, not 0, so it waits both for the fan to exist and for
    // its movement to end. Positions measured earlier would be off.
    await expect.poll(() => fan()?.getAnimations({ subtree: true }).length).toBe(0);
    const { left, right, top } = item('yesterday')!.getBoundingClientRect();
    send('pointermove', (left + right) / 2, top + 10);
    // The release below counts on an item that is already armed.
    await expect.poll(() => item('yesterday')!.matches('.is-armed')).toBe(true);
    return { left, top };
  };

  const edge = await press();
  // Four pixels left of the item's box, so no longer on it, yet the armed item is taken.
  send('pointerup', edge.left - 4, edge.top + 10);
  await expect.poll(() => visited).toEqual([`/entry/new/${todayEpochDay() - 1}`]);

  await press();
  // Far above the fan, which stands near y = 800. The fixed wait gives a wrong navigation time to
  // show up; there is nothing to poll for when nothing should happen.
  send('pointerup', 195, 100);
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(fan()).toBeTruthy();
  // Still the one visit from the first press.
  expect(visited).toHaveLength(1);
});

test('who clicks twice sees the fan stay; a later click closes it', async () => {
  const stop = refuseSecondTaps();
  await openJournal();
  await render(QuickAddStage);
  await userEvent.dblClick(add());
  // Long enough for a close caused by the second click to show.
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(fan()).toBeTruthy();
  await userEvent.click(add());
  await expect.poll(fan).toBeNull();
  expect(document.activeElement).toBe(add());
  stop();
});

test('the wear timer goes on and off without leaving the screen', async () => {
  await openJournal({ hold: ({ wearSessions }) => wearSessions.upsertSession(HELD) });
  await render(QuickAddStage);
  const status = () => find('[data-quick-add-status]')!.textContent;
  // The item can be pressed only once it is enabled, hence the wait between opening and clicking.
  const choose = async () => {
    await openFan();
    await expect.poll(() => item('wear')?.matches(':enabled')).toBe(true);
    await userEvent.click(item('wear')!);
    await expect.poll(fan).toBeNull();
  };

  await choose();
  await expect.poll(status).toBe('Saved.');
  const running = (await journal.wearSessions.getRunningSession())!;
  expect(running.kind).toBe('tucking');
  // Changes the stored session behind the screen's back: an hour earlier, and with a note.
  // Stopping must end this row and keep its note, not write back what the screen knew when it
  // began.
  await journal.wearSessions.upsertSession({
    ...running,
    startTimestamp: running.startTimestamp - HOUR,
    note: 'the loose one',
  });

  await openFan();
  // Opening again has to show the running state before anything is chosen; closing leaves it
  // untouched.
  await expect.poll(() => item('wear')?.textContent).toContain('Stop wear timer');
  await closeFan();
  await choose();
  await expect.poll(() => journal.wearSessions.getRunningSession()).toBeNull();
  const today = todayEpochDay();
  // Three days back covers a start that falls before midnight. The last in the list is taken as
  // the latest.
  const ended = (await journal.wearSessions.getSessions(today - 3, today)).at(-1)!;
  expect(ended).toMatchObject({ id: running.id, note: 'the loose one' });
  // One hour plus the seconds the test took, rounded down to 1.
  expect(Math.floor(ended.durationMs! / HOUR)).toBe(1);
});

test('a wear timer that could not be written says so at the add button', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  await openJournal({
    hold: ({ wearSessions }) => wearSessions.upsertSession(HELD),
    // Only writes after the held session fail: without that session there would be no wear item to
    // press.
    watch: ({ wearSessions }) =>
      vi.spyOn(wearSessions, 'upsertSession').mockRejectedValue(new Error('disk full')),
  });
  await render(QuickAddStage);
  await openFan();
  await expect.poll(() => item('wear')?.matches(':enabled')).toBe(true);
  await userEvent.click(item('wear')!);
  await expect.poll(() => add().matches('.is-refusing')).toBe(true);
  expect(find('[data-quick-add-status]')!.textContent).toBe("Couldn't save that.");
  // The refusal mark on the button is brief and goes by itself.
  await expect.poll(() => add().matches('.is-refusing')).toBe(false);
  log.mockRestore();
});

test('a dose and the wear timer are offered only to those who use them', async () => {
  const today = todayEpochDay();
  await openJournal({
    hold: async ({ regimen, wearSessions, areaStates }) => {
      await wearSessions.upsertSession(HELD);
      // Hides the area although a session exists, so use alone must not bring the timer back.
      await areaStates.setAreasHidden(['wearSessions'], true);
      // Ended yesterday, so it offers no dose today even though its area is not hidden.
      await regimen.upsertEpisode({
        drug: 'Estradiol',
        ester: null,
        dose: 2,
        doseUnit: 'mg',
        route: 'oral',
        interval: 'daily',
        startEpochDay: today - 9,
        endEpochDay: today - 1,
        endReason: null,
      });
    },
  });
  await render(QuickAddStage);
  const offered = () => [...document.querySelectorAll('.fan-card')].length;
  await openFan();
  // Gives the reads time to add cards that should not be there before they are counted.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(offered()).toBe(1);
  await closeFan();

  await journal.areaStates.setAreasHidden(['wearSessions'], false);
  await openFan();
  await expect.poll(() => item('wear')).toBeTruthy();
  expect(item('dose')).toBeNull();
});

test('what is read late appears in its place, where somebody may be about to press', async () => {
  // With reduced motion a sliding item might go unnoticed.
  document.documentElement.dataset.a11yMotion = 'normal';
  await openJournal({
    hold: ({ wearSessions }) => wearSessions.upsertSession(HELD),
    watch: ({ wearSessions }) => {
      // Bound before the spy replaces the method; calling it by name inside the mock would call
      // the mock again.
      const read = wearSessions.latestKind.bind(wearSessions);
      vi.spyOn(wearSessions, 'latestKind').mockImplementation(async () => {
        await new Promise((resolve) => setTimeout(resolve, 500));
        return read();
      });
    },
  });
  await render(QuickAddStage);
  chromeState.chooserOpen = true;
  await expect.poll(() => item('wear')).toBeTruthy();
  const place = () => item('wear')!.getBoundingClientRect().top;
  const first = place();
  await new Promise((resolve) => setTimeout(resolve, 400));
  // The top edge is the same 400 ms after the item appeared, so it didn't slide under a finger.
  expect(place()).toBe(first);
});

test('another day begins with yesterday', async () => {
  await openJournal();
  await render(QuickAddStage);
  const yesterday = todayEpochDay() - 1;
  const field = () => find('#backdate');
  await openFan();
  await userEvent.click(item('another-day')!);
  // The field starts at yesterday, and confirming it unchanged leads to that day's entry.
  await expect.poll(() => field()?.dataset.dateValue).toBe(isoDateOfEpochDay(yesterday));
  await userEvent.click(find('[data-choose="date"]')!);
  await expect.poll(() => visited).toEqual([`/entry/new/${yesterday}`]);
  await expect.poll(field).toBeNull();
});
