/** Which entries tell of a bad moment: no screen may bring one back as a good one. */
import { BAD_REGION_MAX } from '../body/bodyRegions.ts';
import { BAD_MOMENT_MOOD_MAX, BAD_MOMENT_TAG_KEYS } from './entryContent.ts';
import { carriesTag } from './entrySearch.ts';
import type { SqlFragment } from '../tables/sqlRows.ts';

/** A condition on entries, aliased e, that is never null. */
export const isBadMoment = (tagIds: readonly string[] = BAD_MOMENT_TAG_KEYS): SqlFragment => {
  const tagged = carriesTag(tagIds);
  return {
    sql: `(coalesce(e.mood <= ${BAD_MOMENT_MOOD_MAX}, 0) OR ${tagged.sql} OR EXISTS (
      SELECT 1 FROM entry_body_region r WHERE r.entry_id = e.id AND r.value <= ${BAD_REGION_MAX}))`,
    params: tagged.params,
  };
};
