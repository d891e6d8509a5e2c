/** What the header of Today says: who and when, how long since the day that counts, how much so far. */
import { countEntries } from '#lib/messages/entryCount.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import { formatEpochDay, formatMonthYearInSentence } from '#lib/kit/format/days.ts';
import { formatRelativeDay } from '#lib/kit/format/spans.ts';
import { texts } from './texts.ts';

interface Anchor {
  readonly name: string;
  readonly epochDay: EpochDay;
}

export const formatHello = (name: string, today: EpochDay) => {
  const date = formatEpochDay(today, { weekday: 'long', day: 'numeric', month: 'long' });
  return name === '' ? date : texts.greeting(name, date);
};

/** Undefined until the day has come. */
export const formatAnchorLine = (anchor: Anchor | undefined, today: EpochDay) => {
  if (!anchor || anchor.epochDay > today) return undefined;
  if (anchor.epochDay === today) return texts.anchorToday(anchor.name);
  return `${anchor.name}, ${formatRelativeDay(anchor.epochDay, today)}`;
};

export const formatCountLine = (count: number, firstDay: EpochDay) =>
  texts.entriesSince(countEntries(count), formatMonthYearInSentence(firstDay));
