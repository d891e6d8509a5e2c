/**
 * Which entries tell of a bad moment. No screen shows such an entry as a good memory, unless it is starred.
 */
import { BAD_MOMENT_MOOD_MAX, BAD_MOMENT_TAG_KEYS } from './entryContent.ts';
import { carriesTag } from './entrySearch.ts';
import type { SqlFragment } from '../tables/sqlRows.ts';

/**
 * An SQL condition on entries, aliased `e`, that is never null. A body region that felt wrong doesn't make
 * a bad moment: for many people that is so every day, whatever the day was like.
 */
export const isBadMoment = (tagIds: readonly string[] = BAD_MOMENT_TAG_KEYS): SqlFragment => {
  const tagged = carriesTag(tagIds);
  return {
    sql: `(coalesce(e.mood <= ${BAD_MOMENT_MOOD_MAX}, 0) OR ${tagged.sql})`,
    params: tagged.params,
  };
};
