/** Records of other areas that one save of an entry can carry, written in the same transaction. */
import { timestampOfDayAndTime, todayEpochDay, type EpochDay } from '../rules/epochDay.ts';
import { assertCycleEventKind } from '../health/cycleEventKinds.ts';
import { assertEffectTypes } from '../health/personalEffects.ts';
import { writeNotes } from '../health/surgeryNotes.ts';
import { storePhotoFiles, type NormalizedPhoto } from '../photos/mediaRows.ts';
import { nowMs, randomUuid } from '../tables/recordIdentity.ts';
import { findRowIdByUuid } from '../tables/sqlRows.ts';
import { assertMood } from '../tables/validation.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';
import type { DosesArea } from '../care/doses/doses.ts';
import type { DoseUpsert } from '../care/doses/writeDose.ts';
import type { PhotoStore } from '../photos/photoStore.ts';
import type { TransactionScope } from '../sqlite/driver.ts';

/**
 * A dose may come without time or route, which are filled in when it is written. `dueTime` matters
 * only if there is no timestamp.
 */
export type DoseLog = Omit<DoseUpsert, 'timestamp' | 'route'> &
  Partial<Pick<DoseUpsert, 'timestamp' | 'route'>> & { readonly dueTime?: string };

export interface EntrySideRecords {
  /**
   * Its own day, if given, goes before the day of the entry.
   */
  readonly tryoutFeltSense?: {
    readonly tryoutId: string;
    readonly mood: number;
    readonly note?: string | null;
    readonly epochDay?: EpochDay;
  };
  /** Several where the day has a dose of more than one drug. */
  readonly doseLog?: DoseLog | readonly DoseLog[];
  readonly procedureRecovery?: {
    readonly procedureId: string;
    readonly photo?: NormalizedPhoto;
    readonly notes?: string;
  };
  readonly effectMarkers?: readonly {
    readonly effect: string;
    readonly firstNoticedEpochDay?: EpochDay;
  }[];
  readonly cycleEvent?: { readonly kind: string; readonly epochDay?: EpochDay };
}

/**
 * Today's dose is taken now, whenever the entry was begun. One of another day was most likely taken when it
 * was due: a blood test may be timed by it.
 */
const doseTimestampOn = (day: EpochDay, dueTime = '12:00') =>
  day === todayEpochDay() ? nowMs() : timestampOfDayAndTime(day, dueTime);

/**
 * Takes the database as an argument so that the doses can be written through the transaction's
 * scope and not beside it.
 */
type MakeDosesArea = (db: JournalDatabase) => Pick<DosesArea, 'upsertDose'>;

/** Makes all checks and stores the files; what it gives back writes the rows. */
export const prepareSideRecords = async (
  db: JournalDatabase,
  files: PhotoStore,
  makeDoses: MakeDosesArea,
  input: EntrySideRecords,
) => {
  const { tryoutFeltSense, doseLog, procedureRecovery, effectMarkers = [], cycleEvent } = input;
  // Comes first because it needs neither the database nor a file.
  if (tryoutFeltSense) assertMood(tryoutFeltSense.mood);
  // Public ids are turned into row ids here, ahead of the transaction, and the function given back
  // uses them for its inserts.
  const tryoutRowId =
    tryoutFeltSense && (await findRowIdByUuid(db, 'tryout', tryoutFeltSense.tryoutId));
  const procedureRowId =
    procedureRecovery && (await findRowIdByUuid(db, 'procedure', procedureRecovery.procedureId));
  if (effectMarkers.length > 0) {
    await assertEffectTypes(
      db,
      effectMarkers.map(({ effect }) => effect),
    );
  }
  // Stored last, so that an error in the steps above leaves no photo file behind.
  const recoveryPhoto =
    procedureRecovery?.photo && (await storePhotoFiles(files, procedureRecovery.photo));

  // The day is handed over only now, and it serves the records that name none of their own.
  return async (scope: TransactionScope, epochDay: EpochDay) => {
    // Read once, so the rows inserted directly below share one time of change.
    const now = nowMs();
    if (tryoutFeltSense) {
      await scope.run(
        `INSERT INTO felt_sense (uuid, tryout_id, epoch_day, mood, note, updated_at)
         VALUES (?, ?, ?, ?, ?, ?)`,
        [
          randomUuid(),
          tryoutRowId!,
          tryoutFeltSense.epochDay ?? epochDay,
          tryoutFeltSense.mood,
          tryoutFeltSense.note ?? null,
          now,
        ],
      );
    }
    // Brings the three shapes to one list: nothing becomes `[]`, a single dose `[dose]`, and a
    // list stays as it is.
    for (const dose of [doseLog ?? []].flat()) {
      // A given timestamp wins. Otherwise a dose due at 08:00 gets the present time if the entry
      // is of today, and 08:00 of the entry's day if not; without a due time that is noon.
      // `source` stands after the spread, so the input can't change it.
      await makeDoses(scope).upsertDose({
        ...dose,
        timestamp: dose.timestamp ?? doseTimestampOn(epochDay, dose.dueTime),
        route: dose.route ?? 'oral',
        source: 'person',
      });
    }
    // The row takes over the id that the stored photo already has, where the other inserts here
    // make a new one.
    if (recoveryPhoto) {
      await scope.run(
        `INSERT INTO procedure_photo (uuid, procedure_id, epoch_day, file_path, updated_at)
         VALUES (?, ?, ?, ?, ?)`,
        [recoveryPhoto.id, procedureRowId!, epochDay, recoveryPhoto.fileName, now],
      );
    }
    // Blank notes are skipped. Others go below what is there: `a` followed by `b` becomes two
    // lines, and the earlier text is kept.
    if (procedureRecovery?.notes?.trim()) {
      const { procedureId, notes } = procedureRecovery;
      await writeNotes(scope, procedureId, (before) => (before ? `${before}\n${notes}` : notes));
    }
    // The conflict rule also covers an effect named twice in one save: the first one stays.
    for (const { effect, firstNoticedEpochDay } of effectMarkers) {
      // An effect noticed before keeps its day.
      await scope.run(
        `INSERT INTO personal_effect (uuid, effect, first_noticed_epoch_day, updated_at)
         VALUES (?, ?, ?, ?) ON CONFLICT (effect) DO NOTHING`,
        [randomUuid(), effect, firstNoticedEpochDay ?? epochDay, now],
      );
    }
    if (cycleEvent) {
      assertCycleEventKind(cycleEvent.kind);
      // Another entry of the day may tell the same again.
      await scope.run(
        `INSERT INTO cycle_event (uuid, epoch_day, kind, updated_at) SELECT ?1, ?2, ?3, ?4
         WHERE NOT EXISTS (SELECT 1 FROM cycle_event WHERE epoch_day = ?2 AND kind = ?3)`,
        [randomUuid(), cycleEvent.epochDay ?? epochDay, cycleEvent.kind, now],
      );
    }
  };
};
