/*
 * Puts a reminder's rule into one line, with the rhythm first and the time last. A reminder that
 * comes once also tells how far its day is from today.
 */
import { todayEpochDay, type EpochDay } from '#lib/data/rules/epochDay.ts';
import { formatDaysAgo } from '#lib/kit/format/spans.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { texts } from './texts.ts';
import type { ReminderRule } from '#lib/data/rules/reminderRules.ts';

/** Once · Tomorrow · 20:00 */
export const describeReminderSchedule = (
  { recurrence, interval, epochDay, time }: ReminderRule,
  today: EpochDay = todayEpochDay(),
): string => {
  // Functions, so that only the wording that is needed gets built. A null recurrence stands for
  // once.
  const rhythm = {
    DAILY: () => [texts.everyDay],
    EVERY_N_DAYS: () => [texts.everyNDays(interval ?? 0)],
    ONCE: () => [texts.once, describeDistance((epochDay ?? today) - today)],
  }[recurrence ?? 'ONCE'];
  return [...rhythm(), time].join(' · ');
};

const describeDistance = (days: number): string => {
  // Comes first, since a negative index would miss the list below too and read as a day ahead.
  if (days < 0) return texts.passed(formatDaysAgo(-days));
  // 0 is today and 1 tomorrow; from 2 on the list has nothing, which gives "in 2 days".
  return (
    [sharedMessages.today, texts.tomorrow][days] ?? kitMessages.in(kitMessages.countDays(days))
  );
};
