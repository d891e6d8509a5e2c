/** The dilation plan of a procedure, and the sessions that were done. */
import { lastDayOnOrBefore, makeUuidTable, type JournalDatabase } from '../tables/areaTable.ts';
import { nowMs, randomUuid, STAMP } from '../tables/recordIdentity.ts';
import { assertChanged, findRowIdByUuid } from '../tables/sqlRows.ts';
import {
  pairSessionsWithSlots,
  taperSessionsDue,
  type SessionSlot,
  type TaperPlan,
  type TaperStage,
} from './taperPlan.ts';
import type { EpochDay } from '../rules/epochDay.ts';

export interface Taper extends TaperPlan {
  readonly id: string;
  readonly procedureId: string;
}

export interface TaperSession {
  readonly id: string;
  readonly epochDay: EpochDay;
  readonly note: string;
}

/**
 * The slot is null when the day has at most one session due, and for sessions logged beyond those
 * due.
 */
export interface TaperDaySession extends TaperSession {
  readonly slot: SessionSlot | null;
}

export const makeTaperArea = (db: JournalDatabase) => {
  const sessions = makeUuidTable<Omit<TaperSession, 'id'>>(db, {
    table: 'taper_session',
    columns: { epochDay: 'epoch_day', note: 'note' },
  });

  // Gives the plan with the lowest row id, or null. The inner join swaps the numeric procedure key
  // for its uuid, and a plan whose procedure row is gone isn't found. The stages come out of their
  // JSON text unchecked.
  const getTaper = async (): Promise<Taper | null> => {
    const [row] = await db.query<{
      uuid: string;
      procedure_uuid: string;
      start_epoch_day: number;
      stages: string;
    }>(
      `SELECT t.uuid, p.uuid AS procedure_uuid, t.start_epoch_day, t.stages
       FROM taper t JOIN procedure p ON p.id = t.procedure_id ORDER BY t.id LIMIT 1`,
    );
    if (!row) return null;
    return {
      id: row.uuid,
      procedureId: row.procedure_uuid,
      startEpochDay: row.start_epoch_day,
      stages: JSON.parse(row.stages) as TaperStage[],
    };
  };

  // The order by row id matters to getDaySessions: the pairing hands out the day's places by
  // position in this list.
  const getSessionsOnDay = (day: EpochDay): Promise<TaperSession[]> =>
    sessions.read('WHERE epoch_day = ? ORDER BY id', [day]);

  return {
    getTaper,
    getSessionsOnDay,
    getSessions: (): Promise<TaperSession[]> => sessions.read('ORDER BY epoch_day, id'),
    lastWriteEpochDay: (day: EpochDay) => lastDayOnOrBefore(db, 'taper_session', day),

    async upsertTaper(taper: Omit<Taper, 'id'> & { readonly id?: string }): Promise<string> {
      const procedure = await findRowIdByUuid(db, 'procedure', taper.procedureId);
      // Both statements below take these four in this order, the time of writing last, and then
      // the uuid. A new column has to keep the two in step.
      const values = [procedure, taper.startEpochDay, JSON.stringify(taper.stages), nowMs()];
      if (taper.id !== undefined) {
        // An id that matches no row ends in assertChanged; it doesn't fall through to the insert.
        const result = await db.run(
          `UPDATE taper SET procedure_id = ?, start_epoch_day = ?, stages = ?, ${STAMP}
           WHERE uuid = ?`,
          [...values, taper.id],
        );
        assertChanged(result, `taper: ${taper.id}`);
        return taper.id;
      }
      const id = randomUuid();
      await db.run(
        `INSERT INTO taper (procedure_id, start_epoch_day, stages, updated_at, uuid)
         VALUES (?, ?, ?, ?, ?)`,
        [...values, id],
      );
      return id;
    },

    // With 3 due and 2 logged, the sessions get places 1 of 3 and 2 of 3, and the pair for the
    // third place is dropped because it has no session. Without a plan nothing is due, yet logged
    // sessions still come back, with null slots.
    async getDaySessions(day: EpochDay): Promise<TaperDaySession[]> {
      const [taper, done] = await Promise.all([getTaper(), getSessionsOnDay(day)]);
      const due = taper ? taperSessionsDue(taper, day) : 0;
      return pairSessionsWithSlots(done, due).flatMap(({ session, slot }) =>
        session ? [{ ...session, slot }] : [],
      );
    },

    // A missing note is passed on as an empty text, even with an id, so whoever edits just the day
    // has to bring the note along.
    upsertSession: (session: {
      readonly id?: string;
      readonly epochDay: EpochDay;
      readonly note?: string;
    }): Promise<string> => sessions.upsert({ ...session, note: session.note ?? '' }),
    deleteSession: sessions.delete,
  };
};
