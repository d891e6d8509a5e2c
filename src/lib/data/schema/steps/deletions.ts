/** Remembers deletions from now on, and marks seeded built-in rows as untouched. */
import { deletionTrigger, KEY_OR_UUID } from '../sqlPieces.ts';

/**
 * Tables whose rows are remembered by OLD.uuid, the default of deletionTrigger. Each must exist by
 * step 117, since a trigger can't be created on a missing table, and may stand in only one of the
 * two lists, since the trigger is named after it.
 */
const byUuid = [
  'appointment',
  'appointment_status',
  'checklist',
  'checklist_item',
  'comfort_item',
  'cycle_event',
  'document',
  'dose_event',
  'dose_pause',
  'dose_schedule',
  'entry',
  'era',
  'felt_sense',
  'hair_photo',
  'hair_removal_photo',
  'hair_removal_session',
  'hair_stage',
  'import_log',
  'lab_result',
  'letter',
  'margin_note',
  'milestone',
  'photo',
  'presentation',
  'procedure',
  'procedure_photo',
  'provider',
  'regimen_episode',
  'reminder',
  'roadmap_category',
  'roadmap_goal',
  'roadmap_institution',
  'roadmap_institution_change',
  'side_effect',
  'tally_event',
  'taper',
  'taper_session',
  'tryout',
  'tryout_photo',
  'video_note',
  'voice_benchmark',
  'voice_practice_take',
  'voice_recording',
  'wear_session',
];

/**
 * The values are SQL expressions that the trigger evaluates on the deleted row. One that gave NULL
 * would break NOT NULL on row_key and make the delete itself fail. The line break in roadmap_check
 * keeps 'ab' with 'c' apart from 'a' with 'bc'.
 */
const byOtherKey: Readonly<Record<string, string>> = {
  effect_category: 'OLD.key',
  gender_dimension: 'OLD.key',
  personal_effect_type: 'OLD.key',
  tag_group: 'OLD.key',
  body_region: KEY_OR_UUID,
  entry_template: KEY_OR_UUID,
  gender_preset: KEY_OR_UUID,
  tag: KEY_OR_UUID,
  area_state: 'OLD.area',
  era_mute: 'OLD.era_uuid',
  medication_stock: 'OLD.drug_key',
  personal_effect: 'OLD.effect',
  roadmap_check: 'OLD.pack_key || char(10) || OLD.goal_key',
};

/**
 * SQL conditions that pick out a table's built-in rows. With built-in tags stamped 500, 500 and
 * 720, the first two are set to 0 and the third keeps its time.
 */
const builtInTests: Readonly<Record<string, string>> = {
  gender_dimension: 'is_built_in = 1',
  gender_preset: 'key IS NOT NULL',
  tag_group: 'uuid IS NULL',
  tag: 'key IS NOT NULL',
  body_region: 'key IS NOT NULL',
  effect_category: 'true',
  personal_effect_type: 'is_built_in = 1',
  entry_template: 'key IS NOT NULL',
};

/** Rows that were seeded together share an instant; a row that the person touched has its own. */
const resetSeeded = Object.entries(builtInTests).map(
  ([table, builtIn]) => `
  UPDATE ${table} SET updated_at = 0 WHERE ${builtIn} AND updated_at IN (
    SELECT updated_at FROM ${table} WHERE ${builtIn} GROUP BY updated_at HAVING count(*) > 1
  );`,
);

/**
 * UNIQUE (tbl, row_key) is what the triggers' ON CONFLICT relies on. The arrow around
 * deletionTrigger matters: map would otherwise pass the array index as its rowKey.
 */
export const rememberDeletionsSql = `
  CREATE TABLE deletion (
    id INTEGER PRIMARY KEY,
    tbl TEXT NOT NULL,
    row_key TEXT NOT NULL,
    deleted_at INTEGER NOT NULL,
    UNIQUE (tbl, row_key)
  );
  ${byUuid.map((table) => deletionTrigger(table)).join('')}
  ${Object.entries(byOtherKey)
    .map(([table, rowKey]) => deletionTrigger(table, rowKey))
    .join('')}
  ${resetSeeded.join('')}`;
