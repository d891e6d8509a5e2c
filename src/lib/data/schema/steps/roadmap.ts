/** The roadmap: own goals in categories, and institutions in place of a fixed list of them. */
import { deleteAreaStates, idAndUuid } from '../sqlPieces.ts';

/**
 * Gives three LIKE tests joined by OR. Callers must put parentheses around them, because AND binds
 * tighter and would otherwise apply to the first or last test alone.
 */
const retiredGoals = (column: string) =>
  ['social', 'presentational', 'medical']
    .map((track) => `${column} LIKE 'pl-${track}-%'`)
    .join(' OR ');

/**
 * Documents are detached from the retired goals before the checks go. Each of the three tracks
 * still used by a goal becomes one category whose uuid is the track's own name, so the track
 * values in roadmap_goal match it. They are inserted by the lowest goal id of each track.
 */
export const roadmapCategories = `
  UPDATE document SET target_kind = NULL, target_id = NULL
    WHERE target_kind = 'goal' AND (${retiredGoals('target_id')});
  DELETE FROM roadmap_check WHERE pack_key = 'pl' AND (${retiredGoals('goal_key')});
  DROP TABLE roadmap_track;
  ${deleteAreaStates('roadmapTracks')}
  CREATE TABLE roadmap_category (${idAndUuid},
    name TEXT NOT NULL,
    updated_at INTEGER NOT NULL
  );
  INSERT INTO roadmap_category (uuid, name, updated_at)
    SELECT track, '', max(updated_at) FROM roadmap_goal
    WHERE track IN ('social', 'presentational', 'medical') GROUP BY track ORDER BY min(id);`;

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

/**
 * The order matters for the six goals: visible checks are deleted first, then the hidden ones that
 * remain are reset. A passport row with hidden = 1 survives as 'unchecked', one with hidden = 0 is
 * gone.
 */
export const roadmapInstitutions = `
  UPDATE document SET target_kind = NULL, target_id = NULL
    WHERE target_kind = 'goal' AND target_id = 'pl-legal-institutions';
  DELETE FROM roadmap_check WHERE pack_key = 'pl' AND (
    goal_key = 'pl-legal-institutions' OR (goal_key IN (${institutionGoals}) AND hidden = 0)
  );
  UPDATE roadmap_check SET status = 'unchecked'
    WHERE pack_key = 'pl' AND goal_key IN (${institutionGoals});
  CREATE TABLE roadmap_institution (${idAndUuid},
    name TEXT NOT NULL,
    updated_at INTEGER NOT NULL
  );
  CREATE TABLE roadmap_institution_change (${idAndUuid},
    institution TEXT NOT NULL,
    status TEXT NOT NULL,
    epoch_day INTEGER NOT NULL,
    note TEXT,
    updated_at INTEGER NOT NULL
  );
  CREATE INDEX idx_roadmap_institution_change ON roadmap_institution_change (institution, epoch_day);
  CREATE INDEX idx_roadmap_institution_change_epoch_day ON roadmap_institution_change (epoch_day);`;
