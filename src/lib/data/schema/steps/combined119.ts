/** Steps 89 to 119. They run in one transaction: no journal is ever stored between them. */
import { defaultCurrency } from '../../currencies.ts';
import { classifyDrug } from '../../classifyDrug.ts';
import { migrateLegacyHairRemovalCosts } from '../../legacyHairRemovalCost.ts';
import { createMediaFileView } from '../mediaFileView.ts';
import {
  addCostColumns,
  deletionTrigger,
  localDaySql,
  rebuildTable,
  reminderRuleCheck,
} from '../sqlPieces.ts';
import { rememberDeletionsSql } from './deletions.ts';
import { moveRetiredPreferences } from './retiredPreferences.ts';
import { fillStockDrugKeys } from './stockDrugKeys.ts';
import type { MigrationStep } from '../../sqlite/migrations.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';

const identity = `
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  uuid TEXT NOT NULL UNIQUE`;

const deletePreferences = (...keys: readonly string[]) =>
  `DELETE FROM pref WHERE key IN (${keys.map((key) => `'${key}'`).join(', ')});`;
const deleteAreaStates = (...areas: readonly string[]) =>
  `DELETE FROM area_state WHERE area IN (${areas.map((area) => `'${area}'`).join(', ')});`;

const classifyEpisodes = async (scope: TransactionScope) => {
  const episodes = await scope.query<{ id: number; drug: string }>(
    'SELECT id, drug FROM regimen_episode',
  );
  for (const { id, drug } of episodes) {
    if (classifyDrug(drug) !== 'hrt') continue;
    await scope.run("UPDATE regimen_episode SET drug_class = 'hrt' WHERE id = ?", [id]);
  }
};

/** These lists grew: a check would refuse rows that a newer build wrote into an archive. */
const withoutGrowingChecks = [
  rebuildTable({
    table: 'hair_removal_session',
    definition: `${identity},
      epoch_day INTEGER NOT NULL,
      area TEXT NOT NULL,
      method TEXT NOT NULL,
      pain_rating INTEGER CHECK (pain_rating IS NULL OR pain_rating BETWEEN 1 AND 5),
      cost TEXT,
      provider TEXT NOT NULL,
      updated_at INTEGER NOT NULL,
      note TEXT`,
    columns: [
      'id',
      'uuid',
      'epoch_day',
      'area',
      'method',
      'pain_rating',
      'cost',
      'provider',
      'updated_at',
    ],
    after: `
      CREATE INDEX idx_hair_removal_session_epoch_day ON hair_removal_session (epoch_day);
      CREATE INDEX idx_hair_removal_session_area ON hair_removal_session (area);`,
  }),
  rebuildTable({
    table: 'tryout',
    definition: `${identity},
      kind TEXT NOT NULL,
      label TEXT NOT NULL,
      description TEXT,
      start_epoch_day INTEGER NOT NULL,
      end_epoch_day INTEGER,
      updated_at INTEGER NOT NULL`,
    columns: [
      'id',
      'uuid',
      'kind',
      'label',
      'description',
      'start_epoch_day',
      'end_epoch_day',
      'updated_at',
    ],
    after: 'CREATE INDEX idx_tryout_start ON tryout (start_epoch_day);',
  }),
  rebuildTable({
    table: 'tally_event',
    definition: `${identity},
      epoch_day INTEGER NOT NULL,
      kind TEXT NOT NULL,
      updated_at INTEGER NOT NULL`,
    columns: ['id', 'uuid', 'epoch_day', 'kind', 'updated_at'],
    after: 'CREATE INDEX idx_tally_kind_day ON tally_event (kind, epoch_day);',
  }),
  rebuildTable({
    table: 'cycle_event',
    definition: `${identity},
      epoch_day INTEGER NOT NULL,
      kind TEXT NOT NULL,
      updated_at INTEGER NOT NULL`,
    columns: ['id', 'uuid', 'epoch_day', 'kind', 'updated_at'],
    after: 'CREATE INDEX idx_cycle_event_epoch_day ON cycle_event (epoch_day);',
  }),
  // The trigger that goes with the old table isn't needed again: a later step converts its rows.
  rebuildTable({
    table: 'reminder',
    definition: `${identity},
      title TEXT NOT NULL,
      type TEXT NOT NULL,
      time TEXT NOT NULL,
      recurrence TEXT CHECK (recurrence IN ('DAILY', 'WEEKLY', 'EVERY_N_DAYS')),
      interval INTEGER,
      anchor_epoch_day INTEGER,
      epoch_day INTEGER,
      enabled INTEGER NOT NULL DEFAULT 1,
      updated_at INTEGER NOT NULL,
      auto_source TEXT,
      ${reminderRuleCheck("recurrence IS 'DAILY' OR recurrence IS 'WEEKLY'")}`,
    columns: [
      'id',
      'uuid',
      'title',
      'type',
      'time',
      'recurrence',
      'interval',
      'anchor_epoch_day',
      'epoch_day',
      'enabled',
      'updated_at',
      'auto_source',
    ],
  }),
].join('');

const describedHairStages = rebuildTable({
  table: 'hair_stage',
  definition: `${identity},
    epoch_day INTEGER NOT NULL,
    description TEXT NOT NULL DEFAULT '',
    updated_at INTEGER NOT NULL`,
  columns: ['id', 'uuid', 'epoch_day', 'description', 'updated_at'],
  select: `id, uuid, epoch_day, CASE scale
      WHEN 'norwood_hamilton' THEN 'Norwood-Hamilton ' || upper(stage)
      WHEN 'sinclair' THEN 'Sinclair ' || upper(stage)
      ELSE description END, updated_at`,
  after: 'CREATE INDEX idx_hair_stage_epoch_day ON hair_stage (epoch_day);',
});

const appointmentsWithoutDate = rebuildTable({
  table: 'appointment',
  definition: `${identity},
    procedure_id INTEGER REFERENCES procedure(id) ON DELETE CASCADE,
    epoch_day INTEGER,
    kind TEXT,
    place TEXT,
    note TEXT,
    updated_at INTEGER NOT NULL,
    referred_epoch_day INTEGER`,
  columns: ['id', 'uuid', 'procedure_id', 'epoch_day', 'kind', 'place', 'note', 'updated_at'],
  after: `
    CREATE INDEX idx_appointment_procedure ON appointment (procedure_id);
    CREATE INDEX idx_appointment_epoch_day ON appointment (epoch_day);
    CREATE TABLE appointment_status (${identity},
      appointment_id INTEGER NOT NULL REFERENCES appointment(id) ON DELETE CASCADE,
      epoch_day INTEGER NOT NULL,
      status TEXT NOT NULL,
      updated_at INTEGER NOT NULL
    );
    CREATE INDEX idx_appointment_status_appointment
      ON appointment_status (appointment_id, epoch_day);
    CREATE INDEX idx_appointment_status_epoch_day ON appointment_status (epoch_day);`,
});

const feltSenseOfTryouts = rebuildTable({
  table: 'felt_sense',
  definition: `${identity},
    tryout_id INTEGER NOT NULL REFERENCES tryout(id) ON DELETE CASCADE,
    epoch_day INTEGER NOT NULL,
    mood INTEGER NOT NULL CHECK (mood BETWEEN 1 AND 5),
    note TEXT,
    updated_at INTEGER NOT NULL`,
  columns: ['id', 'uuid', 'tryout_id', 'epoch_day', 'mood', 'note', 'updated_at'],
  where: 'tryout_id IS NOT NULL',
  after: `
    CREATE INDEX idx_felt_sense_tryout ON felt_sense (tryout_id);
    CREATE INDEX idx_felt_sense_epoch_day ON felt_sense (epoch_day);`,
});

const retiredTryouts = "SELECT id FROM tryout WHERE kind IN ('garment', 'presentation_step')";
const withoutRetiredTryouts = `
  UPDATE milestone SET tryout_id = NULL WHERE tryout_id IN (
    SELECT uuid FROM tryout WHERE kind IN ('garment', 'presentation_step')
  );
  DELETE FROM felt_sense WHERE tryout_id IN (${retiredTryouts});
  DELETE FROM tryout_photo WHERE tryout_id IN (${retiredTryouts});
  DELETE FROM tryout WHERE kind IN ('garment', 'presentation_step');`;

const weekly = (other: string, then: string) =>
  `CASE WHEN recurrence = 'WEEKLY' THEN ${then} ELSE ${other} END`;
const remindersEveryNDays = rebuildTable({
  table: 'reminder',
  definition: `${identity},
    title TEXT NOT NULL,
    time TEXT NOT NULL,
    recurrence TEXT CHECK (recurrence IN ('DAILY', 'EVERY_N_DAYS')),
    interval INTEGER,
    anchor_epoch_day INTEGER,
    epoch_day INTEGER,
    enabled INTEGER NOT NULL DEFAULT 1,
    updated_at INTEGER NOT NULL,
    auto_source TEXT,
    ${reminderRuleCheck("recurrence IS 'DAILY'")}`,
  columns: [
    'id',
    'uuid',
    'title',
    'time',
    'recurrence',
    'interval',
    'anchor_epoch_day',
    'epoch_day',
    'enabled',
    'updated_at',
    'auto_source',
  ],
  select: `id, uuid, title, time, ${weekly('recurrence', "'EVERY_N_DAYS'")},
    ${weekly('interval', '7')}, ${weekly('anchor_epoch_day', localDaySql('updated_at'))},
    epoch_day, enabled, updated_at, auto_source`,
});

const providers = `
  CREATE TABLE provider (${identity},
    name TEXT NOT NULL,
    contact TEXT,
    competence TEXT,
    impressions TEXT,
    updated_at INTEGER NOT NULL
  );
  ALTER TABLE appointment ADD COLUMN time_of_day TEXT;
  ALTER TABLE appointment ADD COLUMN provider_id INTEGER REFERENCES provider(id) ON DELETE SET NULL;
  CREATE INDEX idx_appointment_provider ON appointment (provider_id);`;

const retiredGoals = (column: string) =>
  ['social', 'presentational', 'medical']
    .map((track) => `${column} LIKE 'pl-${track}-%'`)
    .join(' OR ');
const roadmapCategories = `
  UPDATE document SET target_kind = NULL, target_id = NULL
    WHERE target_kind = 'goal' AND (${retiredGoals('target_id')});
  DELETE FROM roadmap_check WHERE pack_key = 'pl' AND (${retiredGoals('goal_key')});
  DROP TABLE roadmap_track;
  ${deleteAreaStates('roadmapTracks')}
  CREATE TABLE roadmap_category (${identity},
    name TEXT NOT NULL,
    updated_at INTEGER NOT NULL
  );
  INSERT INTO roadmap_category (uuid, name, updated_at)
    SELECT track, '', max(updated_at) FROM roadmap_goal
    WHERE track IN ('social', 'presentational', 'medical') GROUP BY track ORDER BY min(id);`;

const oneTaperEach = `
  DELETE FROM taper WHERE EXISTS (
    SELECT 1 FROM taper newer WHERE newer.procedure_id = taper.procedure_id
      AND (newer.updated_at, newer.id) > (taper.updated_at, taper.id)
  );
  CREATE UNIQUE INDEX idx_taper_procedure ON taper (procedure_id);`;

const institutionGoals = [
  'pesel',
  'id-card',
  'passport',
  'driving-licence',
  'zus-ceidg',
  'diplomas',
]
  .map((goal) => `'pl-legal-${goal}'`)
  .join(', ');
const roadmapInstitutions = `
  UPDATE document SET target_kind = NULL, target_id = NULL
    WHERE target_kind = 'goal' AND target_id = 'pl-legal-institutions';
  DELETE FROM roadmap_check WHERE pack_key = 'pl' AND (
    goal_key = 'pl-legal-institutions' OR (goal_key IN (${institutionGoals}) AND hidden = 0)
  );
  UPDATE roadmap_check SET status = 'unchecked'
    WHERE pack_key = 'pl' AND goal_key IN (${institutionGoals});
  CREATE TABLE roadmap_institution (${identity},
    name TEXT NOT NULL,
    updated_at INTEGER NOT NULL
  );
  CREATE TABLE roadmap_institution_change (${identity},
    institution TEXT NOT NULL,
    status TEXT NOT NULL,
    epoch_day INTEGER NOT NULL,
    note TEXT,
    updated_at INTEGER NOT NULL
  );
  CREATE INDEX idx_roadmap_institution_change ON roadmap_institution_change (institution, epoch_day);
  CREATE INDEX idx_roadmap_institution_change_epoch_day ON roadmap_institution_change (epoch_day);`;

const debriefsOfAppointments = `
  CREATE TABLE appointment_debrief (
    appointment_uuid TEXT PRIMARY KEY,
    entry_id INTEGER REFERENCES entry(id) ON DELETE SET NULL,
    dismissed INTEGER NOT NULL DEFAULT 0
  );
  INSERT OR IGNORE INTO appointment_debrief (appointment_uuid, entry_id, dismissed)
    SELECT debrief_entry_appointment_id, debrief_entry_id, 0 FROM checklist
    WHERE debrief_entry_appointment_id IS NOT NULL AND debrief_entry_id IS NOT NULL;
  INSERT INTO appointment_debrief (appointment_uuid, dismissed)
    SELECT debrief_dismissed_appointment_id, 1 FROM checklist
    WHERE debrief_dismissed_appointment_id IS NOT NULL
    ON CONFLICT (appointment_uuid) DO UPDATE SET dismissed = 1;
  ${rebuildTable({
    table: 'checklist',
    definition: `${identity},
      owner_kind TEXT,
      owner_uuid TEXT,
      updated_at INTEGER NOT NULL,
      CHECK ((owner_kind IS NULL) = (owner_uuid IS NULL))`,
    columns: ['id', 'uuid', 'owner_kind', 'owner_uuid', 'updated_at'],
    after: `
      CREATE INDEX idx_checklist_owner ON checklist (owner_kind, owner_uuid);
      ${deletionTrigger('checklist')}`,
  })}`;

const sessionColumns = [
  'id',
  'uuid',
  'epoch_day',
  'area',
  'method',
  'pain_rating',
  'provider',
  'updated_at',
  'note',
  'minutes',
  'cost_amount',
  'cost_currency',
  'cost_refunded',
];
const sessionsWithoutCostText = rebuildTable({
  table: 'hair_removal_session',
  definition: `${identity},
    epoch_day INTEGER NOT NULL,
    area TEXT NOT NULL,
    method TEXT NOT NULL,
    pain_rating INTEGER CHECK (pain_rating IS NULL OR pain_rating BETWEEN 1 AND 5),
    provider TEXT NOT NULL,
    updated_at INTEGER NOT NULL,
    note TEXT,
    minutes INTEGER,
    cost_amount REAL,
    cost_currency TEXT,
    cost_refunded INTEGER NOT NULL DEFAULT 0`,
  columns: sessionColumns,
  after: `
    CREATE INDEX idx_hair_removal_session_epoch_day ON hair_removal_session (epoch_day);
    CREATE INDEX idx_hair_removal_session_area ON hair_removal_session (area);
    ${deletionTrigger('hair_removal_session')}`,
});

const namesOfLinks = `
  ALTER TABLE entry RENAME COLUMN presentation_id TO presentation_uuid;
  ALTER TABLE entry_template RENAME COLUMN presentation_id TO presentation_uuid;
  ALTER TABLE milestone RENAME COLUMN procedure_id TO procedure_uuid;
  ALTER TABLE milestone RENAME COLUMN tryout_id TO tryout_uuid;
  DROP INDEX idx_entry_presentation_id;
  CREATE INDEX idx_entry_presentation_uuid ON entry (presentation_uuid, timestamp);`;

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

const [first, ...rest] = POST_RC1_STEPS;

export const combinedStep119: MigrationStep = {
  version: 119,
  sql: first.sql,
  async apply(scope) {
    for (const { sql, apply } of rest) {
      await scope.exec(sql);
      await apply?.(scope);
    }
  },
};
