/**
 * Appointments, and waits for one: an appointment without a day. One that belongs to a procedure is a
 * consult.
 */
import {
  assertValidCost,
  costColumns,
  costFromRow,
  NO_COST,
  normalizeCost,
  type Cost,
  type CostRow,
} from '../rules/cost.ts';
import { makeUuidTable, type JournalDatabase } from '../tables/areaTable.ts';
import { nowMs, randomUuid, STAMP } from '../tables/recordIdentity.ts';
import { areaShows } from '../tables/hiddenAreas.ts';
import { assertChanged } from '../tables/sqlRows.ts';
import { isClockTime, isOneOf, trimOrNull } from '../tables/validation.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { SqlParameters } from '../sqlite/driver.ts';

/**
 * All ids here are uuids; the row numbers that join the tables stay inside the queries.
 */
export interface Appointment {
  readonly id: string;
  /** Null while it is waited for. */
  readonly epochDay: EpochDay | null;
  readonly procedureId: string | null;
  readonly kind: string | null;
  readonly place: string | null;
  readonly note: string | null;
  readonly referredEpochDay: EpochDay | null;
  /** "HH:MM"; a wait has none. */
  readonly time: string | null;
  readonly providerId: string | null;
  readonly cost: Cost;
}

export type DatedAppointment = Appointment & { readonly epochDay: EpochDay };

/**
 * The day has to be given, if only as null, so that nobody makes a wait by forgetting it. Whatever
 * else is left out is stored as empty, on an update too: to change one field, pass the others
 * along.
 */
export type AppointmentUpsert = Pick<Appointment, 'epochDay'> &
  Partial<Omit<Appointment, 'epochDay' | 'cost'>> & { readonly cost?: Partial<Cost> | null };

/**
 * A dated note on how a wait goes on; `appointmentId` is the uuid of that appointment.
 */
export interface AppointmentStatusUpdate {
  readonly id: string;
  readonly appointmentId: string;
  readonly epochDay: EpochDay;
  readonly status: string;
}

export const PROVIDER_COMPETENCE = ['good', 'mixed', 'poor'] as const;
export type ProviderCompetence = (typeof PROVIDER_COMPETENCE)[number];

export interface Provider {
  readonly id: string;
  readonly name: string;
  readonly contact: string | null;
  readonly competence: ProviderCompetence | null;
  readonly impressions: string | null;
}

/**
 * One appointment can give several records for the same day, for example when the referral and the
 * visit fall together. `id` is then the same for both, as it is the appointment's own; only a
 * 'status' record has the id of its status update.
 */
export interface AppointmentDayRecord {
  readonly id: string;
  readonly event: 'visit' | 'referred' | 'status';
  readonly status: string | null;
  readonly kind: string | null;
  readonly place: string | null;
  readonly time: string | null;
  /** Null for whoever hides the surgeries, too; so is its name. */
  readonly procedureId: string | null;
  readonly procedureName: string | null;
  readonly appointmentId: string;
}

export interface Consult {
  readonly id: string;
  readonly epochDay: EpochDay;
}

interface AppointmentRow extends CostRow {
  readonly uuid: string;
  readonly epoch_day: number | null;
  readonly procedure_uuid: string | null;
  readonly kind: string | null;
  readonly place: string | null;
  readonly note: string | null;
  readonly referred_epoch_day: number | null;
  readonly time_of_day: string | null;
  readonly provider_uuid: string | null;
}

const toAppointment = (row: AppointmentRow): Appointment => ({
  id: row.uuid,
  epochDay: row.epoch_day,
  procedureId: row.procedure_uuid,
  kind: row.kind,
  place: row.place,
  note: row.note,
  referredEpochDay: row.referred_epoch_day,
  time: row.time_of_day,
  providerId: row.provider_uuid,
  cost: costFromRow(row),
});

/**
 * Used for reading and for writing: a value outside the list becomes null and doesn't throw.
 */
const providerCompetence = (value: unknown) => (isOneOf(PROVIDER_COMPETENCE, value) ? value : null);

/** Everything of a day that has to do with appointments, in this order. */
const DAY_EVENTS = `
  SELECT 0 AS rank, a.id AS row, a.uuid AS id, 'visit' AS event, NULL AS status, a.id AS owner
  FROM appointment a WHERE a.epoch_day = ?1
  UNION ALL
  SELECT 1, a.id, a.uuid, 'referred', NULL, a.id FROM appointment a WHERE a.referred_epoch_day = ?1
  UNION ALL
  SELECT 2, s.id, s.uuid, 'status', s.status, s.appointment_id
  FROM appointment_status s WHERE s.epoch_day = ?1`;

export const makeAppointmentsArea = (db: JournalDatabase) => {
  // `tail` becomes part of the SQL and may use the aliases a, p and d; values belong in
  // `parameters`. The joins are LEFT so that an appointment without a procedure or provider still
  // comes back.
  const readAppointments = async (tail: string, parameters: SqlParameters = []) => {
    const rows = await db.query<AppointmentRow>(
      `SELECT a.uuid, a.epoch_day, p.uuid AS procedure_uuid, a.kind, a.place, a.note,
         a.referred_epoch_day, a.time_of_day, d.uuid AS provider_uuid, a.cost_amount,
         a.cost_currency, a.cost_refunded
       FROM appointment a LEFT JOIN procedure p ON p.id = a.procedure_id
         LEFT JOIN provider d ON d.id = a.provider_id ${tail}`,
      parameters,
    );
    return rows.map(toAppointment);
  };
  // The condition on the day is what makes the cast true. As WHERE is already there, `tail` has to
  // go on with AND or ORDER BY.
  const readDated = (tail: string, parameters: SqlParameters = []) =>
    readAppointments(`WHERE a.epoch_day IS NOT NULL ${tail}`, parameters) as Promise<
      DatedAppointment[]
    >;

  /** The row of what an appointment names; null where it names nothing. */
  const findNamed = async (table: 'procedure' | 'provider', uuid?: string | null) => {
    // Undefined, null and an empty string all mean that nothing is named. A uuid without a row
    // throws, so a link is never dropped silently.
    if (!uuid) return null;
    const [row] = await db.query<{ id: number }>(`SELECT id FROM ${table} WHERE uuid = ?`, [uuid]);
    if (!row) throw new Error(`unknown ${table}: ${uuid}`);
    return row.id;
  };

  const providers = makeUuidTable<Omit<Provider, 'id'>>(db, {
    table: 'provider',
    columns: {
      name: 'name',
      contact: 'contact',
      competence: {
        names: ['competence'],
        // Written as it comes, because `upsertProvider` has already turned unknown values into
        // null.
        write: (value) => [value],
        read: (row) => providerCompetence(row.competence),
      },
      impressions: 'impressions',
    },
    // The name arrives trimmed from `upsertProvider`, so one made of spaces is refused as well.
    guard({ name }) {
      if (!name) throw new Error('a provider needs a name');
    },
  });

  return {
    getAppointments: () => readDated('ORDER BY a.epoch_day, a.time_of_day NULLS LAST, a.id'),
    // `IS NULL` gives 0 or 1, so waits with a day of referral come first, the oldest at the top,
    // and those without one follow.
    getWaiting: () =>
      readAppointments(
        `WHERE a.epoch_day IS NULL
         ORDER BY a.referred_epoch_day IS NULL, a.referred_epoch_day, a.id`,
      ),
    // Undefined for an unknown id, and also for a wait, which `readDated` leaves out.
    getAppointment: async (id: string): Promise<DatedAppointment | undefined> =>
      (await readDated('AND a.uuid = ?', [id]))[0],

    // With an id it updates that appointment, without one it makes a new one; either way the id is
    // returned. The checks of time and cost come before any query, so a refused appointment
    // changes nothing.
    async upsertAppointment(given: AppointmentUpsert): Promise<string> {
      // An empty string, as a cleared field may give, counts as no time.
      const time = given.time || null;
      if (time !== null && !isClockTime(time)) throw new Error(`not a time of day: ${time}`);
      if (time !== null && given.epochDay === null) {
        throw new Error('a wait with no day has no time');
      }
      const cost = normalizeCost(given.cost ?? NO_COST);
      assertValidCost(cost);
      // Both statements below take these values by position: eight fields, three of the cost, then
      // the time of the change. The uuid is added last, which makes 13. A new column has to go to
      // the same place in the list and in both statements.
      const values = [
        await findNamed('procedure', given.procedureId),
        given.epochDay,
        trimOrNull(given.kind),
        trimOrNull(given.place),
        trimOrNull(given.note),
        given.referredEpochDay ?? null,
        time,
        await findNamed('provider', given.providerId),
        ...costColumns(cost),
        nowMs(),
      ];
      if (given.id !== undefined) {
        const result = await db.run(
          `UPDATE appointment SET procedure_id = ?, epoch_day = ?, kind = ?, place = ?, note = ?,
             referred_epoch_day = ?, time_of_day = ?, provider_id = ?, cost_amount = ?,
             cost_currency = ?, cost_refunded = ?, ${STAMP} WHERE uuid = ?`,
          [...values, given.id],
        );
        // SQL sees no error in an UPDATE that finds no row, so the result has to be checked.
        assertChanged(result, `appointment: ${given.id}`);
        return given.id;
      }
      const id = randomUuid();
      await db.run(
        `INSERT INTO appointment (procedure_id, epoch_day, kind, place, note, referred_epoch_day,
           time_of_day, provider_id, cost_amount, cost_currency, cost_refunded, updated_at, uuid)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
        [...values, id],
      );
      return id;
    },

    async deleteAppointment(id: string) {
      await db.run('DELETE FROM appointment WHERE uuid = ?', [id]);
    },

    /** What the person has typed so far, the most usual first. */
    async getKinds(): Promise<string[]> {
      // Kinds that are null or only spaces don't count. Equally frequent ones are sorted by name,
      // so the order stays stable.
      const rows = await db.query<{ kind: string }>(
        `SELECT kind FROM appointment WHERE trim(coalesce(kind, '')) <> ''
         GROUP BY kind ORDER BY count(*) DESC, kind`,
      );
      return rows.map(({ kind }) => kind);
    },

    // Visits come first, then referrals, then status updates, each by time with untimed ones last.
    // Whether procedures show is part of the join and not of a WHERE: hiding them empties the two
    // procedure columns but keeps the record. `DAY_EVENTS` uses ?1 three times, so the day is
    // passed once.
    getDayRecords: (day: EpochDay): Promise<AppointmentDayRecord[]> =>
      db.query(
        `SELECT e.id, e.event, e.status, a.kind, a.place, a.time_of_day AS time,
           p.uuid AS procedureId, p.name AS procedureName, a.uuid AS appointmentId
         FROM (${DAY_EVENTS}) e JOIN appointment a ON a.id = e.owner
           LEFT JOIN procedure p ON p.id = a.procedure_id AND ${areaShows('procedures')}
         ORDER BY e.rank, a.time_of_day NULLS LAST, e.row`,
        [day],
      ),

    // The latest day up to and including `day` with a visit, a referral or a status update. Waits
    // add a null day, which the comparison drops.
    async lastWriteEpochDay(day: EpochDay): Promise<EpochDay | null> {
      const [row] = await db.query<{ day: number | null }>(
        `SELECT max(day) AS day FROM (
           SELECT epoch_day AS day FROM appointment
           UNION ALL SELECT referred_epoch_day FROM appointment
           UNION ALL SELECT epoch_day FROM appointment_status) WHERE day <= ?`,
        [day],
      );
      // `max` without GROUP BY gives exactly one row even if nothing matches, so `row` is there
      // and its day is null.
      return row.day;
    },

    // Only appointments with a procedure and a day; the condition on p.id is what allows
    // `procedureId!`. Grouping keeps the order of the query, so each list runs from the earliest
    // day to the latest.
    async consultsByProcedure(): Promise<Map<string, Consult[]>> {
      const consults = await readDated('AND p.id IS NOT NULL ORDER BY a.epoch_day, a.id');
      const byProcedure = Map.groupBy(consults, ({ procedureId }) => procedureId!);
      return new Map(
        [...byProcedure].map(([procedure, list]) => [
          procedure,
          list.map(({ id, epochDay }) => ({ id, epochDay })),
        ]),
      );
    },

    // How a wait goes on

    getStatusUpdates: (): Promise<AppointmentStatusUpdate[]> =>
      db.query(
        `SELECT s.uuid AS id, a.uuid AS appointmentId, s.epoch_day AS epochDay, s.status
         FROM appointment_status s JOIN appointment a ON a.id = s.appointment_id
         ORDER BY s.epoch_day, s.id`,
      ),

    // The INSERT takes the appointment's row id from a SELECT. An unknown uuid selects nothing, so
    // no row is added, and the check of the result is what notices it.
    async addStatusUpdate(update: Omit<AppointmentStatusUpdate, 'id'>): Promise<string> {
      const status = update.status.trim();
      if (!status) throw new Error('a status update needs text');
      const id = randomUuid();
      const result = await db.run(
        `INSERT INTO appointment_status (uuid, appointment_id, epoch_day, status, updated_at)
         SELECT ?, id, ?, ?, ? FROM appointment WHERE uuid = ?`,
        [id, update.epochDay, status, nowMs(), update.appointmentId],
      );
      assertChanged(result, `appointment: ${update.appointmentId}`);
      return id;
    },

    async deleteStatusUpdate(id: string) {
      await db.run('DELETE FROM appointment_status WHERE uuid = ?', [id]);
    },

    // Who the person saw

    getProviders: (): Promise<Provider[]> => providers.read('ORDER BY name COLLATE NOCASE, id'),

    // Fields that are left out are passed on as null, so an update needs the whole provider and
    // not just the change.
    upsertProvider: (
      provider: Pick<Provider, 'name'> & Partial<Omit<Provider, 'name'>>,
    ): Promise<string> =>
      providers.upsert({
        id: provider.id,
        name: provider.name.trim(),
        contact: trimOrNull(provider.contact),
        competence: providerCompetence(provider.competence),
        impressions: trimOrNull(provider.impressions),
      }),

    deleteProvider: providers.delete,
  };
};

export type AppointmentsArea = ReturnType<typeof makeAppointmentsArea>;
