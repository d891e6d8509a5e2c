/** What the header of Today says: who and when, how long since the day that counts, how much so far. */
import { countEntries } from '#lib/messages/entryCount.ts';
import { diffYearsMonthsDays, type EpochDay } from '#lib/data/rules/epochDay.ts';
import { formatEpochDay, formatMonthYearInSentence } from '#lib/kit/format/days.ts';
import { formatSpanParts } from '#lib/kit/format/spans.ts';
import { texts } from './texts.ts';

interface Anchor {
  readonly name: string;
  readonly epochDay: EpochDay;
}

/** An endless name, from somebody else's backup, would take the browser half a minute at each start. */
const MOST_LETTERS = 200;
const cutShort = (name: string) =>
  name.length > MOST_LETTERS ? `${name.slice(0, MOST_LETTERS)}…` : name;

export const formatHello = (name: string, today: EpochDay) => {
  const date = formatEpochDay(today, { weekday: 'long', day: 'numeric', month: 'long' });
  return name === '' ? date : texts.greeting(cutShort(name), date);
};

/** Undefined until the day has come. */
export const formatAnchorLine = (anchor: Anchor | undefined, today: EpochDay) => {
  if (!anchor || anchor.epochDay > today) return undefined;
  if (anchor.epochDay === today) return texts.anchorToday(cutShort(anchor.name));
  const span = formatSpanParts(diffYearsMonthsDays(anchor.epochDay, today));
  return texts.anchorAgo(cutShort(anchor.name), span);
};

export const formatCountLine = (count: number, firstDay: EpochDay) =>
  texts.entriesSince(countEntries(count), formatMonthYearInSentence(firstDay));
