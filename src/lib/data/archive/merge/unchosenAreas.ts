/** Backups of earlier releases bring areas that nobody chose to hide or to show as if somebody had. */
import { chosenBySetup, LEFT_OUT, SAFE_SPACE, SHOWN } from '../../schema/unchosenAreas.ts';
import type { ArchiveJournal } from '../archiveSections.ts';

export const takeOutUnchosen = (journal: ArchiveJournal): ArchiveJournal => {
  // A finished or suspended area was dealt with by somebody, so only areas that are hidden and
  // nothing else come into question.
  const hidden = journal.areaStates.filter(
    (row) => row.hidden && row.finishedEpochDay === null && row.suspendedEpochDay === null,
  );
  const leftOut = chosenBySetup(
    hidden.flatMap(({ area, updatedAt }) => (updatedAt ? [{ area, at: updatedAt }] : [])),
    LEFT_OUT,
  );
  // An area that is shown again has no row, only a deletion, whose id is the area.
  const shown = chosenBySetup(
    journal.deletions.flatMap(({ table, id, deletedAt }) =>
      table === 'area_state' ? [{ area: id, at: deletedAt }] : [],
    ),
    SHOWN,
  );
  // Safe space loses its row if it was left out; other such areas stay hidden but undated. A
  // second run passes over them, because it skips rows without a date.
  return {
    ...journal,
    areaStates: journal.areaStates
      .filter(({ area }) => area !== SAFE_SPACE || !leftOut.includes(area))
      .map((row) => (leftOut.includes(row.area) ? { ...row, updatedAt: 0 } : row)),
    deletions: journal.deletions.filter(
      ({ table, id }) => table !== 'area_state' || !shown.includes(id),
    ),
  };
};
