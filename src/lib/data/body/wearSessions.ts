/** How long a binder, a gaff or compression was worn, each session with its own reminder if wished. */
import { makeRemindersArea } from '../care/reminders.ts';
import { epochDayOfTimestamp, startOfDayTimestamp, type EpochDay } from '../rules/epochDay.ts';
import { WEAR_REMINDER_SOURCE_PREFIX, wearReminderSource } from '../rules/reminderRules.ts';
import { wearReminderAt, type WearSession } from '../rules/wearing.ts';
import {
  inTransaction,
  makeUuidTable,
  NOTHING_WRITTEN,
  type JournalDatabase,
} from '../tables/areaTable.ts';
import { readPrefRow, writePrefRow } from '../tables/prefRows.ts';
import { trimOrNull } from '../tables/validation.ts';

export type WearSessionUpsert = Omit<WearSession, 'id' | 'note'> & {
  readonly id?: string;
  readonly note?: string | null;
  /** Null takes the reminder away; left out, it stays as it is. */
  readonly reminderHoursAfterStart?: number | null;
  readonly reminderTitle?: string;
};

const makeWearTable = (db: JournalDatabase) =>
  makeUuidTable<Omit<WearSession, 'id'>>(db, {
    table: 'wear_session',
    columns: {
      kind: 'kind',
      startTimestamp: 'start_timestamp',
      durationMs: 'duration_ms',
      note: 'note',
    },
  });

const NEWEST = 'ORDER BY start_timestamp DESC, id DESC LIMIT 1';

export const makeWearSessionsArea = (db: JournalDatabase) => {
  const table = makeWearTable(db);
  const readNewest = async (where = ''): Promise<WearSession | undefined> =>
    (await table.read(`${where} ${NEWEST}`))[0];

  return {
    getSessions: (from: EpochDay, to: EpochDay): Promise<WearSession[]> =>
      table.read(
        'WHERE start_timestamp >= ? AND start_timestamp < ? ORDER BY start_timestamp, id',
        [startOfDayTimestamp(from), startOfDayTimestamp(to + 1)],
      ),
    getRunningSession: async () => (await readNewest('WHERE duration_ms IS NULL')) ?? null,
    latestKind: async () => (await readNewest())?.kind ?? null,

    async lastWriteEpochDay(day: EpochDay): Promise<EpochDay | null> {
      const [row] = await db.query<{ last: number | null }>(
        'SELECT max(start_timestamp) AS last FROM wear_session WHERE start_timestamp < ?',
        [startOfDayTimestamp(day + 1)],
      );
      return row.last === null ? null : epochDayOfTimestamp(row.last);
    },

    upsertSession: (given: WearSessionUpsert): Promise<string> =>
      inTransaction(db, async (scope) => {
        const id = await makeWearTable(scope).upsert({ ...given, note: trimOrNull(given.note) });
        await keepReminder(scope, id, given);
        return id;
      }),

    /**
     * Reminders ring by the clocks of the place. After a flight, the reminder of the running session
     * moves, so that it still comes as many hours after the start. Reminders of sessions that have
     * ended, perhaps on another device, are deleted.
     */
    keepReminderHours: (): Promise<void | typeof NOTHING_WRITTEN> =>
      inTransaction(db, async (scope) => {
        const { changes } = await scope.run(
          `DELETE FROM reminder WHERE auto_source GLOB '${WEAR_REMINDER_SOURCE_PREFIX}*'
             AND auto_source NOT IN
               (SELECT ? || uuid FROM wear_session WHERE duration_ms IS NULL)`,
          [WEAR_REMINDER_SOURCE_PREFIX],
        );
        const unmoved = changes > 0 ? undefined : NOTHING_WRITTEN;
        const wished = await readReminderHours(scope);
        const [session] = wished
          ? await makeWearTable(scope).read('WHERE uuid = ? AND duration_ms IS NULL', [wished.id])
          : [];
        const reminder = session && (await findReminder(scope, session.id));
        if (!reminder) return unmoved;
        const due = wearReminderAt(session.startTimestamp, wished!.hours);
        if (reminder.epochDay === due.epochDay && reminder.time === due.time) {
          return unmoved;
        }
        const autoSource = wearReminderSource(session.id);
        await makeRemindersArea(scope).upsertReminder({ ...reminder, ...due, autoSource });
        return undefined;
      }),

    /** Together: an alarm for a session that is gone would ring for nothing. */
    deleteSession: (id: string): Promise<void> =>
      inTransaction(db, async (scope) => {
        await makeWearTable(scope).delete(id);
        await removeReminder(scope, id);
      }),
  };
};

interface ReminderHours {
  /** Of the session. */
  readonly id: string;
  readonly hours: number;
}

/** Beside the preferences, since only this device rings. The reminder itself has no place for it. */
const REMINDER_HOURS_KEY = 'wearReminderHours';

const readReminderHours = (scope: JournalDatabase) =>
  readPrefRow<ReminderHours>(scope, REMINDER_HOURS_KEY);

const writeReminderHours = (scope: JournalDatabase, value: ReminderHours) =>
  writePrefRow(scope, REMINDER_HOURS_KEY, value);

const findReminder = async (scope: JournalDatabase, id: string) =>
  (await makeRemindersArea(scope).getReminders()).find(
    ({ autoSource }) => autoSource === wearReminderSource(id),
  );

const removeReminder = async (scope: JournalDatabase, id: string) => {
  const reminder = await findReminder(scope, id);
  if (reminder) await makeRemindersArea(scope).deleteReminder(reminder.id);
};

const keepReminder = async (
  scope: JournalDatabase,
  id: string,
  { startTimestamp, durationMs, reminderHoursAfterStart: hours, reminderTitle }: WearSessionUpsert,
) => {
  // Nobody must be told to take off what is off already.
  if (hours === null || durationMs !== null) return removeReminder(scope, id);
  if (hours === undefined) return;
  const stored = await findReminder(scope, id);
  const title = stored?.title ?? reminderTitle;
  if (!title) throw new Error(`wear session ${id}: a new reminder needs a title`);
  await makeRemindersArea(scope).upsertReminder({
    id: stored?.id,
    title,
    ...wearReminderAt(startTimestamp, hours),
    recurrence: null,
    interval: null,
    anchorEpochDay: null,
    enabled: stored?.enabled ?? true,
    autoSource: wearReminderSource(id),
  });
  await writeReminderHours(scope, { id, hours });
};
