/**
 * Merges the dose logs of two devices. Afterwards, the automatic doses are those that a single device would
 * have logged, had every change of the regimens been made there.
 */
import { changeRegimens, logDueDoses } from '../../../care/doses/automaticDoses.ts';
import { adoptDoseZones } from '../../../care/doses/doseZones.ts';
import { adoptWords } from '../../../care/doses/regimenWords.ts';
import { doseEvents, wordsOf } from '../../sections/doses.ts';
import { epochDayOfTimestamp } from '../../../rules/epochDay.ts';
import { nowMs } from '../../../tables/recordIdentity.ts';
import { agreeOnNames } from './drugNames.ts';
import { readKnown } from './otherLog.ts';
import type { TransactionScope } from '../../../sqlite/driver.ts';
import type { ArchiveJournal } from '../../archiveSections.ts';

export const mergeDoses = async (
  scope: TransactionScope,
  given: ArchiveJournal,
  /** Merges all records of the backup, with these collections in place of its own. */
  apply: (changed: Partial<ArchiveJournal>) => Promise<void>,
) => {
  await logDueDoses(scope);
  const journal = await agreeOnNames(scope, given);
  const here = { doseEvents: await doseEvents.read(scope) };
  const merge = async () => {
    const { doseEvents, medicationStock, reminders } = journal;
    await apply({ doseEvents, medicationStock, reminders });
    const changedAt = new Map(here.doseEvents.map(({ id, updatedAt = 0 }) => [id, updatedAt]));
    const isNews = ({ id, updatedAt = 0 }: (typeof doseEvents)[number]) =>
      updatedAt > (changedAt.get(id) ?? -1);
    await adoptDoseZones(scope, doseEvents.filter(isNews));
    await adoptWords(scope, wordsOf(journal.regimenEpisodes));
  };
  await changeRegimens(scope, merge, { known: readKnown(journal), ...findUnshared(here, journal) });
};

type Log = Pick<ArchiveJournal, 'doseEvents'>;

const findUnshared = (here: Log, there: Log) => {
  const idsOf = ({ doseEvents }: Log) => new Set(doseEvents.map(({ id }) => id));
  const [ours, theirs] = [idsOf(here), idsOf(there)];
  const onlyOn = new Map([
    ...[...ours].filter((id) => !theirs.has(id)).map((id) => [id, 'here'] as const),
    ...[...theirs].filter((id) => !ours.has(id)).map((id) => [id, 'there'] as const),
  ]);
  const first = [...here.doseEvents, ...there.doseEvents]
    .filter(({ id }) => onlyOn.has(id))
    .reduce((least, { timestamp }) => Math.min(least, timestamp), nowMs());
  return { onlyOn, firstDay: epochDayOfTimestamp(first) };
};
