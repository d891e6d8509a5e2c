/** Backups of earlier releases tell of areas that nobody chose as if somebody had. */
import { findUnchosen } from '../schema/unchosenAreas.ts';
import type { ArchiveJournal } from './archiveSections.ts';

export const withoutUnchosenWords = (journal: ArchiveJournal): ArchiveJournal => {
  const { areaStates, deletions } = journal;
  // Only areas that are plainly hidden are candidates, and only with a date: a missing updatedAt
  // or 0 is passed over.
  const { leftOut, forgotten, shown } = findUnchosen(
    areaStates
      .filter(
        (row) => row.hidden && row.finishedEpochDay === null && row.suspendedEpochDay === null,
      )
      .flatMap(({ area, updatedAt }) => (updatedAt ? [{ area, at: updatedAt }] : [])),
    deletions
      .filter(({ table }) => table === 'area_state')
      .map(({ id, deletedAt }) => ({ area: id, at: deletedAt })),
  );
  // Forgotten rows go, while those left out stay with the date 0, which is older than any real
  // one. Deletions of shown areas go too. The given journal isn't changed.
  return {
    ...journal,
    areaStates: areaStates
      .filter(({ area }) => !forgotten.includes(area))
      .map((row) => (leftOut.includes(row.area) ? { ...row, updatedAt: 0 } : row)),
    deletions: deletions.filter(({ table, id }) => table !== 'area_state' || !shown.includes(id)),
  };
};
