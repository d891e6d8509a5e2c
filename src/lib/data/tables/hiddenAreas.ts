/**
 * Areas out of sight. A new journal leaves some out that nobody chose to hide: their rows are dated
 * before everything else, so that they give way to any choice of another device, and hide nothing that
 * is there.
 */

const ROADMAP = ['roadmap_goal', 'roadmap_check', 'roadmap_category', 'roadmap_institution'];

/** Where the records stand of each area that a new journal can leave out. */
const RECORD_TABLES: Readonly<Record<string, readonly string[]>> = {
  procedures: ['procedure'],
  progressPhotos: ['progress_photo'],
  hairRemovalSessions: ['hair_removal_session'],
  wearSessions: ['wear_session'],
  roadmapGoals: ROADMAP,
  roadmapCategories: ROADMAP,
  roadmapChecks: ROADMAP,
  tryouts: ['tryout'],
  letters: ['letter'],
  documents: ['document'],
};

const holdsRecords = Object.entries(RECORD_TABLES).map(([area, tables]) => {
  const found = tables.map((table) => `EXISTS (SELECT 1 FROM ${table})`).join(' OR ');
  return `WHEN '${area}' THEN ${found}`;
});

/** For a row of `area_state`. */
export const IS_HIDDEN = `(hidden = 1 AND (
  updated_at > 0 OR NOT CASE area ${holdsRecords.join(' ')} ELSE 0 END
))`;

/** Holds unless the area is out of sight, whose name is written in the code. */
export const areaShows = (area: string) =>
  `NOT EXISTS (SELECT 1 FROM area_state WHERE area = '${area}' AND ${IS_HIDDEN})`;
