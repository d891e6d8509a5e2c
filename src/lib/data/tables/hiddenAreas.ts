/**
 * Hidden areas. A new journal hides some areas that nobody chose to hide. Their rows are dated before
 * everything else: so they give way to any choice of a person, and an area that has records shows.
 */

const ROADMAP = ['roadmap_goal', 'roadmap_check', 'roadmap_category', 'roadmap_institution'];

/** The tables with the records of each area that a new journal can hide by itself. */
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

/** A condition that holds unless the area is hidden. For names that are written in the code. */
export const areaShows = (area: string) =>
  `NOT EXISTS (SELECT 1 FROM area_state WHERE area = '${area}' AND ${IS_HIDDEN})`;
