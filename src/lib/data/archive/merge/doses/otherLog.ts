/** What the other device knew of the regimens when it logged its doses. */
import { expectDoses } from '../../../care/doses/dosePlan.ts';
import { MOST_DAYS_LATE } from '../../../care/doses/doseSchedule.ts';
import { placeOf, type Known } from '../../../care/doses/dueDoses.ts';
import { epochDayOfTimestamp, type EpochDay } from '../../../rules/epochDay.ts';
import { wordsOf } from '../../sections/doses.ts';
import type { RegimenWord } from '../../../care/doses/regimenWords.ts';
import type { ArchiveJournal } from '../../archiveSections.ts';

const nameOf = ({ kind, id, at }: RegimenWord) => `${kind}:${id}:${at}`;

export const readKnown = (journal: ArchiveJournal): Known => {
  const words = readWords(journal);
  // With each change, and each automatic dose, the days before were settled.
  const decided = [...words.map(({ day }) => day), ...listDaysOfLogging(journal, words)];
  return { words, openDay: decided.reduce((last, day) => Math.max(last, day), 0) };
};

/** A schedule logs a dose only once that can't come late any more: an injection days after it was due. */
const listDaysOfLogging = (
  { doseEvents }: ArchiveJournal,
  words: readonly RegimenWord[],
): readonly EpochDay[] => {
  const logged = new Set(
    doseEvents.map(({ autoLogEpisodeId, autoLogEpochDay, autoLogIndex }) =>
      [autoLogEpisodeId, autoLogEpochDay, autoLogIndex].join(' '),
    ),
  );
  const lastDay = doseEvents.reduce((last, one) => Math.max(last, one.autoLogEpochDay ?? 0), 0);
  const last = expectDoses(words, lastDay - MOST_DAYS_LATE, lastDay).filter((dose) =>
    logged.has(placeOf(dose)),
  );
  return [lastDay + 1, ...last.map(({ epochDay, tolerance }) => epochDay + tolerance + 1)];
};

/** Backups of older releases hold no words, but the latest state of each regimen, schedule and pause. */
const readWords = ({
  regimenEpisodes,
  doseSchedules,
  dosePauses,
}: ArchiveJournal): readonly RegimenWord[] => {
  const last = [
    ...regimenEpisodes.map((said) => ({ kind: 'episode', id: said.id, episodeId: said.id, said })),
    ...doseSchedules.map((said) => ({ kind: 'schedule', id: said.episodeId, said })),
    ...dosePauses.map((said) => ({ kind: 'pause', id: said.id, said })),
  ].map((word) => {
    const at = word.said.updatedAt ?? 0;
    const episodeId = 'episodeId' in word.said ? word.said.episodeId : word.said.id;
    return { ...word, episodeId, at, day: epochDayOfTimestamp(at) } as RegimenWord;
  });
  const words = [...last, ...wordsOf(regimenEpisodes)];
  return [...new Map(words.map((word) => [nameOf(word), word])).values()];
};
