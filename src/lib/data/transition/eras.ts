/** Named spans of a person's life. They never overlap; one may begin, and one end, in the open. */
import { inTransaction, makeUuidTable, type JournalDatabase } from '../tables/areaTable.ts';
import { nowMs, stampedBy } from '../tables/recordIdentity.ts';
import {
  isInvertedRange,
  rangeContainsDay,
  rangeOverlaps,
  type OpenDayRange,
} from '../rules/dayRanges.ts';
import type { EpochDay } from '../rules/epochDay.ts';

export interface Era extends OpenDayRange {
  readonly id: string;
  readonly name: string;
}

type EraCandidate = Omit<Era, 'id'> & { readonly id?: string };

export type EraConflict =
  | { readonly kind: 'inverted' }
  | { readonly kind: 'openStart' | 'openEnd' | 'overlap'; readonly with: Era };

export interface JournalBounds {
  readonly firstEpochDay: EpochDay;
  readonly lastEpochDay: EpochDay;
}

export const eraContainsDay = (era: OpenDayRange, day: EpochDay) => rangeContainsDay(era, day);

export const findEraConflict = (
  eras: readonly Era[],
  candidate: EraCandidate,
): EraConflict | null => {
  if (isInvertedRange(candidate)) return { kind: 'inverted' };
  const others = eras.filter(({ id }) => id !== candidate.id);
  const { startEpochDay: start, endEpochDay: end } = candidate;
  const stored = eras.find(({ id }) => id === candidate.id);
  // Eras of two devices can overlap after a merge. Such an era can still get another name.
  if (stored?.startEpochDay === start && stored.endEpochDay === end) return null;

  const openStart = start === null && others.find((era) => era.startEpochDay === null);
  if (openStart) return { kind: 'openStart', with: openStart };
  const openEnd = end === null && others.find((era) => era.endEpochDay === null);
  if (openEnd) return { kind: 'openEnd', with: openEnd };
  const overlapping = others.find((era) => rangeOverlaps(era, start, end));
  return overlapping ? { kind: 'overlap', with: overlapping } : null;
};

const describeConflict = (name: string, conflict: EraConflict) => {
  const era = `era "${name}"`;
  switch (conflict.kind) {
    case 'inverted':
      return `${era} ends before it starts`;
    case 'openStart':
      return `${era} has no start, and neither does "${conflict.with.name}"`;
    case 'openEnd':
      return `${era} has no end, and neither does "${conflict.with.name}"`;
    case 'overlap':
      return `${era} overlaps "${conflict.with.name}"`;
  }
};

export const assertNoEraConflict = (eras: readonly Era[], candidate: EraCandidate) => {
  const conflict = findEraConflict(eras, candidate);
  if (conflict) throw new Error(describeConflict(candidate.name, conflict));
};

/** An era's days, its open ends taken from the journal's first and last one. */
export const eraSpanWithin = (era: OpenDayRange, bounds: JournalBounds) => {
  const startEpochDay = era.startEpochDay ?? bounds.firstEpochDay;
  const endEpochDay = era.endEpochDay ?? bounds.lastEpochDay;
  return startEpochDay > endEpochDay ? null : { startEpochDay, endEpochDay };
};

export const eraSpan = (era: OpenDayRange, bounds?: JournalBounds | null) => {
  if (bounds) return eraSpanWithin(era, bounds);
  const { startEpochDay, endEpochDay } = era;
  return startEpochDay === null || endEpochDay === null ? null : { startEpochDay, endEpochDay };
};

const makeEraTable = (db: JournalDatabase) =>
  makeUuidTable<Omit<Era, 'id'>>(db, {
    table: 'era',
    columns: { name: 'name', startEpochDay: 'start_epoch_day', endEpochDay: 'end_epoch_day' },
  });

const readEras = (db: JournalDatabase): Promise<Era[]> =>
  makeEraTable(db).read('ORDER BY start_epoch_day IS NOT NULL, start_epoch_day, id');

export const makeErasArea = (db: JournalDatabase) => {
  return {
    getEras: () => readEras(db),

    /** Checked and written together: of two quick saves the second sees the first. */
    upsertEra: (era: EraCandidate): Promise<string> =>
      inTransaction(db, async (scope) => {
        assertNoEraConflict(await readEras(scope), era);
        return makeEraTable(scope).upsert(era);
      }),

    async deleteEra(id: string) {
      await db.run('DELETE FROM era WHERE uuid = ?', [id]);
    },

    async getJournalBounds(): Promise<JournalBounds | null> {
      const [row] = await db.query<{ first: number | null; last: number | null }>(
        // Asked for together, the two would be looked for in every entry.
        `SELECT (SELECT min(epoch_day) FROM entry WHERE trashed_at IS NULL) AS first,
           (SELECT max(epoch_day) FROM entry WHERE trashed_at IS NULL) AS last`,
      );
      return row.first === null ? null : { firstEpochDay: row.first, lastEpochDay: row.last! };
    },

    async getEntryCounts(): Promise<{ epochDay: EpochDay; count: number }[]> {
      return db.query(
        `SELECT epoch_day AS epochDay, count(*) AS count FROM entry
         WHERE trashed_at IS NULL GROUP BY epoch_day ORDER BY epoch_day`,
      );
    },
  };
};

export const makeEraMutesArea = (db: JournalDatabase) => ({
  async getMutedEraUuids(): Promise<Set<string>> {
    const rows = await db.query<{ era_uuid: string }>('SELECT era_uuid FROM era_mute');
    return new Set(rows.map(({ era_uuid }) => era_uuid));
  },

  async setEraMuted(eraId: string, muted: boolean) {
    if (muted) {
      await db.run(
        `INSERT INTO era_mute (era_uuid, updated_at) VALUES (?, ?)
         ON CONFLICT (era_uuid) DO UPDATE SET ${stampedBy('excluded.updated_at')}`,
        [eraId, nowMs()],
      );
    } else {
      await db.run('DELETE FROM era_mute WHERE era_uuid = ?', [eraId]);
    }
  },
});
