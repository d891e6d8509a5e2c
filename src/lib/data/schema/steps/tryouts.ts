/** Feelings belong to tryouts alone, and two kinds of tryout retire. */
import { idAndUuid, rebuildTable } from '../sqlPieces.ts';

/**
 * The new tryout_id is NOT NULL, so the where clause drops feelings that have no tryout.
 */
export const feltSenseOfTryouts = rebuildTable({
  table: 'felt_sense',
  definition: `${idAndUuid},
    tryout_id INTEGER NOT NULL REFERENCES tryout(id) ON DELETE CASCADE,
    epoch_day INTEGER NOT NULL,
    mood INTEGER NOT NULL CHECK (mood BETWEEN 1 AND 5),
    note TEXT,
    updated_at INTEGER NOT NULL`,
  columns: 'id, uuid, tryout_id, epoch_day, mood, note, updated_at',
  where: 'tryout_id IS NOT NULL',
  after: `
    CREATE INDEX idx_felt_sense_tryout ON felt_sense (tryout_id);
    CREATE INDEX idx_felt_sense_epoch_day ON felt_sense (epoch_day);`,
});

const retired = "kind IN ('garment', 'presentation_step')";

/**
 * The tryouts go last, because the statements before find them by kind. Milestones refer to a
 * tryout by uuid, feelings and photos by id. Feelings are deleted outright, so this does not
 * depend on the cascade being active.
 */
export const withoutRetiredTryouts = `
  UPDATE milestone SET tryout_id = NULL
    WHERE tryout_id IN (SELECT uuid FROM tryout WHERE ${retired});
  DELETE FROM felt_sense WHERE tryout_id IN (SELECT id FROM tryout WHERE ${retired});
  DELETE FROM tryout_photo WHERE tryout_id IN (SELECT id FROM tryout WHERE ${retired});
  DELETE FROM tryout WHERE ${retired};`;
