/** Which doses a schedule may log by itself, and at what time. */
import { timestampOfDayAndTime } from '../../rules/epochDay.ts';
import { matchRoute } from './doseRoutes.ts';
import { hasValidRhythm, type DoseSchedule, type DoseSlot } from './doseSchedule.ts';

const AUTO_LOG_FIRST_HOUR = 12;
const AUTO_LOG_LAST_HOUR = 20;

export const canAutoLogSchedule = (schedule: Omit<DoseSchedule, 'id'>, routeText: string) =>
  hasValidRhythm(schedule) &&
  (schedule.doseAmounts?.length ?? 0) > 0 &&
  matchRoute(routeText) !== null;

/** The doses of a day spread evenly from noon to the evening. */
export const autoLogTimestamp = (
  { epochDay, indexInDay }: Omit<DoseSlot, 'minute'>,
  dosesPerDay: number,
) => {
  const span = AUTO_LOG_LAST_HOUR - AUTO_LOG_FIRST_HOUR;
  const hour =
    AUTO_LOG_FIRST_HOUR + (dosesPerDay < 2 ? 0 : (span * indexInDay) / (dosesPerDay - 1));
  const minutes = Math.round(hour * 60);
  return timestampOfDayAndTime(epochDay, `${Math.floor(minutes / 60)}:${minutes % 60}`);
};
