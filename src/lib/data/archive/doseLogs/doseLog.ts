/** Logged doses, as a backup holds them. */
import type { EpochDay } from '../../rules/epochDay.ts';
import type { ArchiveJournal } from '../archiveSections.ts';

type LoggedDose = ArchiveJournal['doseEvents'][number];

/** One that a schedule wrote, for a place of its own. */
interface AutomaticDose extends LoggedDose {
  readonly autoLogEpisodeId: string;
  readonly autoLogEpochDay: EpochDay;
  readonly autoLogIndex: number;
}

export const isAutomatic = (dose: LoggedDose): dose is AutomaticDose =>
  dose.autoLogEpisodeId != null;

/** It counts as last changed when it was due; whatever a person did to it is later. */
export const isUntouched = (dose: LoggedDose): dose is AutomaticDose =>
  isAutomatic(dose) && dose.status === 'taken' && dose.updatedAt === dose.timestamp;
