/** Which entries tell of a bad moment: only with its star may a screen bring one back as a good one. */
import { BAD_MOMENT_MOOD_MAX, BAD_MOMENT_TAG_KEYS } from './entryContent.ts';
import { carriesTag } from './entrySearch.ts';
import type { SqlFragment } from '../tables/sqlRows.ts';

/**
 * A condition on entries, aliased e, that is never null. A part of the body that felt wrong isn't
 * enough: for many that is so on each day, whatever the day was like.
 */
export const isBadMoment = (tagIds: readonly string[] = BAD_MOMENT_TAG_KEYS): SqlFragment => {
  const tagged = carriesTag(tagIds);
  return {
    sql: `(coalesce(e.mood <= ${BAD_MOMENT_MOOD_MAX}, 0) OR ${tagged.sql})`,
    params: tagged.params,
  };
};
