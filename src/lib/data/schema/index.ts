/**
 * Every way a journal comes to the newest schema. A new journal walks the same steps as an old one,
 * so that both end up alike. Fetched only when a journal is not up to date.
 */
import { EFFECT_CATEGORY_SPLIT_SQL } from './effectCategorySplit.ts';
import { careTables } from './baseline/careTables.ts';
import { entryTables } from './baseline/entryTables.ts';
import { healthTables } from './baseline/healthTables.ts';
import { journalTables } from './baseline/journalTables.ts';
import { retiredTables } from './baseline/retiredTables.ts';
import { transitionTables } from './baseline/transitionTables.ts';
import { vocabularyTables } from './baseline/vocabularyTables.ts';
import { createMediaFileView } from './mediaFileView.ts';
import {
  deleteAreaStates,
  deletePreferences,
  deletionTrigger,
  idAndUuid,
  KEY_OR_UUID,
} from './sqlPieces.ts';
import { combinedStep119 } from './steps/combined119.ts';
import type { MigrationStep } from './migrations.ts';

/**
 * Foreign keys may name tables that a later string creates, as `entry_dimension_value` names
 * `entry`: SQLite looks for the parent table when rows are written, not when the child is created.
 * The strings are joined with nothing between them, so each has to end its last statement with a
 * semicolon.
 */
const baseline: MigrationStep = {
  version: 88,
  baseline: true,
  sql: [
    entryTables,
    vocabularyTables,
    careTables,
    healthTables,
    transitionTables,
    journalTables,
    retiredTables,
  ].join(''),
};

/**
 * SQLite can't alter a view, so it is dropped and created anew. It still takes in `hair_photo`,
 * which exists until step 124.
 */
const progressPhotos = `
  CREATE TABLE progress_photo (${idAndUuid},
    epoch_day INTEGER NOT NULL,
    pose TEXT NOT NULL,
    file_path TEXT NOT NULL,
    updated_at INTEGER NOT NULL
  );
  CREATE INDEX idx_progress_photo_pose ON progress_photo (pose, epoch_day);
  ${deletionTrigger('progress_photo')}
  DROP VIEW media_file;
  ${createMediaFileView({ hair: true, progress: true })}`;

/**
 * Both `uuid` and `key` may be NULL, and UNIQUE lets many NULLs stand side by side. A pose can
 * thus be known by either, which is why the trigger gets `KEY_OR_UUID`.
 */
const progressPoses = `
  CREATE TABLE progress_pose (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    uuid TEXT UNIQUE,
    key TEXT UNIQUE,
    name TEXT NOT NULL DEFAULT '',
    hidden INTEGER NOT NULL DEFAULT 0,
    updated_at INTEGER NOT NULL
  );
  ${deletionTrigger('progress_pose', KEY_OR_UUID)}`;

/**
 * The two tables that refer to `entry_template` go before it. The last line clears the deletion
 * records that name a table no longer there.
 */
const withoutTemplates = `
  DROP TABLE entry_template_dimension_value;
  DROP TABLE entry_template_tag;
  DROP TABLE entry_template;
  DELETE FROM deletion WHERE tbl = 'entry_template';`;

/**
 * The rows are copied before their table is dropped, and the view stops reading `hair_photo`
 * before that too. Each photo keeps its uuid and gets a new id; `ORDER BY id` keeps their
 * sequence.
 */
const hairPhotosAsProgress = `
  INSERT INTO progress_photo (uuid, epoch_day, pose, file_path, updated_at)
    SELECT uuid, epoch_day, 'hair', file_path, updated_at FROM hair_photo ORDER BY id;
  DROP VIEW media_file;
  ${createMediaFileView({ progress: true })}
  DROP TABLE hair_photo;
  DROP TABLE hair_stage;
  DROP TABLE tally_event;
  DELETE FROM deletion WHERE tbl IN ('hair_photo', 'hair_stage', 'tally_event');
  ${deleteAreaStates('tallyEvents', 'hairStages', 'hairPhotos')}
  ${deletePreferences('hairPhotoProtocolDismissed')}`;

/**
 * In rising order of version, as later steps build on earlier ones: 124 fills the table that 120
 * creates. Some journals already carry 126 from earlier releases; `readSchemaVersion` in
 * `entryDays.ts` knows them by their index and sets them back to 125.
 */
export const migrations: readonly MigrationStep[] = [
  baseline,
  combinedStep119,
  { version: 120, sql: progressPhotos },
  { version: 121, sql: EFFECT_CATEGORY_SPLIT_SQL },
  { version: 122, sql: progressPoses },
  { version: 123, sql: withoutTemplates },
  { version: 124, sql: hairPhotosAsProgress },
  { version: 125, sql: 'ALTER TABLE tag ADD COLUMN icon TEXT;' },
];
