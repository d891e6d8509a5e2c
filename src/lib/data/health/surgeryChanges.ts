/**
 * Which changes a surgery has been through. People write on the same one for months, on whichever device is at
 * hand: a merge can tell by them what one of two devices has never heard.
 */
import { nowMs, STAMP } from '../tables/recordIdentity.ts';
import type { SqlParameters, TransactionScope } from '../sqlite/driver.ts';

/** Among the preferences, before the id of the surgery. */
export const SURGERY_CHANGES = 'surgeryChanges:';

export interface SurgeryChanges {
  /** The moments of all that its notes take into account. */
  readonly notes?: readonly number[];
  /** When anything else was changed last. */
  readonly details?: number;
}

/** In one transaction: words that no merge is told of would give way to those of another device. */
export const changeSurgery = async (
  scope: TransactionScope,
  id: string,
  changed: keyof SurgeryChanges,
  assignments: string,
  values: SqlParameters,
) => {
  const key = SURGERY_CHANGES + id;
  // Two devices that have the same to begin with know it by its moment.
  await scope.run(
    `INSERT INTO pref (key, value)
     SELECT ?, json_object('notes', json_array(updated_at)) FROM procedure WHERE uuid = ?
     ON CONFLICT (key) DO NOTHING`,
    [key, id],
  );
  const result = await scope.run(`UPDATE procedure SET ${assignments}, ${STAMP} WHERE uuid = ?`, [
    ...values,
    nowMs(),
    id,
  ]);
  await scope.run(
    `UPDATE pref SET value = json_set(value, ?, (SELECT updated_at FROM procedure WHERE uuid = ?))
     WHERE key = ?`,
    [changed === 'notes' ? '$.notes[#]' : '$.details', id, key],
  );
  return result;
};
