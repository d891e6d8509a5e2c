/** Stored reminders: the person's own, and those that a feature keeps for them. */
import {
  assertValidReminderRule,
  type Reminder,
  type ReminderRecurrence,
} from '../rules/reminderRules.ts';
import { nowMs, randomUuid } from '../tables/recordIdentity.ts';
import { assertChanged, sqlFlag } from '../tables/sqlRows.ts';
import { trimOrNull } from '../tables/validation.ts';
import type { JournalDatabase } from '../tables/areaTable.ts';

/** A save without a source makes the reminder the person's own. */
export type ReminderUpsert = Omit<Reminder, 'id' | 'autoSource' | 'drug'> & {
  readonly id?: string;
  readonly autoSource?: string | null;
  readonly drug?: string | null;
};

export const makeRemindersArea = (db: JournalDatabase) => ({
  async getReminders(): Promise<Reminder[]> {
    const rows = await db.query<{
      uuid: string;
      title: string;
      time: string;
      recurrence: ReminderRecurrence | null;
      interval: number | null;
      anchor_epoch_day: number | null;
      epoch_day: number | null;
      enabled: number;
      auto_source: string | null;
      drug: string | null;
    }>(
      `SELECT uuid, title, time, recurrence, interval, anchor_epoch_day, epoch_day, enabled,
         auto_source, drug FROM reminder ORDER BY id`,
    );
    return rows.map((row) => ({
      id: row.uuid,
      title: row.title,
      time: row.time,
      recurrence: row.recurrence,
      interval: row.interval,
      anchorEpochDay: row.anchor_epoch_day,
      epochDay: row.epoch_day,
      enabled: sqlFlag(row.enabled),
      autoSource: row.auto_source,
      drug: row.drug,
    }));
  },

  async upsertReminder(reminder: ReminderUpsert): Promise<string> {
    assertValidReminderRule(reminder);
    const values = [
      reminder.title,
      reminder.time,
      reminder.recurrence,
      reminder.interval,
      reminder.anchorEpochDay,
      reminder.epochDay,
      reminder.enabled ? 1 : 0,
      reminder.autoSource ?? null,
      trimOrNull(reminder.drug),
      nowMs(),
    ];
    if (reminder.id !== undefined) {
      const result = await db.run(
        `UPDATE reminder SET title = ?, time = ?, recurrence = ?, interval = ?,
           anchor_epoch_day = ?, epoch_day = ?, enabled = ?, auto_source = ?, drug = ?,
           updated_at = ? WHERE uuid = ?`,
        [...values, reminder.id],
      );
      assertChanged(result, `reminder: ${reminder.id}`);
      return reminder.id;
    }
    const id = randomUuid();
    await db.run(
      `INSERT INTO reminder (title, time, recurrence, interval, anchor_epoch_day, epoch_day,
         enabled, auto_source, drug, updated_at, uuid) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      [...values, id],
    );
    return id;
  },

  async deleteReminder(id: string) {
    await db.run('DELETE FROM reminder WHERE uuid = ?', [id]);
  },

  async setEnabled(id: string, enabled: boolean) {
    const result = await db.run('UPDATE reminder SET enabled = ?, updated_at = ? WHERE uuid = ?', [
      enabled ? 1 : 0,
      nowMs(),
      id,
    ]);
    assertChanged(result, `reminder: ${id}`);
  },
});
