import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { areaVisibilityKeys, getAreaEntry } from '#lib/areas/areaCatalogue.ts';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { emptyAcknowledgements } from '#lib/data/prefs/acknowledgements.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { timestampOfDayAndTime, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { startupCrashState } from '#lib/shell/crash/startupCrash.svelte.ts';
import { takeStepBack } from '#lib/shell/navigation/stepBack.ts';
import { liveRegions } from '#lib/shell/toasts/announcer.svelte.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../test/openJournal.ts';
import TodayScreen from '../+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();
const DAY_MS = 24 * 3_600_000;

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  find(selector)!.click();
};
const listOf = (attribute: string) =>
  [...document.querySelectorAll(`[${attribute}]:not([inert] *)`)].map((element) =>
    element.getAttribute(attribute),
  );
const textOf = (selector: string) => find(selector)?.innerText.replace(/\s+/g, ' ');

const prescribe = async (drug: string, everyNDays: number, startEpochDay: number) => {
  const episodeId = await journal.regimen.upsertEpisode({
    drug,
    ester: null,
    dose: 4,
    doseUnit: 'mg',
    route: 'IM',
    interval: 'weekly',
    startEpochDay,
    endEpochDay: null,
    endReason: null,
  });
  await journal.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays },
    dosesPerDay: 1,
    doseAmounts: null,
    autoLogFromEpochDay: null,
  });
};

beforeEach(async () => {
  runSessionResetHooks();
  localStorage.clear();
  document.documentElement.dataset.a11yMotion = 'reduce';
  Object.assign(prefs, {
    pinnedRows: null,
    surfaceOverrides: {},
    acknowledgements: emptyAcknowledgements,
    lastBackupAt: null,
    backupNoticeDismissed: false,
    safeSpaceNudgeDismissedEntryId: null,
  });
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a due dose, something worn and a letter that opens today each show, and act', async () => {
  let stopFails = false;
  vi.spyOn(console, 'error').mockReturnValue();
  await openJournal({
    watch: ({ wearSessions }) => {
      const { upsertSession } = wearSessions;
      wearSessions.upsertSession = async (session) => {
        if (stopFails) throw new Error('not written');
        return upsertSession(session);
      };
    },
  });
  await prescribe('Estradiol', 7, today - 14);
  await journal.wearSessions.upsertSession({
    kind: 'binder',
    startTimestamp: Date.now() - 60_000,
    durationMs: null,
  });
  // Whoever has closed the section still wears it.
  await journal.areaStates.setAreasFinished(['wearSessions'], today);
  const text = 'Dear me';
  await journal.letters.addLetter({ epochDay: today - 9, text, unlockEpochDay: today });
  await render(TodayScreen);

  await expect
    .poll(() => listOf('data-live-tile'))
    .toEqual(['wear-timer', 'dose-panel', 'ready-letter']);
  expect(textOf('[data-dose-panel-tile]')).toContain('A dose today · 4 mg · Intramuscular');
  expect(find('[data-dose-add]')!.getAttribute('href')).toMatch(/add=1&episode=/);
  // The agenda leaves the dose to the panel.
  expect(listOf('data-agenda-item')).toEqual(['letterUnlock']);

  stopFails = true;
  await press('[data-wear-stop]');
  await expect.poll(() => toasts().map(({ kind }) => kind)).toEqual(['failed']);
  expect(find('[data-wear-running-tile]')).not.toBeNull();
  stopFails = false;
  await press('[data-wear-stop]');
  await expect.poll(() => find('[data-wear-running-tile]')).toBeNull();
  expect(await journal.wearSessions.getRunningSession()).toBeNull();
  await expect.poll(() => liveRegions.polite).toBe('Saved.');

  // The device has slept, and the screen's clock with it.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + DAY_MS / 12);
  await press('[data-letter-dismiss]');
  await press('[data-snooze-sheet="ready-letter"] [data-snooze]');
  await expect.poll(() => find('[data-letter-tile]')).toBeNull();

  prefs.acknowledgements = emptyAcknowledgements;
  await press('[data-letter-dismiss]');
  await press('[data-snooze-sheet="ready-letter"] [data-dont-show]');
  await expect.poll(() => toasts().at(-1)?.message).toContain('Arrange Today');
});

test('where Today stays open, an evening’s dose is told as logged until four', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: timestampOfDayAndTime(today, '00:30') });
  await openJournal();
  await prescribe('Estradiol', 1, today - 1);
  const timestamp = timestampOfDayAndTime(today - 1, '23:40');
  const dose = { route: 'im', dose: 4, doseUnit: 'mg', drug: 'Estradiol' };
  await journal.doses.upsertDose({ ...dose, timestamp });
  await render(TodayScreen);
  await expect.poll(() => textOf('[data-dose-panel-tile]')).toContain('Logged at 23:40');
  vi.setSystemTime(timestampOfDayAndTime(today, '04:00'));
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(() => textOf('[data-dose-panel-tile]')).toContain('A dose today');
});

test('what can’t be read takes nothing else with it, and no dose is told by halves', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  prefs.lastBackupAt = Date.now() - 31 * DAY_MS;
  await openJournal({
    watch: (areas) => {
      areas.doses.getPauses = () => Promise.reject(new Error('no pauses'));
    },
  });
  await prescribe('Estradiol', 7, today - 14);
  await render(TodayScreen);
  await expect
    .poll(() => textOf('[data-backup-notice]'))
    .toContain('Your last backup was 31 days ago');
  expect(find('[data-dose-panel-tile]')).toBeNull();

  await press('[data-backup-notice] [data-notice-dismiss]');
  await expect.poll(() => find('[data-backup-notice]')).toBeNull();
});

test('a warning that was dismissed comes back after a month, also where it was for good', async () => {
  const now = Date.now();
  const clock = vi.spyOn(Date, 'now').mockReturnValue(now);
  const snoozes = () => prefs.acknowledgements.snoozes;
  await openJournal();
  Object.assign(prefs, { lastBackupAt: now - 31 * DAY_MS, backupNoticeDismissed: true });
  const { unmount } = await render(TodayScreen);
  await expect.poll(snoozes).toEqual({ backup: now + 30 * DAY_MS });
  expect(find('[data-backup-notice]')).toBeNull();
  await unmount();

  clock.mockReturnValue(now + 30 * DAY_MS);
  await render(TodayScreen);
  await press('[data-backup-notice] [data-notice-dismiss]');
  await expect.poll(() => find('[data-backup-notice]')).toBeNull();
  expect(snoozes()).toEqual({ backup: now + 60 * DAY_MS });
});

test('what was shown last time keeps its place while it is read again', async () => {
  const logTop = () => Math.round(find('[data-home-log]')!.getBoundingClientRect().top);
  await openJournal();
  await prescribe('Estradiol', 7, today - 14);
  const screen = await render(TodayScreen);
  await expect.poll(() => find('[data-dose-panel-tile]')).not.toBeNull();
  await expect.poll(() => localStorage.getItem('tavelind-home-reserve-above')).not.toBeNull();
  const top = logTop();
  await screen.unmount();

  await openJournal({
    watch: (areas) => {
      areas.doses.getPauses = () => new Promise(() => {});
    },
  });
  await render(TodayScreen);
  expect([logTop(), find('[data-dose-panel-tile]')]).toEqual([top, null]);
});

test('rows are unpinned, pinned, and moved by keyboard; hidden ones keep their place', async () => {
  await openJournal();
  prefs.pinnedRows = ['care', 'dilation', 'letters', 'of-a-later-version', 'wear'];
  const screen = await render(TodayScreen);
  const rows = () => listOf('data-edit-pinned-row');
  await expect.poll(() => listOf('data-pinned-row')).toEqual(['care', 'letters', 'wear']);
  await press('[data-edit-today]');
  await expect.poll(rows).toEqual(['care', 'letters', 'wear']);
  expect(document.activeElement?.textContent).toBe('Arrange Today');

  find('[data-edit-grip="care"]')!.focus();
  await userEvent.keyboard('{ArrowUp}{ArrowDown}');
  await expect.poll(rows).toEqual(['letters', 'care', 'wear']);
  expect(prefs.pinnedRows).toEqual(['dilation', 'letters', 'care', 'wear']);
  expect(document.activeElement).toBe(find('[data-edit-grip="care"]'));

  await press('[data-edit-unpin="letters"]');
  await expect.poll(rows).toEqual(['care', 'wear']);
  await expect.poll(() => document.activeElement).toBe(find('[data-edit-unpin="care"]'));
  await press('[data-edit-add="tryouts"]');
  await expect.poll(rows).toEqual(['care', 'wear', 'tryouts']);
  await press('[data-edit-tile="dose-panel"] [role="switch"]');
  expect(prefs.surfaceOverrides).toEqual({ 'dose-panel': false });

  await press('[data-edit-done]');
  await expect.poll(() => document.activeElement).toBe(find('[data-edit-today]'));
  await screen.unmount();
  await render(TodayScreen);
  await expect.poll(() => listOf('data-pinned-row')).toEqual(['care', 'wear', 'tryouts']);

  await press('[data-edit-today]');
  await press('[data-edit-reset]');
  await press('[data-confirm-edit-reset]');
  await expect.poll(rows).toEqual(['care', 'milestones', 'tryouts']);
  expect([prefs.pinnedRows, prefs.surfaceOverrides]).toEqual([null, {}]);

  // The phone's back button ends it, too, before it puts the app away.
  expect(takeStepBack()).toBe(true);
  await expect.poll(() => listOf('data-pinned-row')).toEqual(['care', 'milestones', 'tryouts']);
  expect(takeStepBack()).toBe(false);
});

test('a row is dragged over others', async () => {
  await openJournal();
  await render(TodayScreen);
  await press('[data-edit-today]');
  await expect.poll(() => find('[data-edit-grip="tryouts"]')).not.toBeNull();
  const middleOf = (key: string) => {
    const { x, y, height } = find(`[data-edit-grip="${key}"]`)!.getBoundingClientRect();
    return { clientX: x, clientY: y + height / 2 };
  };
  const [start, end] = ['care', 'tryouts'].map(middleOf);
  const from = find('[data-edit-grip="care"]')!;
  from.setPointerCapture = () => undefined;
  const point = (type: string, at: typeof start) =>
    from.dispatchEvent(new PointerEvent(type, { ...at, bubbles: true, pointerId: 1 }));
  point('pointerdown', start);
  point('pointermove', end);
  await expect.poll(() => find('[data-lifted]')?.dataset.editPinnedRow).toBe('care');
  point('pointerup', end);
  await expect
    .poll(() => listOf('data-edit-pinned-row'))
    .toEqual(['milestones', 'tryouts', 'care']);
});

test('a milestone, low stock and a past appointment are told, and can be put away', async () => {
  await openJournal({
    hold: async (areas) => {
      await areas.milestones.upsertMilestone({ name: 'Out', epochDay: today });
      await areas.stock.upsertEntry({
        drug: 'Estradiol',
        quantity: 0,
        unit: 'vials',
        recordedEpochDay: today - 2,
      });
      await areas.appointments.upsertAppointment({ epochDay: today - 2 });
      const { id } = await areas.checklists.createChecklist();
      await areas.checklists.addItem(id, 'Ask about the dose');
    },
  });
  await prescribe('Estradiol', 1, today - 3);
  await render(TodayScreen);
  await expect
    .poll(() => listOf('data-notice'))
    .toEqual(['celebration', 'stock-low', 'debrief-offer']);
  expect(textOf('[data-notice="celebration"]')).toContain('Out is today.');

  await press('[data-debrief-offer] [data-notice-dismiss]');
  await expect.poll(() => find('[data-debrief-offer]')).toBeNull();
  find('[data-stock-notice] [data-notice-dismiss]')!.focus();
  await userEvent.keyboard('{Enter}');
  await press('[data-snooze-sheet="stock-notice"] [data-dont-show]');
  await expect.poll(() => find('[data-stock-notice]')).toBeNull();
  expect(prefs.surfaceOverrides).toEqual({ 'stock-notice': false });
  await expect.poll(() => document.activeElement?.textContent).toBe('How is today?');
});

test('of areas that are hidden, Today tells nothing', async () => {
  const hidden = ['appointments', 'doseEvents', 'letters', 'medicationStock', 'milestones'];
  await openJournal({
    async hold({ appointments, areaStates, checklists, letters, milestones, procedures, stock }) {
      prefs.journeyAnchorMilestoneId = await milestones.upsertMilestone({
        name: 'Out',
        epochDay: today,
      });
      await appointments.upsertAppointment({ epochDay: today - 2 });
      const { id } = await checklists.createChecklist();
      await checklists.addItem(id, 'Ask about the dose');
      const supply = { drug: 'Estradiol', quantity: 0, unit: 'vials' };
      await stock.upsertEntry({ ...supply, recordedEpochDay: today - 2 });
      await letters.addLetter({ epochDay: today - 9, text: 'Dear me', unlockEpochDay: today });
      const surgery = { name: 'Surgery', kind: 'custom' };
      await procedures.upsertProcedure({ ...surgery, surgeryEpochDay: today - 3 });
      await areaStates.setAreasHidden(hidden, true);
    },
  });
  // Its last dose passed without being logged.
  await prescribe('Estradiol', 7, today - 9);
  await render(TodayScreen);
  const told = () =>
    ['notice', 'live-tile', 'agenda-item', 'agenda-passed'].flatMap((kind) =>
      listOf(`data-${kind}`),
    );
  await expect.poll(told).toEqual(['surgery-countdown']);
  expect(find('[data-home-anchor]')).toBeNull();

  await journal.areaStates.setAreasHidden([...hidden, 'procedures'], true);
  await expect.poll(told).toEqual([]);
  await journal.areaStates.setAreasHidden([...hidden, 'procedures'], false);
  await expect.poll(() => told().length).toBe(8);
  await expect.poll(() => textOf('[data-home-anchor]')).toBe('Out, today');
});

test('after a crash a report can be read, and sending it settles the matter', async () => {
  await openJournal();
  startupCrashState.record = {
    type: 'RangeError',
    frames: [],
    appVersion: '1.0.0',
    day: '2026-03-04',
  };
  await render(TodayScreen);
  await press('[data-crash-notice] [data-notice-action]');
  await expect.poll(() => textOf('[data-problem-report]')).toContain('RangeError');
  find('[data-send-report]')!.removeAttribute('href');
  await press('[data-send-report]');
  await expect.poll(() => find('[data-crash-notice]')).toBeNull();
  expect(textOf('[data-problem-report]')).toContain('RangeError');
});

test('a young journal offers what to begin with, and ticks off what is done', async () => {
  await openJournal();
  await render(TodayScreen);
  const card = () =>
    [...document.querySelectorAll<HTMLElement>('[data-getting-started] [data-list-row]')].map(
      ({ dataset }) => `${dataset.listRow}${dataset.done === undefined ? '' : ' done'}`,
    );
  await expect.poll(card).toEqual(['letters', 'photos', 'more']);
  const letter = { epochDay: today, text: 'Dear me', unlockEpochDay: today + 9 };
  await journal.letters.addLetter(letter);
  await expect.poll(card).toEqual(['letters done', 'photos', 'more']);

  for (let count = 0; count < 5; count += 1) {
    await journal.entries.upsertEntry({ epochDay: today, mood: 4 });
  }
  await expect.poll(card).toEqual([]);
});

test('what is done isn’t offered again at the next start, not for a moment', async () => {
  await openJournal({
    hold: async ({ letters, progressPhotos }) => {
      await letters.addLetter({ epochDay: today, text: 'Dear me', unlockEpochDay: today + 9 });
      await progressPhotos.addPhoto(today, 'front', {
        full: new Uint8Array(3),
        thumb: new Uint8Array(3),
      });
    },
  });
  let wasOffered = false;
  const watcher = new MutationObserver(
    () => (wasOffered ||= find('[data-getting-started]') !== null),
  );
  watcher.observe(document.body, { childList: true, subtree: true });
  await render(TodayScreen);
  await new Promise((resolve) => setTimeout(resolve, 500));
  watcher.disconnect();
  expect(wasOffered).toBe(false);
});

test('a regimen is not offered to whoever has turned Meds off', async () => {
  const care = areaVisibilityKeys(getAreaEntry('care'));
  await openJournal({ hold: ({ areaStates }) => areaStates.setAreasHidden(care, true) });
  prefs.pinnedRows = ['milestones'];
  await render(TodayScreen);
  await expect.poll(() => find('[data-getting-started]')).not.toBeNull();
  expect(find('[data-getting-started] [data-list-row="letters"]')).not.toBeNull();
  expect(find('[data-getting-started] [data-list-row="regimen"]')).toBeNull();
});
