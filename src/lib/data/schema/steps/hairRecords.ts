/** Hair-loss stages in the person's own words; treatments with a cost that can be added up. */
import { deletionTrigger, idAndUuid, rebuildTable } from '../sqlPieces.ts';

/**
 * Folds scale and stage into the description before the old table goes: 'sinclair' with stage '2a'
 * becomes 'Sinclair 2A'. Rows on no such scale keep their own description. select must give its
 * values in the order of columns.
 */
export const describedHairStages = rebuildTable({
  table: 'hair_stage',
  definition: `${idAndUuid},
    epoch_day INTEGER NOT NULL,
    description TEXT NOT NULL DEFAULT '',
    updated_at INTEGER NOT NULL`,
  columns: 'id, uuid, epoch_day, description, updated_at',
  select: `id, uuid, epoch_day, CASE scale
      WHEN 'norwood_hamilton' THEN 'Norwood-Hamilton ' || upper(stage)
      WHEN 'sinclair' THEN 'Sinclair ' || upper(stage)
      ELSE description END, updated_at`,
  after: 'CREATE INDEX idx_hair_stage_epoch_day ON hair_stage (epoch_day);',
});

/**
 * Leaves out the cost text, so it may run only after step 115 has filled cost_amount and
 * cost_currency from it. A column missing from the list would lose its values. Dropping a table
 * fires no delete triggers in SQLite, so the rebuild records no deletions.
 */
export const sessionsWithoutCostText = rebuildTable({
  table: 'hair_removal_session',
  definition: `${idAndUuid},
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
  columns: `id, uuid, epoch_day, area, method, pain_rating, provider, updated_at, note, minutes,
    cost_amount, cost_currency, cost_refunded`,
  after: `
    CREATE INDEX idx_hair_removal_session_epoch_day ON hair_removal_session (epoch_day);
    CREATE INDEX idx_hair_removal_session_area ON hair_removal_session (area);
    ${deletionTrigger('hair_removal_session')}`,
});
