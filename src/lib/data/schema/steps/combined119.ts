/** Steps 89 to 119. They run in one transaction: no journal is ever stored between them. */
import { defaultCurrency } from '../../rules/currencies.ts';
import { classifyDrug } from '../../rules/classifyDrug.ts';
import { migrateLegacyHairRemovalCosts } from './legacyHairRemovalCost.ts';
import { createMediaFileView } from '../mediaFileView.ts';
import { addCostColumns, deleteAreaStates, deletePreferences } from '../sqlPieces.ts';
import { appointmentsWithoutDate, debriefsOfAppointments, providers } from './appointments.ts';
import { rememberDeletionsSql } from './deletions.ts';
import { withoutGrowingChecks } from './growingLists.ts';
import { describedHairStages, sessionsWithoutCostText } from './hairRecords.ts';
import { remindersEveryNDays } from './reminders.ts';
import { moveRetiredPreferences } from './retiredPreferences.ts';
import { roadmapCategories, roadmapInstitutions } from './roadmap.ts';
import { fillStockDrugKeys } from './stockDrugKeys.ts';
import { feltSenseOfTryouts, withoutRetiredTryouts } from './tryouts.ts';
import type { MigrationStep } from '../migrations.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';

/**
 * Runs after the SQL of step 93, which adds drug_class with the default 'other'. The rule lives in
 * TypeScript, so the rows have to be read out and judged one at a time.
 */
const classifyEpisodes = async (scope: TransactionScope) => {
  const episodes = await scope.query<{ id: number; drug: string }>(
    'SELECT id, drug FROM regimen_episode',
  );
  for (const { id, drug } of episodes) {
    // Skipped episodes already hold 'other' from the column's default, so only 'hrt' needs a
    // write.
    if (classifyDrug(drug) !== 'hrt') continue;
    await scope.run("UPDATE regimen_episode SET drug_class = 'hrt' WHERE id = ?", [id]);
  }
};

/**
 * Keeps the newest taper of a procedure, with the higher id deciding a tie: of (updated_at, id) =
 * (400, 4), (500, 3) and (500, 5), only the last stays. The unique index would fail on leftover
 * duplicates, so the delete comes first. Tapers with a NULL procedure_id never match each other
 * and all stay. Step 117 adds the deletion triggers later, so these deletes are not recorded.
 */
const oneTaperEach = `
  DELETE FROM taper WHERE EXISTS (
    SELECT 1 FROM taper newer WHERE newer.procedure_id = taper.procedure_id
      AND (newer.updated_at, newer.id) > (taper.updated_at, taper.id)
  );
  CREATE UNIQUE INDEX idx_taper_procedure ON taper (procedure_id);`;

/**
 * Only names change, the stored values stay. SQLite carries a renamed column into its indexes but
 * can't rename an index, so that one is dropped and created again.
 */
const namesOfLinks = `
  ALTER TABLE entry RENAME COLUMN presentation_id TO presentation_uuid;
  ALTER TABLE entry_template RENAME COLUMN presentation_id TO presentation_uuid;
  ALTER TABLE milestone RENAME COLUMN procedure_id TO procedure_uuid;
  ALTER TABLE milestone RENAME COLUMN tryout_id TO tryout_uuid;
  DROP INDEX idx_entry_presentation_id;
  CREATE INDEX idx_entry_presentation_uuid ON entry (presentation_uuid, timestamp);`;

/**
 * Order matters, as later steps build on earlier ones: step 94 rebuilds hair_removal_session, 107
 * and 115 add columns to it, and 119 rebuilds it with them. From step 117 on, a rebuild must also
 * restore the table's deletion trigger. In step 90 the three auto_log columns are either all NULL
 * or all filled on a row whose source is 'schedule', and the unique index allows one dose per
 * episode, day and index.
 */
export const POST_RC1_STEPS: readonly MigrationStep[] = [
  {
    version: 89,
    sql: 'ALTER TABLE roadmap_check ADD COLUMN hidden INTEGER NOT NULL DEFAULT 0;',
  },
  {
    version: 90,
    sql: `
      ALTER TABLE dose_event ADD COLUMN auto_log_episode_uuid TEXT;
      ALTER TABLE dose_event ADD COLUMN auto_log_epoch_day INTEGER;
      ALTER TABLE dose_event ADD COLUMN auto_log_index INTEGER CHECK (
        (auto_log_episode_uuid IS NULL AND auto_log_epoch_day IS NULL AND auto_log_index IS NULL)
        OR (source IS 'schedule' AND typeof(auto_log_episode_uuid) = 'text'
          AND length(trim(auto_log_episode_uuid)) > 0 AND typeof(auto_log_epoch_day) = 'integer'
          AND typeof(auto_log_index) = 'integer' AND auto_log_index >= 0)
      );
      CREATE INDEX idx_dose_event_auto_log_day ON dose_event (auto_log_epoch_day)
        WHERE auto_log_epoch_day IS NOT NULL;
      CREATE UNIQUE INDEX idx_dose_event_auto_log_slot
        ON dose_event (auto_log_episode_uuid, auto_log_epoch_day, auto_log_index)
        WHERE auto_log_episode_uuid IS NOT NULL;`,
  },
  {
    version: 91,
    sql: "ALTER TABLE medication_stock ADD COLUMN drug_key TEXT NOT NULL DEFAULT '';",
    apply: fillStockDrugKeys,
  },
  {
    version: 92,
    sql: `
      DROP INDEX idx_entry_trashed_at;
      CREATE INDEX idx_entry_trashed_at ON entry (trashed_at) WHERE trashed_at IS NOT NULL;`,
  },
  {
    version: 93,
    sql: "ALTER TABLE regimen_episode ADD COLUMN drug_class TEXT NOT NULL DEFAULT 'other';",
    apply: classifyEpisodes,
  },
  { version: 94, sql: withoutGrowingChecks },
  { version: 95, sql: 'DROP TABLE saved_question;' },
  { version: 96, sql: 'DROP TABLE doubt_snapshot_entry; DROP TABLE doubt_snapshot;' },
  {
    version: 97,
    sql: `
      DROP TABLE measurement;
      DROP TABLE measurement_type;
      DROP TABLE size_record;
      ${deleteAreaStates('measurementTypes', 'measurements', 'sizeRecords')}
      ${deletePreferences('measurementUnit', 'measurementsNudgeEnabled', 'measurementProtocolDismissed')}`,
  },
  { version: 98, sql: 'DROP TABLE affirmation; DROP TABLE revisit;' },
  {
    version: 99,
    sql: `
      ALTER TABLE medication_stock ADD COLUMN expiry_epoch_day INTEGER;
      ALTER TABLE medication_stock ADD COLUMN pharmacy_note TEXT;`,
  },
  { version: 100, sql: appointmentsWithoutDate },
  { version: 101, sql: 'ALTER TABLE side_effect ADD COLUMN resolved_epoch_day INTEGER;' },
  { version: 102, sql: describedHairStages },
  { version: 103, sql: 'DROP TABLE word_frequency_ignore;' },
  {
    version: 104,
    sql: `
      ALTER TABLE milestone ADD COLUMN celebrate INTEGER NOT NULL DEFAULT 1;
      ${feltSenseOfTryouts}`,
  },
  { version: 105, sql: withoutRetiredTryouts },
  { version: 106, sql: createMediaFileView({ hair: true }) },
  { version: 107, sql: 'ALTER TABLE hair_removal_session ADD COLUMN minutes INTEGER;' },
  {
    version: 108,
    sql: `
      DROP TABLE journaling_pause;
      ${deleteAreaStates('journalingPauses')}
      ${deletePreferences('pauseActiveBannerEnabled')}`,
  },
  { version: 109, sql: remindersEveryNDays },
  { version: 110, sql: providers },
  { version: 111, sql: roadmapCategories },
  { version: 112, sql: oneTaperEach },
  { version: 113, sql: 'ALTER TABLE reminder ADD COLUMN drug TEXT;' },
  { version: 114, sql: roadmapInstitutions },
  {
    version: 115,
    sql: ['hair_removal_session', 'appointment', 'procedure', 'lab_result', 'medication_stock']
      .map(addCostColumns)
      .join(''),
    // The SQL above has just added the cost columns, and the old cost text is still there until
    // step 119 rebuilds the table. The currency is looked up when the step runs, not when this
    // module loads.
    apply: (scope) => migrateLegacyHairRemovalCosts(scope, defaultCurrency()),
  },
  { version: 116, sql: deletePreferences('patchScheduleTileEnabled') },
  { version: 117, sql: rememberDeletionsSql },
  {
    version: 118,
    sql: deletePreferences(
      'entryTryoutPromptEnabled',
      'entryDoseQuickLogEnabled',
      'entryProcedureRecoveryEnabled',
      'entryHrtEffectsEnabled',
    ),
    apply: moveRetiredPreferences,
  },
  {
    version: 119,
    // A table can't be rebuilt while a view reads it.
    sql: `
      DROP VIEW media_file;
      ${debriefsOfAppointments}
      ${sessionsWithoutCostText}
      ${namesOfLinks}
      ALTER TABLE voice_benchmark ADD COLUMN analyzer_version INTEGER;
      ${createMediaFileView({ hair: true })}`,
  },
];

/**
 * Step 89 supplies the combined step's own SQL, and apply runs the others, so none runs twice.
 * Only the SQL of the first step is used: an apply added to it would not run.
 */
const [first, ...rest] = POST_RC1_STEPS;

/**
 * Takes a journal over all the steps above under one version number. The number is written out and
 * does not follow the list.
 */
export const combinedStep119: MigrationStep = {
  version: 119,
  sql: first.sql,
  async apply(scope) {
    // One step at a time and in list order, since a step may need the tables and columns that an
    // earlier one left. An error ends the loop and rejects apply, so no later step runs.
    for (const { sql, apply } of rest) {
      await scope.exec(sql);
      // Comes after the step's SQL, because an apply may need what that SQL adds: classifyEpisodes
      // writes to the drug_class column of step 93. Steps without an apply are passed over.
      await apply?.(scope);
    }
  },
};
