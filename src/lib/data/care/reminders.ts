/** Stored reminders: the person's own, and those that a feature keeps for them. */
import {
  assertValidReminderRule,
  type Reminder,
  type ReminderSource,
} from '../rules/reminderRules.ts';
import { makeUuidTable, yesNo, type JournalDatabase } from '../tables/areaTable.ts';
import { nowMs, STAMP } from '../tables/recordIdentity.ts';
import { assertChanged } from '../tables/sqlRows.ts';
import { trimOrNull } from '../tables/validation.ts';

/**
 * No preference: since when a reminder has rung at its time. Its row also changes with its name, or when it is
 * switched off and on.
 */
const SINCE_PREFIX = 'reminderTimeSince:';

/** In SQL, for a query of reminders `r`. */
export const SELECT_TIME_SINCE = `coalesce(
  (SELECT value ->> 'since' FROM pref WHERE key = '${SINCE_PREFIX}' || r.uuid AND value ->> 'time' = r.time),
  r.updated_at)`;

const keepTimeSince = async (db: JournalDatabase, id: string, time: string | null) => {
  const { changes } = await db.run(
    `INSERT INTO pref (key, value)
     SELECT '${SINCE_PREFIX}' || uuid, json_object('time', time, 'since', ${SELECT_TIME_SINCE})
     FROM reminder r WHERE uuid = ? AND time = coalesce(?, time)
     ON CONFLICT (key) DO UPDATE SET value = excluded.value`,
    [id, time],
  );
  if (changes === 0) await db.run('DELETE FROM pref WHERE key = ?', [SINCE_PREFIX + id]);
};

/** A save without a source makes the reminder the person's own. */
export type ReminderUpsert = Omit<Reminder, 'id' | 'autoSource' | 'drug'> & {
  readonly id?: string;
  readonly autoSource?: ReminderSource | null;
  readonly drug?: string | null;
};

export const makeRemindersArea = (db: JournalDatabase) => {
  const table = makeUuidTable<Omit<Reminder, 'id'>>(db, {
    table: 'reminder',
    columns: {
      title: 'title',
      time: 'time',
      recurrence: 'recurrence',
      interval: 'interval',
      anchorEpochDay: 'anchor_epoch_day',
      epochDay: 'epoch_day',
      enabled: yesNo('enabled'),
      autoSource: 'auto_source',
      drug: 'drug',
    },
    guard: assertValidReminderRule,
  });

  return {
    getReminders: (): Promise<Reminder[]> => table.read('ORDER BY id'),

    async upsertReminder({
      autoSource = null,
      drug,
      ...reminder
    }: ReminderUpsert): Promise<string> {
      if (reminder.id !== undefined) await keepTimeSince(db, reminder.id, reminder.time);
      return table.upsert({ ...reminder, autoSource, drug: trimOrNull(drug) });
    },

    deleteReminder: table.delete,

    async setEnabled(id: string, enabled: boolean) {
      await keepTimeSince(db, id, null);
      const result = await db.run(`UPDATE reminder SET enabled = ?, ${STAMP} WHERE uuid = ?`, [
        enabled ? 1 : 0,
        nowMs(),
        id,
      ]);
      assertChanged(result, `reminder: ${id}`);
    },
  };
};
