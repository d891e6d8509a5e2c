/**
 * Schedules log their doses when the app starts. It can stay open for weeks, though, and then they do
 * so whenever the person comes back to it, also by way of the lock screen, and while it stays in sight
 * as the days go by. Gives what ends that.
 */
import { journal } from '#lib/data/journal.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { whenScreenStands } from '#lib/lock/start/splash.ts';
import { isNative } from '#lib/native/platform.ts';
import { coalescing } from '#lib/phone/coalescing.ts';
import { watchDay } from '#lib/shell/dayClock.svelte.ts';
import { runWhenIdle } from '#lib/shell/idle.ts';
import { createPeriodicCheck } from '#lib/shell/periodicCheck.ts';

export const logDosesOnReturn = () => {
  let isOver = false;
  const logDue = coalescing(
    async () => {
      if (isOver || document.visibilityState !== 'visible') return;
      // A dose that was answered on its notification keeps the time of the answer.
      if (isNative()) await (await import('#lib/phone/phone.ts')).applyDoseAnswers();
      if (isOver) return;
      await journal.doses.autoLogDueDoses(todayEpochDay());
    },
    // The next time tries again.
    (error) => console.warn('could not log the doses of schedules', error),
  );
  // Not only at midnight: for a schedule, a day lasts into the night.
  const checks = createPeriodicCheck(() => void logDue());
  const stopWatching = watchDay(() => void logDue());
  // Who had to unlock has been back for a while by now.
  whenScreenStands(() => runWhenIdle(() => void (isOver || checks.start())));
  return () => {
    isOver = true;
    checks.stop();
    stopWatching();
  };
};
