import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { journal, onTablesWritten } from '#lib/data/journal.ts';
import { takePendingPhotos } from '#lib/data/photos/pendingPhotos.ts';
import { PREFERENCE_DEFAULTS } from '#lib/data/prefs/preferenceTables.ts';
import type { DaySpan } from '#lib/data/rules/dayRanges.ts';
import { epochDayOfDate, timestampOfDayAndTime, todayEpochDay } from '#lib/data/rules/epochDay.ts';
import {
  dailyReminderRule,
  nextReminderFiring,
  type Reminder,
} from '#lib/data/rules/reminderRules.ts';
import type { PendingDoseAction } from '#lib/reminders/doseActions.ts';
import type { ReminderSyncPayload } from '#lib/reminders/reminderSync.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../test/openJournal.ts';
import { openPhotosLeftWaiting, openWhatWaits, startPhoneSync } from './phoneSync.ts';

const today = todayEpochDay();

let actions: PendingDoseAction[];
let route: string | null;
let shared: string[];
let stop: () => void;

const phone = {
  sync: vi.fn(async (_payload: ReminderSyncPayload) => {}),
  pendingDoseActions: async () => ({ actions }),
  clearDoseActions: vi.fn(async ({ ids }: { ids: string[] }) => {
    actions = actions.filter(({ id }) => !ids.includes(id));
  }),
  async consumeLaunchRoute() {
    const taken = route;
    route = null;
    return { route: taken };
  },
};
const navigate = vi.fn();

const start = (more: Partial<Parameters<typeof startPhoneSync>[0]> = {}) => {
  stop = startPhoneSync({ preferences: PREFERENCE_DEFAULTS, settingUp: false, navigate, ...more });
};
const titles = () => phone.sync.mock.lastCall?.[0].reminders.map(({ title }) => title).sort();
/** Long enough to see what must not happen. */
const wait = () => new Promise((waited) => setTimeout(waited, 150));

beforeEach(async () => {
  vi.clearAllMocks();
  actions = [];
  route = null;
  shared = [];
  const takeShared = async () => ({ tokens: shared.splice(0) });
  vi.stubGlobal('phoneShell', { plugins: { Reminders: phone, Photos: { takeShared } } });
  await openJournal();
});
afterEach(() => {
  stop();
  vi.unstubAllGlobals();
});

const remind = (title: string) =>
  journal.reminders.upsertReminder({
    ...dailyReminderRule('08:00'),
    title,
    autoSource: null,
    enabled: true,
  });

test('three quick changes cause two syncs at most, and the last one tells them all', async () => {
  start();
  await expect.poll(titles).toEqual([]);
  phone.sync.mockClear();
  await Promise.all([remind('Water'), remind('Stretch'), remind('Sleep')]);
  await expect.poll(titles).toEqual(['Sleep', 'Stretch', 'Water']);
  expect(phone.sync.mock.calls.length).toBeLessThanOrEqual(2);
  const [{ reminders }] = phone.sync.mock.lastCall!;
  expect(reminders[0]).toMatchObject({ text: '08:00', enabled: true });
});

test('an entry that is dated ahead does not hide that today has one', async () => {
  for (const epochDay of [today, today + 30]) {
    await journal.entries.upsertEntry({ epochDay, mood: 3 });
  }
  start();
  await expect.poll(() => phone.sync.mock.lastCall?.[0].latestEntryEpochDay).toBe(today);
});

test('the phone gets only the reminders that the person wants', async () => {
  await journal.wearSessions.upsertSession({
    kind: 'binder',
    startTimestamp: Date.now(),
    durationMs: null,
    note: null,
    reminderHoursAfterStart: 8,
    reminderTitle: 'Binder',
  });
  await remind('Water');
  const titlesWith = async (preferences: Partial<typeof PREFERENCE_DEFAULTS>) => {
    phone.sync.mockClear();
    start({ preferences: { ...PREFERENCE_DEFAULTS, ...preferences } });
    await expect.poll(titles).toBeDefined();
    return titles();
  };
  expect(await titlesWith({})).toEqual(['Binder', 'Water']);
  expect(await titlesWith({ wearElapsedEnabled: false })).toEqual(['Water']);
  expect(await titlesWith({ remindersEnabled: false })).toEqual([]);
  await journal.areaStates.setAreasHidden(['wearSessions'], true);
  expect(await titlesWith({})).toEqual(['Water']);
});

const taken = (id: string, drug: string): PendingDoseAction => ({
  id,
  drug,
  reminderId: 'gone',
  rule: dailyReminderRule('08:00'),
  slotEpochDay: today,
  postedAt: timestampOfDayAndTime(today, '08:00'),
  at: timestampOfDayAndTime(today, '08:05'),
  action: 'taken',
});

const startRegimen = (drug: string, dose: number, days: Partial<DaySpan> = {}) =>
  journal.regimen.upsertEpisode({
    drug,
    dose,
    ester: null,
    doseUnit: 'mg',
    route: 'oral',
    interval: '',
    startEpochDay: days.fromEpochDay ?? today,
    endEpochDay: days.toEpochDay ?? null,
    endReason: null,
  });

test('a phone that stays closed reminds of a regimen from its first day to its last', async () => {
  const noon = (day: number) => new Date(timestampOfDayAndTime(day, '12:00'));
  const remindOf = async (drug: string, days: Partial<DaySpan>, time: string) => {
    const episodeId = await startRegimen(drug, 100, days);
    await journal.doses.upsertSchedule({
      episodeId,
      recurrence: { kind: 'everyNDays', everyNDays: 1 },
      dosesPerDay: 1,
      doseAmounts: null,
      autoLogFromEpochDay: null,
      reminderTimes: [time],
    });
  };
  /** The days of a month on which the phone rings, if nobody opens the app meanwhile. */
  const firings = () =>
    phone.sync.mock.lastCall?.[0].reminders
      .flatMap((reminder) =>
        Array.from({ length: 30 }, (_, day) => day).filter((day) => {
          const next = nextReminderFiring(
            reminder,
            new Date(timestampOfDayAndTime(today + day, '00:00')),
          );
          return next !== null && epochDayOfDate(next) === today + day;
        }),
      )
      .toSorted((a, b) => a - b);

  await remindOf('Progesterone', { fromEpochDay: today + 3, toEpochDay: today + 5 }, '21:00');
  start();
  await expect.poll(firings).toEqual([3, 4, 5]);
  const [{ id }] = phone.sync.mock.lastCall![0].reminders;
  route = `/care/doses?add=1&reminder=${id}`;
  vi.useFakeTimers({ toFake: ['Date'], now: noon(today + 5) });
  dispatchEvent(new Event('focus'));
  await expect.poll(() => navigate.mock.lastCall?.[0]).toMatch(/&episode=/);
  await expect.poll(firings).toEqual([5]);

  // The app was only put away meanwhile.
  vi.setSystemTime(noon(today + 6));
  dispatchEvent(new Event('focus'));
  await expect.poll(titles).toEqual([]);
  await journal.doses.reconcileDoseReminders(today + 6);
  vi.setSystemTime(noon(today + 7));
  dispatchEvent(new Event('focus'));
  await wait();
  expect(titles()).toEqual([]);
  // Its last day may have been a mistake.
  expect(await journal.reminders.getReminders()).toHaveLength(1);

  await remindOf('Estradiol', { fromEpochDay: today + 20, toEpochDay: today + 900 }, '08:00');
  await expect.poll(firings).toEqual([20, 21, 22, 23, 24, 25, 26, 27, 28, 29]);
  expect(phone.sync.mock.lastCall![0].reminders).toHaveLength(1);
  vi.useRealTimers();
});

test('answers are logged and told once; one that fails stays with the phone', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await startRegimen('Estradiol', 2);
  const unreadable = { ...taken('a', ''), drug: undefined as never };
  actions = [unreadable, taken('b', 'Estradiol')];
  phone.clearDoseActions.mockRejectedValueOnce(new Error('no'));
  start();
  await expect.poll(() => phone.clearDoseActions.mock.calls).toEqual([[{ ids: ['b'] }]]);
  // Not cleared, so not told either: the phone hands it over once more.
  await wait();
  expect(toasts()).toEqual([]);
  dispatchEvent(new Event('focus'));
  await expect.poll(() => toasts().map(({ kind }) => kind)).toEqual(['dose-reminder-already']);
  expect(actions.map(({ id }) => id)).toEqual(['a']);
  expect(await journal.doses.getDoses(today, today)).toHaveLength(1);
});

test('after many answers the screens read the journal again only once', async () => {
  const drugs = ['Estradiol', 'Spironolactone', 'Progesterone'];
  for (const drug of drugs) await startRegimen(drug, 2);
  const written = vi.fn();
  onTablesWritten(written);
  actions = drugs.map((drug) => taken(drug, drug));
  start();
  await expect.poll(() => actions).toEqual([]);
  expect(await journal.doses.getDoses(today, today)).toHaveLength(3);
  expect(written.mock.calls.filter(([groups]) => groups.includes('dose'))).toHaveLength(1);
});

test('the app opens where the phone says, if it is an address for that', async () => {
  route = '/entry/new/today?seedMood=4';
  start({ settingUp: true });
  await wait();
  expect(navigate).not.toHaveBeenCalled();
  start();
  await expect.poll(() => navigate.mock.calls).toEqual([['/entry/new/today?seedMood=4']]);

  const hook = () =>
    (globalThis as { __launchRouteFromNative?: () => void }).__launchRouteFromNative;
  for (const refused of ['/entry/new/today\n', '/settings/security', location.pathname]) {
    route = refused;
    hook()!();
    await expect.poll(() => route).toBeNull();
  }
  await wait();
  expect(navigate).toHaveBeenCalledTimes(1);
  stop();
  expect(hook()).toBeUndefined();
});

test('a lock that comes in between only puts off where the phone leads', async () => {
  route = '/settings/reminders';
  start();
  stop();
  await expect.poll(() => route).toBeNull();
  await wait();
  expect(navigate).not.toHaveBeenCalled();
  start();
  await expect.poll(() => navigate.mock.calls).toEqual([['/settings/reminders']]);
});

test('where the phone leads outlives a lock and a failure while it is looked up', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const readReminders = vi.fn(async (): Promise<Reminder[]> => []);
  await openJournal({
    watch: ({ reminders }) => Object.assign(reminders, { getReminders: readReminders }),
  });
  for (const interrupt of ['lock', 'failure']) {
    const reading = Promise.withResolvers<Reminder[]>();
    readReminders.mockReturnValue(reading.promise);
    route = '/care/doses?add=1&reminder=gone';
    start();
    await expect.poll(() => route).toBeNull();
    await wait();
    if (interrupt === 'failure') reading.reject(new Error('busy'));
    else stop();
    reading.resolve([]);
    await wait();
    expect(navigate).not.toHaveBeenCalled();
    readReminders.mockResolvedValue([]);
    start();
    await expect.poll(() => navigate.mock.calls).toEqual([['/care/doses?add=1']]);
    stop();
    navigate.mockClear();
  }
});

test('whoever first finishes what they write is led to the photos they shared afterwards', async () => {
  shared = ['photo'];
  start();
  await expect.poll(() => navigate.mock.calls).toEqual([['/media/photos']]);
  await openPhotosLeftWaiting();
  expect(navigate).toHaveBeenCalledTimes(2);
  expect(takePendingPhotos('photos', '/media/photos')?.tokens).toEqual(['photo']);
  await openPhotosLeftWaiting();
  expect(navigate).toHaveBeenCalledTimes(2);
});

test('a disguised app has its notifications name nothing', async () => {
  const hides = async (preferences: Partial<typeof PREFERENCE_DEFAULTS>) => {
    phone.sync.mockClear();
    start({
      preferences: { ...PREFERENCE_DEFAULTS, hideNotificationTitles: false, ...preferences },
    });
    await expect.poll(() => phone.sync.mock.lastCall).toBeDefined();
    return phone.sync.mock.lastCall![0].hideNotificationTitles;
  };
  expect([await hides({}), await hides({ disguise: true })]).toEqual([false, true]);
});

test('once stopped, nothing more reaches the phone', async () => {
  start();
  stop();
  await remind('Water');
  dispatchEvent(new Event('focus'));
  await wait();
  expect(phone.sync).not.toHaveBeenCalled();
});

test('a reminder that is saved as the journal locks still reaches the phone, and nothing else happens', async () => {
  start();
  await expect.poll(titles).toEqual([]);
  const saving = remind('Water');
  stop();
  actions = [taken('a', 'Estradiol')];
  route = '/settings/reminders';
  start({ behindLock: true });
  await saving;
  await expect.poll(titles).toEqual(['Water']);
  dispatchEvent(new Event('focus'));
  await wait();
  expect([actions.length, route]).toEqual([1, '/settings/reminders']);
});

test('whoever would lead the person elsewhere hears when a tapped notification has done so', async () => {
  route = '/settings/reminders';
  start();
  await openWhatWaits();
  expect(navigate).toHaveBeenCalledExactlyOnceWith('/settings/reminders');
});
