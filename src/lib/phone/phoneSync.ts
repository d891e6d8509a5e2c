/**
 * Keeps the phone's reminders in step with the journal, and brings into the app what the phone has
 * collected meanwhile: answers to reminders, shared photos, and where the person wants to go.
 */
import { batchWrites, journal, onTablesWritten } from '#lib/data/journal.ts';
import { isKindQuiet } from '#lib/data/rules/areaVisibility.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { sharedPhotosWait, takeSharedPhotos } from '#lib/kit/media/import/photos.ts';
import {
  applyPendingDoseAction,
  confirmDoseAction,
  outcomesToTell,
  resolveDoseReminderRoute,
  type DoseActionOutcome,
} from '#lib/reminders/doseActions.ts';
import { nativeReminders } from '#lib/reminders/nativeBridge.ts';
import {
  assembleReminderSyncPayload,
  type ReminderPreferences,
} from '#lib/reminders/reminderSync.ts';
import { leadOn, whenAllIsBack } from '#lib/shell/navigation/comingBack.ts';
import { isValidLaunchRoute } from '#lib/shell/navigation/launchRoutes.ts';
import { coalescing } from './coalescing.ts';

/** What the sync works with. After any change of it, the sync has to be started anew. */
export interface PhoneSyncContext {
  readonly preferences: ReminderPreferences;
  /** The person is still being welcomed: nothing may lead them away. */
  readonly settingUp: boolean;
  /** The journal is locked, but still open: the phone only hears of the last changes. */
  readonly behindLock?: boolean;
  /** May answer once the screen is there. */
  navigate(path: string): unknown;
}

let current: PhoneSyncContext | undefined;
const isOver = (context: PhoneSyncContext) => current !== context;

/** A job that a lock or a new start interrupts has not failed: the next start does it again. */
const job = (
  failure: string,
  work: (context: PhoneSyncContext) => Promise<unknown>,
  { behindLock = false } = {},
) => {
  const run = async () => {
    const context = current;
    if (!context || (context.behindLock && !behindLock)) return;
    try {
      await work(context);
    } catch (error) {
      if (!isOver(context)) throw error;
    }
  };
  return coalescing(run, (error) => console.error(failure, error));
};

const tellReminders = async (context: PhoneSyncContext) => {
  const today = todayEpochDay();
  const [reminders, latestEntryEpochDay, areaStates, episodes, schedules] = await Promise.all([
    journal.reminders.getReminders(),
    // Only up to today: an entry that is dated ahead must not hide today's.
    journal.entries.lastWriteEpochDay(today),
    journal.areaStates.getAreaStates(),
    journal.regimen.getEpisodes(),
    journal.doses.getSchedules(),
  ]);
  if (isOver(context)) return;
  const payload = assembleReminderSyncPayload({
    reminders,
    episodes,
    schedules,
    todayEpochDay: today,
    preferences: context.preferences,
    isWearQuiet: isKindQuiet('wear-elapsed', areaStates, today),
    latestEntryEpochDay,
  });
  await nativeReminders.sync(payload);
};

const resyncReminders = job('Could not sync Android reminder schedules', tellReminders, {
  behindLock: true,
});

/** For what changes neither the journal nor a preference. */
export const resyncReminderSchedules = () => resyncReminders();

const replayDoseActions = job('Could not apply dose reminder actions', async (context) => {
  const { actions } = await nativeReminders.pendingDoseActions();
  const outcomes: DoseActionOutcome[] = [];
  const apply = async () => {
    for (const action of actions) {
      if (isOver(context)) break;
      try {
        outcomes.push(await applyPendingDoseAction(journal, action));
      } catch (error) {
        // The phone keeps it for the next time.
        if (!isOver(context)) console.error('Could not apply a dose reminder action', error);
      }
    }
  };
  // As one write: after each answer, all screens would read the journal again.
  if (actions.length > 0) await batchWrites(apply);
  // Behind a lock screen nobody would read what was logged: the phone asks again after the unlock.
  if (outcomes.length === 0 || !current || current.behindLock) return;
  await nativeReminders.clearDoseActions({ ids: outcomes.map(({ id }) => id) });
  for (const outcome of outcomesToTell(outcomes)) confirmDoseAction(outcome, context.navigate);
});

/** Done once everything that was answered on notifications so far is in the journal. */
export const applyDoseAnswers = () => replayDoseActions();

const reconcileStockReminders = job(
  'Could not reconcile the medication stock run-out reminder',
  () => journal.stock.reconcileRunOutReminders(todayEpochDay()),
);

const reconcileDoseReminders = job('Could not reconcile the dose schedule reminders', () =>
  journal.doses.reconcileDoseReminders(todayEpochDay()),
);

const keepWearReminderHours = job('Could not move the reminder of a wear session', () =>
  journal.wearSessions.keepReminderHours(),
);

/** Where a tapped notification leads. The phone tells it only once, and a lock may come in between. */
let launchRoute: string | undefined;

const openLaunchRoute = job('Could not consume reminder launch route', async (context) => {
  if (context.settingUp) return;
  launchRoute = (await nativeReminders.consumeLaunchRoute()).route ?? launchRoute;
  if (!launchRoute || isOver(context)) return;
  const path = isValidLaunchRoute(launchRoute)
    ? await resolveDoseReminderRoute(launchRoute, journal, Date.now())
    : location.pathname;
  await whenAllIsBack();
  if (isOver(context)) return;
  launchRoute = undefined;
  if (path !== location.pathname) await leadOn(() => context.navigate(path));
});

const openSharedPhotos = job('Could not open shared photos', async (context) => {
  if (context.settingUp) return;
  await whenAllIsBack();
  if (isOver(context) || !(await takeSharedPhotos())) return;
  if (location.pathname !== '/media/photos') context.navigate('/media/photos');
});

/** For each new screen. Somebody who shared photos while they were writing is led to them once they leave. */
export const openPhotosLeftWaiting = job('Could not open shared photos', async (context) => {
  if (context.settingUp || !sharedPhotosWait()) return;
  await whenAllIsBack();
  if (isOver(context) || !sharedPhotosWait() || location.pathname === '/media/photos') return;
  context.navigate('/media/photos');
});

/** Leads to what the person has tapped on a notification, or to the photos that they have shared. */
export const openWhatWaits = () => Promise.all([openLaunchRoute(), openSharedPhotos()]);

const onReturn = () => {
  if (document.visibilityState !== 'visible') return;
  resyncReminders();
  replayDoseActions();
  openWhatWaits();
  // The app may have been open for days, and a regimen have ended meanwhile.
  reconcileDoseReminders();
  keepWearReminderHours();
};

let follows = false;

/** Listeners to writes stay for good, so there is one for all starts. */
const followWrites = () => {
  if (follows) return;
  follows = true;
  onTablesWritten((groups) => {
    const wrote = (...names: (typeof groups)[number][]) =>
      names.some((name) => groups.includes(name));
    if (wrote('reminder', 'entry', 'areaState', 'regimen')) resyncReminders();
    if (wrote('dose', 'stock', 'regimen')) reconcileStockReminders();
  });
};

/** The phone calls it when something waits while the app is open. */
type LaunchHook = { __launchRouteFromNative?: () => void };

/** Gives the way to stop; a new start stops the one before. */
export const startPhoneSync = (context: PhoneSyncContext): (() => void) => {
  current = context;
  const stop = () => {
    if (isOver(context)) return;
    current = undefined;
    removeEventListener('focus', onReturn);
    document.removeEventListener('visibilitychange', onReturn);
    delete (globalThis as LaunchHook).__launchRouteFromNative;
  };
  followWrites();
  resyncReminders();
  if (context.behindLock) return stop;
  replayDoseActions();
  openWhatWaits();
  reconcileStockReminders();
  reconcileDoseReminders();
  keepWearReminderHours();

  addEventListener('focus', onReturn);
  document.addEventListener('visibilitychange', onReturn);
  (globalThis as LaunchHook).__launchRouteFromNative = openWhatWaits;
  return stop;
};
