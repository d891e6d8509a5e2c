/**
 * Schedules log their doses when the app starts. It can stay open for weeks, though, and then they do
 * so whenever the person comes back to it, also by way of the lock screen. Gives what ends that.
 */
import { ROUTE_OPTIONS } from '#lib/data/care/doses/doseRoutes.ts';
import { journal } from '#lib/data/journal.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { whenScreenStands } from '#lib/lock/start/splash.ts';
import { isNative } from '#lib/native/platform.ts';
import { runWhenIdle } from '#lib/shell/idle.ts';

export const logDosesOnReturn = () => {
  let isOver = false;
  const logDue = async () => {
    if (isOver || document.visibilityState !== 'visible') return;
    try {
      // A dose that was answered on its notification keeps the time of the answer.
      if (isNative()) await (await import('#lib/phone/phone.ts')).applyDoseAnswers();
      if (isOver) return;
      await journal.doses.autoLogDueDoses(todayEpochDay(), ROUTE_OPTIONS);
    } catch (error) {
      // The next return tries again.
      console.warn('could not log the doses of schedules', error);
    }
  };
  document.addEventListener('visibilitychange', logDue);
  // Who had to unlock has been back for a while by now.
  whenScreenStands(() => runWhenIdle(() => void logDue()));
  return () => {
    isOver = true;
    document.removeEventListener('visibilitychange', logDue);
  };
};
