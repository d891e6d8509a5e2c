/**
 * By what the rows of two devices are known to be the same record. The journal remembers its
 * deletions under the same identities.
 */

const UUID = 'uuid';
const KEY = 'key';
/** Built-in rows are known by their key, the person's own by their UUID. */
const KEY_OR_UUID = 'COALESCE(key, uuid)';

/** The SQL that gives a row's identity. Tables that aren't here follow the record they belong to. */
export const ROW_IDENTITIES: ReadonlyMap<string, string> = new Map([
  ['appointment', UUID],
  ['appointment_status', UUID],
  ['area_state', 'area'],
  ['body_region', KEY_OR_UUID],
  ['checklist', UUID],
  ['checklist_item', UUID],
  ['comfort_item', UUID],
  ['cycle_event', UUID],
  ['document', UUID],
  ['dose_event', UUID],
  ['dose_pause', UUID],
  ['dose_schedule', UUID],
  ['effect_category', KEY],
  ['entry', UUID],
  ['era', UUID],
  ['era_mute', 'era_uuid'],
  ['felt_sense', UUID],
  ['gender_dimension', KEY],
  ['gender_preset', KEY_OR_UUID],
  ['hair_removal_photo', UUID],
  ['hair_removal_session', UUID],
  ['import_log', UUID],
  ['lab_result', UUID],
  ['letter', UUID],
  ['margin_note', UUID],
  ['medication_stock', 'drug_key'],
  ['milestone', UUID],
  ['personal_effect', 'effect'],
  ['personal_effect_type', KEY],
  ['photo', UUID],
  ['presentation', UUID],
  ['procedure', UUID],
  ['procedure_photo', UUID],
  ['progress_photo', UUID],
  ['progress_pose', KEY_OR_UUID],
  ['provider', UUID],
  ['regimen_episode', UUID],
  ['reminder', UUID],
  ['roadmap_category', UUID],
  ['roadmap_check', 'pack_key || char(10) || goal_key'],
  ['roadmap_goal', UUID],
  ['roadmap_institution', UUID],
  ['roadmap_institution_change', UUID],
  ['side_effect', UUID],
  ['tag', KEY_OR_UUID],
  ['tag_group', KEY],
  ['taper', UUID],
  ['taper_session', UUID],
  ['tryout', UUID],
  ['tryout_photo', UUID],
  ['video_note', UUID],
  ['voice_benchmark', UUID],
  ['voice_practice_take', UUID],
  ['voice_recording', UUID],
  ['wear_session', UUID],
]);

export const rowIdentity = (table: string): string => {
  const identity = ROW_IDENTITIES.get(table);
  if (!identity) throw new Error(`${table} has no identity a Merge can match rows by`);
  return identity;
};

/** What tells a built-in row from the person's own, in SQL. */
const BUILT_IN_ROWS: ReadonlyMap<string, string> = new Map([
  ['body_region', 'key IS NOT NULL'],
  ['effect_category', 'true'],
  ['gender_dimension', 'is_built_in = 1'],
  ['gender_preset', 'key IS NOT NULL'],
  ['personal_effect_type', 'is_built_in = 1'],
  ['progress_pose', 'key IS NOT NULL'],
  ['tag', 'key IS NOT NULL'],
  ['tag_group', 'uuid IS NULL'],
]);

export const builtInRows = (table: string): string => BUILT_IN_ROWS.get(table) ?? 'false';

/** Nothing where all rows are the person's own. */
export const personsOwnRows = (table: string): string =>
  BUILT_IN_ROWS.has(table) ? `NOT (${builtInRows(table)})` : '';
