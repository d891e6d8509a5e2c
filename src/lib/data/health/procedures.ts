/** Surgeries and other procedures, with their consults, recovery photos, checklist and milestone. */
import { makeRecordPhotos } from '../photos/recordPhotos.ts';
import {
  assertValidCost,
  costColumns,
  costFromRow,
  NO_COST,
  normalizeCost,
  type Cost,
  type CostRow,
} from '../rules/cost.ts';
import { todayEpochDay, type EpochDay } from '../rules/epochDay.ts';
import { inTransaction, type JournalDatabase } from '../tables/areaTable.ts';
import { nowMs, randomUuid, STAMP } from '../tables/recordIdentity.ts';
import { assertChanged, sqlFlag } from '../tables/sqlRows.ts';
import { unlinkDocuments } from '../transition/documents.ts';
import { makeMilestonesArea, type MilestonesArea } from '../transition/milestones.ts';
import { makeChecklistsArea, type ChecklistOwner } from './checklists.ts';
import { notesKey, writeNotes } from './surgeryNotes.ts';
import type { AppointmentsArea, Consult } from './appointments.ts';
import type { NormalizedPhoto } from '../photos/mediaRows.ts';
import type { PhotoStore } from '../photos/photoStore.ts';

export interface Procedure {
  readonly id: string;
  readonly name: string;
  readonly surgeryEpochDay: EpochDay | null;
  readonly notes: string;
  readonly kind: string;
  /** The person dilates after this one, although its kind doesn't say so. */
  readonly dilationOptIn: boolean;
  readonly archived: boolean;
  readonly cost: Cost;
  readonly consults: readonly Consult[];
}

/**
 * The name is needed for each save, also of a known procedure. Consults can't be given, as they
 * are appointments and are saved there.
 */
export type ProcedureUpsert = Pick<Procedure, 'name'> &
  Partial<Omit<Procedure, 'name' | 'cost' | 'consults'>> & { readonly cost?: Partial<Cost> | null };

export interface ProcedurePhoto {
  readonly id: string;
  readonly procedureId: string;
  readonly epochDay: EpochDay;
  readonly fileName: string;
}

/**
 * The row as SQLite gives it, with flags as numbers. The columns of the cost come from CostRow, so
 * that costFromRow can read them.
 */
interface ProcedureRow extends CostRow {
  readonly uuid: string;
  readonly name: string;
  readonly surgery_epoch_day: number | null;
  readonly notes: string;
  readonly kind: string;
  readonly dilation_opt_in: number;
  readonly archived: number;
}

/** Under this owner a procedure keeps its checklist. */
export const procedureChecklistOwner = (id: string): ChecklistOwner => ({ kind: 'procedure', id });

/**
 * The other areas are handed in for plain reads and writes. Where several writes must succeed or
 * fail together, a method makes an area of its own on the transaction's scope instead, because the
 * ones handed in aren't bound to that scope.
 */
export const makeProceduresArea = (
  db: JournalDatabase,
  files: PhotoStore,
  checklists: Pick<
    ReturnType<typeof makeChecklistsArea>,
    'getChecklistByOwner' | 'addToOwnedChecklist'
  >,
  milestones: Pick<MilestonesArea, 'getMilestones'>,
  appointments: Pick<
    AppointmentsArea,
    'consultsByProcedure' | 'upsertAppointment' | 'deleteAppointment'
  >,
) => {
  const photos = makeRecordPhotos(db, files, 'procedure_photo');

  // Outside this area a procedure is known by its UUID, while photos refer to the number of its
  // row. An unknown UUID throws, so callers read this first and stop before they write anything.
  const readRow = async (id: string) => {
    const [row] = await db.query<{ id: number; name: string; surgery_epoch_day: number | null }>(
      'SELECT id, name, surgery_epoch_day FROM procedure WHERE uuid = ?',
      [id],
    );
    if (!row) throw new Error(`unknown procedure: ${id}`);
    return row;
  };

  // The aliases match the fields of ProcedurePhoto, so the rows need no mapping. The condition
  // becomes part of the SQL and must be fixed text.
  const readPhotos = (
    where: string,
    parameters: readonly string[] = [],
  ): Promise<ProcedurePhoto[]> =>
    db.query(
      `SELECT f.uuid AS id, p.uuid AS procedureId, f.epoch_day AS epochDay, f.file_path AS fileName
       FROM procedure_photo f JOIN procedure p ON p.id = f.procedure_id ${where}
       ORDER BY f.epoch_day, f.id`,
      parameters,
    );

  // The area is a parameter so that the same search can run inside a transaction, where it has to
  // see what that transaction sees.
  const findMilestone = async (area: typeof milestones, procedureId: string) =>
    (await area.getMilestones()).find((milestone) => milestone.procedureId === procedureId);

  return {
    async getSurgeryDaysInRange(from: EpochDay, to: EpochDay): Promise<EpochDay[]> {
      // Procedures on the same day give one day, both ends count, and those without a day drop
      // out, since BETWEEN is never true for null.
      const rows = await db.query<{ day: number }>(
        `SELECT DISTINCT surgery_epoch_day AS day FROM procedure
         WHERE surgery_epoch_day BETWEEN ? AND ? ORDER BY day`,
        [from, to],
      );
      return rows.map(({ day }) => day);
    },

    async getProcedures(): Promise<Procedure[]> {
      // All consults are read at once and then looked up by UUID, instead of with a query for each
      // procedure. The sort puts procedures without a day last, because IS NULL gives 0 for those
      // that have one and 1 for the others.
      const [rows, consults] = await Promise.all([
        db.query<ProcedureRow>(
          `SELECT uuid, name, surgery_epoch_day, notes, kind, dilation_opt_in, archived,
             cost_amount, cost_currency, cost_refunded
           FROM procedure ORDER BY surgery_epoch_day IS NULL, surgery_epoch_day, id`,
        ),
        appointments.consultsByProcedure(),
      ]);
      return rows.map((row) => ({
        id: row.uuid,
        name: row.name,
        surgeryEpochDay: row.surgery_epoch_day,
        notes: row.notes,
        kind: row.kind,
        dilationOptIn: sqlFlag(row.dilation_opt_in),
        archived: sqlFlag(row.archived),
        cost: costFromRow(row),
        consults: consults.get(row.uuid) ?? [],
      }));
    },

    /** Notes have a way of their own to be saved; what isn't given stays. */
    async upsertProcedure(given: ProcedureUpsert): Promise<string> {
      // A cost of null counts as not given, like a missing one. To clear an amount, a caller
      // passes a cost whose amount is null.
      const cost = given.cost ? normalizeCost(given.cost) : undefined;
      if (cost) assertValidCost(cost);
      // These defaults hold for an update as well: a caller who wants to keep the day, the kind or
      // the opt-in passes them again.
      const { name, surgeryEpochDay = null, kind = 'custom', dilationOptIn = false } = given;
      // Both statements below begin with these five columns in this order, the time being the last
      // of them. A new value here must be added to both.
      const values = [name, surgeryEpochDay, kind, dilationOptIn ? 1 : 0, nowMs()];
      if (given.id !== undefined) {
        // An empty list means not given, which is different from false: only then is the column
        // left out of the UPDATE.
        const archived = given.archived === undefined ? [] : [given.archived ? 1 : 0];
        // The optional parts of the SQL and of the values must appear together and in the same
        // order. With archived but no cost there are seven placeholders: the five values, the flag
        // and the id.
        const result = await db.run(
          `UPDATE procedure SET name = ?, surgery_epoch_day = ?, kind = ?, dilation_opt_in = ?,
             ${STAMP} ${archived.length > 0 ? ', archived = ?' : ''}
             ${cost ? ', cost_amount = ?, cost_currency = ?, cost_refunded = ?' : ''}
           WHERE uuid = ?`,
          [...values, ...archived, ...(cost ? costColumns(cost) : []), given.id],
        );
        // An id that no procedure has changes no row, and must not be returned as if it had been
        // saved.
        assertChanged(result, `procedure: ${given.id}`);
        return given.id;
      }
      const id = randomUuid();
      // The UUID comes last to follow the order of the values: five shared ones, notes, the flag,
      // three for the cost and the id make eleven.
      await db.run(
        `INSERT INTO procedure (name, surgery_epoch_day, kind, dilation_opt_in, updated_at, notes,
           archived, cost_amount, cost_currency, cost_refunded, uuid)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
        [...values, given.notes ?? '', given.archived ? 1 : 0, ...costColumns(cost ?? NO_COST), id],
      );
      return id;
    },

    setNotes: (id: string, notes: string): Promise<void> =>
      inTransaction(db, (scope) => writeNotes(scope, id, () => notes)),

    /** Its milestone and its documents stay as they were written, without the link. */
    deleteProcedure: (id: string): Promise<void> =>
      photos.removeWith('procedure_id = (SELECT id FROM procedure WHERE uuid = ?)', [id], () =>
        inTransaction(db, async (scope) => {
          await scope.run('UPDATE milestone SET procedure_uuid = NULL WHERE procedure_uuid = ?', [
            id,
          ]);
          await unlinkDocuments(scope, 'procedure', id);
          // The deletion must be the later one, also if a clock that was ahead has dated the last note.
          await scope.run(
            `UPDATE procedure SET updated_at = max(updated_at, deleted_at) FROM deletion
             WHERE uuid = ? AND tbl = 'procedure' AND row_key = ?`,
            [id, notesKey(id)],
          );
          // Comes after the UPDATE above, which needs the row to be there still.
          await scope.run('DELETE FROM procedure WHERE uuid = ?', [id]);
          // Made on the scope, so that the checklist goes in the same transaction as the
          // procedure. It is found by its owner, which is only a kind and an id and doesn't need
          // the procedure's row.
          const lists = makeChecklistsArea(scope);
          const list = await lists.getChecklistByOwner(procedureChecklistOwner(id));
          if (list) await lists.deleteChecklist(list.id);
        }),
      ),

    async lastWriteEpochDay(day: EpochDay): Promise<EpochDay | null> {
      // Looks at consults and recovery photos, not at the day of surgery. Consults still without a
      // day drop out, as a comparison with null is never true. An aggregate without groups gives
      // one row even if nothing matches, so the row is there and its day is null.
      const [row] = await db.query<{ day: number | null }>(
        `SELECT max(day) AS day FROM (
           SELECT epoch_day AS day FROM appointment WHERE procedure_id IS NOT NULL
           UNION ALL SELECT epoch_day FROM procedure_photo) WHERE day <= ?`,
        [day],
      );
      return row.day;
    },

    // A consult is an appointment that has a procedure, so it is kept by that area and also
    // deleted there.
    addConsult: (procedureId: string, epochDay: EpochDay): Promise<string> =>
      appointments.upsertAppointment({ procedureId, epochDay }),
    deleteConsult: (id: string): Promise<void> => appointments.deleteAppointment(id),

    // Recovery photos

    getPhotos: (procedureId: string) => readPhotos('WHERE p.uuid = ?', [procedureId]),
    // A procedure without photos has no entry in the map, not an empty list. Within an entry the
    // photos stay sorted by day.
    photosByProcedure: async (): Promise<Map<string, ProcedurePhoto[]>> =>
      Map.groupBy(await readPhotos(''), ({ procedureId }) => procedureId),

    getDayRecords: (
      day: EpochDay,
    ): Promise<{ id: string; fileName: string; procedureId: string; procedureName: string }[]> =>
      db.query(
        `SELECT f.uuid AS id, f.file_path AS fileName, p.uuid AS procedureId,
           p.name AS procedureName
         FROM procedure_photo f JOIN procedure p ON p.id = f.procedure_id
         WHERE f.epoch_day = ? ORDER BY f.id`,
        [day],
      ),

    async addPhoto(procedureId: string, epochDay: EpochDay, photo: NormalizedPhoto) {
      // The photo's row needs the number, not the UUID. An unknown procedure fails here, before
      // the photo is stored.
      const { id } = await readRow(procedureId);
      return photos.add({ procedure_id: id, epoch_day: epochDay }, photo);
    },
    deletePhoto: photos.remove,

    // What belongs to it elsewhere

    getChecklist: (procedureId: string) =>
      checklists.getChecklistByOwner(procedureChecklistOwner(procedureId)),

    async addChecklistItem(procedureId: string, text: string) {
      // Read only for its error: without it, an item could start a checklist for a procedure that
      // doesn't exist.
      await readRow(procedureId);
      return checklists.addToOwnedChecklist(procedureChecklistOwner(procedureId), text);
    },

    async getMilestone(procedureId: string) {
      const found = await findMilestone(milestones, procedureId);
      if (!found) return null;
      // Takes only these fields from the milestone. The procedure's id is the one asked for, which
      // is what the search compared.
      const { id, name, epochDay, description, templateKey, photo } = found;
      return { id, name, epochDay, description, templateKey, procedureId, photo };
    },

    /** Found or made in one transaction: of two quick taps the second finds the first's. */
    async recordSurgeryMilestone(
      procedureId: string,
      { name, epochDay }: { name?: string; epochDay?: EpochDay } = {},
    ): Promise<string> {
      const procedure = await readRow(procedureId);
      return inTransaction(db, async (scope) => {
        const area = makeMilestonesArea(scope, files);
        // With the id of a found milestone this is an update, without one a new record. A blank
        // name falls back to the procedure's, also when the milestone had another name before. The
        // day is the given one, else the day of surgery, else today; since only null and undefined
        // are passed over, a day of 0 counts as given.
        return area.upsertMilestone({
          id: (await findMilestone(area, procedureId))?.id,
          name: name?.trim() || procedure.name,
          epochDay: epochDay ?? procedure.surgery_epoch_day ?? todayEpochDay(),
          templateKey: 'surgery',
          procedureId,
        });
      });
    },
  };
};
