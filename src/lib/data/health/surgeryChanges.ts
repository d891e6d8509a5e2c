/**
 * Which changes a surgery has been through. People write on the same one for months, on whichever device is at
 * hand: a merge can tell by them what one of two devices has never heard.
 */
import type { SqlStatements } from '../sqlite/driver.ts';

/** Among the preferences, before the id of the surgery. */
export const SURGERY_CHANGES = 'surgeryChanges:';

export interface SurgeryChanges {
  /** The moments of all that its notes take into account. */
  readonly notes?: readonly number[];
  /** When anything else was changed last. */
  readonly details?: number;
}

/** Called after each change. */
export const noteSurgeryChange = (
  db: Pick<SqlStatements, 'run'>,
  id: string,
  changed: keyof SurgeryChanges,
) =>
  db.run(
    `INSERT INTO pref (key, value)
     SELECT ?1 || uuid, json_set('{"notes":[]}', ?2, updated_at) FROM procedure WHERE uuid = ?3
     ON CONFLICT (key) DO UPDATE
     SET value = json_set(value, ?2, (SELECT updated_at FROM procedure WHERE uuid = ?3))`,
    [SURGERY_CHANGES, changed === 'notes' ? '$.notes[#]' : '$.details', id],
  );
