/** The day from which the months on hormones are counted. */
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { Milestone } from '#lib/data/transition/milestones.ts';

export const HRT_START_TEMPLATE = 'hrt_start';

export interface HrtStart {
  readonly epochDay: EpochDay;
  /** Where the day comes from. `hand`: the person set it, and can clear it again. */
  readonly source:
    { readonly kind: 'hand' } | { readonly kind: 'milestone' | 'episode'; readonly id: string };
}

/** Of several on one day the first in the list. */
const earliest = <Dated>(records: readonly Dated[], dayOf: (record: Dated) => EpochDay) =>
  records.toSorted((a, b) => dayOf(a) - dayOf(b)).at(0);

export const resolveHrtStart = (
  episodes: readonly RegimenEpisode[],
  setByHand: EpochDay | null,
  milestones: readonly Milestone[],
): HrtStart | null => {
  if (setByHand !== null) return { epochDay: setByHand, source: { kind: 'hand' } };
  const milestone = earliest(
    milestones.filter(({ templateKey }) => templateKey === HRT_START_TEMPLATE),
    ({ epochDay }) => epochDay,
  );
  if (milestone) {
    return { epochDay: milestone.epochDay, source: { kind: 'milestone', id: milestone.id } };
  }
  const episode = earliest(
    episodes.filter(({ drugClass }) => drugClass === 'hrt'),
    ({ startEpochDay }) => startEpochDay,
  );
  return episode
    ? { epochDay: episode.startEpochDay, source: { kind: 'episode', id: episode.id } }
    : null;
};
