/** What a person tries out for a while: a name, pronouns, a style, a look. */
import { makeRecordPhotos } from '../photos/recordPhotos.ts';
import { assertRangeInOrder } from '../rules/dayRanges.ts';
import { todayEpochDay, type EpochDay } from '../rules/epochDay.ts';
import {
  inTransaction,
  lastDayOnOrBefore,
  makeUuidTable,
  type JournalDatabase,
} from '../tables/areaTable.ts';
import { nowMs, STAMP } from '../tables/recordIdentity.ts';
import { findRowIdByUuid } from '../tables/sqlRows.ts';
import { assertOneOf, trimOrNull } from '../tables/validation.ts';
import { makeMilestonesArea } from './milestones.ts';
import type { NormalizedPhoto } from '../photos/mediaRows.ts';
import type { PhotoStore } from '../photos/photoStore.ts';

export const TRYOUT_KINDS = ['name', 'pronouns', 'style', 'makeup'] as const;
/** Older backups hold them. */
export const RETIRED_TRYOUT_KINDS = ['garment', 'presentation_step'] as const;
export type TryoutKind = (typeof TRYOUT_KINDS)[number];

export interface Tryout {
  readonly id: string;
  readonly kind: TryoutKind;
  readonly label: string;
  readonly description: string | null;
  readonly startEpochDay: EpochDay;
  /** Null while it goes on. */
  readonly endEpochDay: EpochDay | null;
}

export interface TryoutPhoto {
  readonly id: string;
  readonly tryoutId: string;
  readonly epochDay: EpochDay;
  readonly fileName: string;
}

export interface TryoutPhotoOnDay extends TryoutPhoto {
  readonly tryoutLabel: string;
}

export interface TryoutAdoption {
  readonly endEpochDay?: EpochDay;
  readonly createMilestone?: boolean;
  readonly milestoneEpochDay?: EpochDay;
  readonly milestoneTitle?: string;
}

const makeTryoutTable = (db: JournalDatabase) =>
  makeUuidTable<Omit<Tryout, 'id'>>(db, {
    table: 'tryout',
    columns: {
      kind: 'kind',
      label: 'label',
      description: 'description',
      startEpochDay: 'start_epoch_day',
      endEpochDay: 'end_epoch_day',
    },
    guard(tryout) {
      assertOneOf(TRYOUT_KINDS, 'tryout kind', tryout.kind);
      assertRangeInOrder(tryout);
      if (!tryout.label) throw new Error('a tryout needs a label');
    },
  });

export const makeTryoutsArea = (db: JournalDatabase, files: PhotoStore) => {
  const table = makeTryoutTable(db);
  const photos = makeRecordPhotos(db, files, 'tryout_photo');

  const readPhotos = (tail: string, parameter: string | number): Promise<TryoutPhotoOnDay[]> =>
    db.query(
      `SELECT p.uuid AS id, t.uuid AS tryoutId, p.epoch_day AS epochDay, p.file_path AS fileName,
         t.label AS tryoutLabel
       FROM tryout_photo p JOIN tryout t ON t.id = p.tryout_id ${tail}`,
      [parameter],
    );

  return {
    getTryouts: (): Promise<Tryout[]> => table.read('ORDER BY start_epoch_day DESC, id DESC'),

    upsertTryout: (
      tryout: Omit<Tryout, 'id' | 'description'> & {
        readonly id?: string;
        readonly description?: string | null;
      },
    ): Promise<string> =>
      table.upsert({
        ...tryout,
        label: tryout.label.trim(),
        description: trimOrNull(tryout.description),
      }),

    /** A milestone that came from it stays as it was written, without the link. */
    deleteTryout: (id: string): Promise<void> => {
      const itsRow = '(SELECT id FROM tryout WHERE uuid = ?)';
      return photos.removeWith(`tryout_id = ${itsRow}`, [id], () =>
        inTransaction(db, async (scope) => {
          await scope.run('UPDATE milestone SET tryout_uuid = NULL WHERE tryout_uuid = ?', [id]);
          await scope.run(`DELETE FROM felt_sense WHERE tryout_id = ${itsRow}`, [id]);
          await scope.run(`DELETE FROM tryout_photo WHERE tryout_id = ${itsRow}`, [id]);
          await scope.run('DELETE FROM tryout WHERE uuid = ?', [id]);
        }),
      );
    },

    getPhotos: (tryoutId: string): Promise<TryoutPhoto[]> =>
      readPhotos('WHERE t.uuid = ? ORDER BY p.epoch_day, p.id', tryoutId),
    getPhotosOnDay: (day: EpochDay) => readPhotos('WHERE p.epoch_day = ? ORDER BY p.id', day),
    lastWriteEpochDay: (day: EpochDay) => lastDayOnOrBefore(db, 'tryout_photo', day),

    async addPhoto(tryoutId: string, epochDay: EpochDay, photo: NormalizedPhoto): Promise<string> {
      const tryout = await findRowIdByUuid(db, 'tryout', tryoutId);
      return photos.add({ tryout_id: tryout, epoch_day: epochDay }, photo);
    },
    deletePhoto: photos.remove,

    /** It worked out: the trying ends, and what was tried stays, with a milestone if wished. */
    adoptTryout: (
      tryoutId: string,
      adoption: TryoutAdoption = {},
    ): Promise<{ tryoutId: string; milestoneId?: string }> =>
      inTransaction(db, async (scope) => {
        const tryouts = makeTryoutTable(scope);
        const [tryout] = await tryouts.read('WHERE uuid = ?', [tryoutId]);
        if (!tryout) throw new Error(`unknown tryout: ${tryoutId}`);
        const endEpochDay = adoption.endEpochDay ?? todayEpochDay();
        assertRangeInOrder({ ...tryout, endEpochDay });
        await scope.run(`UPDATE tryout SET end_epoch_day = ?, ${STAMP} WHERE uuid = ?`, [
          endEpochDay,
          nowMs(),
          tryoutId,
        ]);
        if (!adoption.createMilestone) return { tryoutId };
        const milestoneId = await makeMilestonesArea(scope, files).upsertMilestone({
          name: adoption.milestoneTitle?.trim() || tryout.label,
          epochDay: adoption.milestoneEpochDay ?? endEpochDay,
          tryoutId,
        });
        return { tryoutId, milestoneId };
      }),
  };
};
