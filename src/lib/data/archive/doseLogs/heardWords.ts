/** What each of two devices has heard of the regimens that they share. */
import { DAY_ENDS_AT_HOUR } from '../../care/doses/doseSchedule.ts';
import { wordsOf } from '../sections/doses.ts';
import type { RegimenWord } from '../../care/doses/regimenWords.ts';
import type { DoseClock } from '../../care/doses/settleDoses.ts';
import type { EpochDay } from '../../rules/epochDay.ts';
import type { DoseRows } from './doseLog.ts';

const subjectOf = ({ kind, id }: RegimenWord) => `${kind}:${id}`;
const nameOf = (word: RegimenWord) => `${subjectOf(word)}:${word.at}`;

/** By regimen. Backups of older releases hold only the last word on each thing. */
export const readWords = (
  { regimenEpisodes, doseSchedules, dosePauses, deletions }: DoseRows,
  { read }: DoseClock,
): ReadonlyMap<string, readonly RegimenWord[]> => {
  const words = new Map(wordsOf(regimenEpisodes).map((word) => [nameOf(word), word]));
  const add = (word: Omit<RegimenWord, 'day'>) => {
    const { day, hour } = read(word.at);
    const said = { ...word, day: hour < DAY_ENDS_AT_HOUR ? day - 1 : day };
    if (!words.has(nameOf(said))) words.set(nameOf(said), said);
  };
  for (const said of regimenEpisodes) {
    add({ kind: 'episode', id: said.id, episodeId: said.id, at: said.updatedAt ?? 0, said });
  }
  for (const said of doseSchedules) {
    const { episodeId, updatedAt: at = 0 } = said;
    add({ kind: 'schedule', id: episodeId, episodeId, at, said });
  }
  for (const said of dosePauses) {
    const { id, episodeId, updatedAt: at = 0 } = said;
    add({ kind: 'pause', id, episodeId, at, said });
  }
  // Nobody else remembers whose pause it was.
  const owners = new Map([...words.values()].map(({ id, episodeId }) => [id, episodeId]));
  for (const { table, id, deletedAt: at } of deletions) {
    const episodeId = table === 'dose_pause' && owners.get(id);
    if (episodeId) add({ kind: 'pause', id, episodeId, at, said: null });
  }
  return Map.groupBy(words.values(), ({ episodeId }) => episodeId);
};

/** What one has heard and the other one hasn't, as far back as that one remembers. */
export const newsOf = (
  one: readonly RegimenWord[],
  other: readonly RegimenWord[],
): readonly RegimenWord[] => {
  const heard = new Set(other.map(nameOf));
  const firstOf = Map.groupBy(other, subjectOf);
  const isForgotten = (word: RegimenWord) =>
    firstOf.get(subjectOf(word))?.every(({ at }) => at > word.at) ?? false;
  return one.filter((word) => !heard.has(nameOf(word)) && !isForgotten(word));
};

const endIn = ({ said }: RegimenWord) =>
  (said as DoseRows['regimenEpisodes'][number]).endEpochDay ?? null;

/**
 * The last day, if the word ends its regimen there and then: who does so logs that day themselves. A
 * last day that was set ahead is a day like any other.
 */
export const readEnd = (word: RegimenWord, before: RegimenWord | undefined) => {
  const end = endIn(word);
  const isNew = before !== undefined && end !== endIn(before);
  const endsNow = isNew && end !== null && end >= word.day && end <= word.day + 1;
  return { isNew, leftDay: endsNow ? end : null };
};

type ScheduleRow = DoseRows['doseSchedules'][number];

/** The day from which on the schedule logs doses, if it was told so by this word. */
export const readBeginning = ({ said, day }: RegimenWord, before: RegimenWord | undefined) => {
  const wasOff = (before?.said as ScheduleRow | undefined)?.autoLogFromEpochDay == null;
  const from = (said as ScheduleRow).autoLogFromEpochDay;
  return wasOff && from != null && from >= day ? from : null;
};

/** The day that is left to the person, if the regimen still ends with it. */
export const leftDayOf = (words: readonly RegimenWord[]): EpochDay | null => {
  let left: EpochDay | null = null;
  for (const [index, word] of words.entries()) {
    const before = words.slice(0, index).findLast(({ kind }) => kind === word.kind);
    if (word.kind === 'episode') {
      const { isNew, leftDay } = readEnd(word, before);
      if (isNew) left = leftDay;
    } else if (word.kind === 'schedule' && left !== null) {
      if ((readBeginning(word, before) ?? Infinity) <= left) left = null;
    }
  }
  return left;
};

export const joinWords = (
  one: readonly RegimenWord[],
  other: readonly RegimenWord[],
): readonly RegimenWord[] => {
  const all = new Map([...one, ...other].map((word) => [nameOf(word), word]));
  return inOrder([...all.values()]);
};

export const inOrder = (words: readonly RegimenWord[]) =>
  words.toSorted((a, b) => a.at - b.at || (nameOf(a) < nameOf(b) ? -1 : 1));

/** In the order of what was said. The doses of a regimen have the name that its drug got last. */
export const withLastName = (words: readonly RegimenWord[]): readonly RegimenWord[] => {
  const isEpisode = ({ kind }: RegimenWord) => kind === 'episode';
  const last = words.findLast(isEpisode)?.said as DoseRows['regimenEpisodes'][number] | undefined;
  return words.map((word) =>
    isEpisode(word) ? { ...word, said: { ...word.said, drug: last!.drug } } : word,
  );
};
