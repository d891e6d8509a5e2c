/**
 * Schedules log their doses when the journal opens. It can stay open for weeks, though, and then they
 * do so whenever the person comes back to it. Gives what ends that.
 */
import { ROUTE_OPTIONS } from '#lib/data/care/doses/doseRoutes.ts';
import { journal } from '#lib/data/journal.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';

export const logDosesOnReturn = () => {
  const logDue = async () => {
    if (document.visibilityState !== 'visible') return;
    try {
      await journal.doses.autoLogDueDoses(todayEpochDay(), ROUTE_OPTIONS);
    } catch (error) {
      // The next return tries again.
      console.warn('could not log the doses of schedules', error);
    }
  };
  document.addEventListener('visibilitychange', logDue);
  return () => document.removeEventListener('visibilitychange', logDue);
};
