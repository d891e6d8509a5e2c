/**
 * Merges the journal of another device, or of an older backup, into the one here. The way of a merge, from
 * the top:
 *
 * 1. `doses/mergeDoses.ts` gives the drugs of both dose logs the same names, and calls `apply`. That leads to
 *    `applyJournalSections` (`archiveSections.ts`), which takes steps 2 to 4.
 * 2. `mergeRecords.ts` decides which records stay, where one device has deleted what the other one has.
 * 3. The sections write the records, each as it was changed last.
 * 4. Lists get the order that a person gave them last (`mergedOrders.ts`), and surgeries the notes of both
 *    devices (`joinedNotes.ts`).
 * 5. The automatic doses and the timing of blood tests are worked out anew from all that is known now.
 * 6. An entry leaves the trash if one device has added to it since the other one trashed it.
 */
import { settleOpenTimings } from '../../care/labs/drawTiming.ts';
import { keepAddedTo } from '../../entries/trash.ts';
import { watchForEmptied } from '../../photos/emptiedEntries.ts';
import { mergeDoses } from './doses/mergeDoses.ts';
import { countLeftDeleted } from './leftDeleted.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';
import type { ArchiveJournal } from '../archiveSections.ts';

/** Gives how many records of the backup stay deleted. */
export const mergeJournal = async (
  scope: TransactionScope,
  journal: ArchiveJournal,
  /** Takes steps 2 to 4, with these collections in place of the backup's own. */
  apply: (changed: Partial<ArchiveJournal>) => Promise<void>,
): Promise<number> => {
  // An entry that held only photos goes with the last of them.
  const removeEmptied = await watchForEmptied(scope);
  await mergeDoses(scope, journal, apply);
  await settleOpenTimings(scope);
  await keepAddedTo(scope);
  await removeEmptied();
  return countLeftDeleted(scope, journal);
};
