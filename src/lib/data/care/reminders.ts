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

    // An omitted source falls back to null and is written as such. So whoever saves a feature's
    // reminder has to pass its source again, or the reminder passes to the person. The drug goes
    // through trimOrNull first.
    upsertReminder: ({ autoSource = null, drug, ...reminder }: ReminderUpsert): Promise<string> =>
      table.upsert({ ...reminder, autoSource, drug: trimOrNull(drug) }),

    deleteReminder: table.delete,

    // Writes the switch and the stamp alone, so the source, the title and the day stay as they
    // are. A feature's reminder that is switched off still belongs to the feature.
    async setEnabled(id: string, enabled: boolean) {
      // The values follow the order of the question marks: the switch, the time for the stamp, the
      // id.
      const result = await db.run(`UPDATE reminder SET enabled = ?, ${STAMP} WHERE uuid = ?`, [
        enabled ? 1 : 0,
        nowMs(),
        id,
      ]);
      // An UPDATE with an unknown id touches no row and raises no error by itself, so the result
      // is checked here.
      assertChanged(result, `reminder: ${id}`);
    },
  };
};
