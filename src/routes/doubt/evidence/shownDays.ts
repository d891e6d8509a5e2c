/** A few good moments to begin with; the others wait until somebody asks for them. */
import type { DayGroup } from '#lib/journal-views/dayEntry/grouping.ts';

const FIRST_SHOWN = 6;

/** Days are never split, so a few more than `budget` may show. */
export const splitShownGroups = <Entry>(
  groups: readonly DayGroup<Entry>[],
  budget = FIRST_SHOWN,
) => {
  let [days, entries] = [0, 0];
  while (days < groups.length && entries < budget) entries += groups[days++].entries.length;
  return { shown: groups.slice(0, days), held: groups.slice(days) };
};
