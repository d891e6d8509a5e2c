/** An era as its sheet edits it, and what there is to say about it before it is saved. */
import { epochDayFromIsoDate, isoDateOfEpochDay } from '#lib/data/rules/epochDay.ts';
import {
  eraSpanWithin,
  findEraConflict,
  type Era,
  type JournalBounds,
} from '#lib/data/transition/eras.ts';
import { formatDayShort } from '#lib/kit/format/days.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { eraTexts } from './eraTexts.ts';
import type { Milestone } from '#lib/data/transition/milestones.ts';

export interface EraDraft {
  id?: string;
  name: string;
  /** "YYYY-MM-DD", or empty for an open end. */
  start: string;
  end: string;
}

/** How one end of an era is chosen. */
export type EraBoundMode = 'day' | 'milestone' | 'open';

const isoDateOrEmpty = (day: number | null) => (day === null ? '' : isoDateOfEpochDay(day));

export const eraDraftOf = ({ id, name, startEpochDay, endEpochDay }: Era): EraDraft => ({
  id,
  name,
  start: isoDateOrEmpty(startEpochDay),
  end: isoDateOrEmpty(endEpochDay),
});

export const eraFromDraft = ({ id, name, start, end }: EraDraft) => ({
  id,
  name: name.trim(),
  startEpochDay: epochDayFromIsoDate(start) ?? null,
  endEpochDay: epochDayFromIsoDate(end) ?? null,
});

/** Empty while nothing stands in the way, and while the era has no name to speak of. */
export const describeEraConflict = (draft: EraDraft, eras: readonly Era[]): string => {
  const era = eraFromDraft(draft);
  const conflict = era.name ? findEraConflict(eras, era) : null;
  if (!conflict) return '';
  if (conflict.kind === 'inverted') return kitMessages.endBeforeStart;
  return eraTexts[conflict.kind](conflict.with.name);
};

/** What an open end means for the journal as it is. */
export const describeEraCoverage = (draft: EraDraft, bounds: JournalBounds | null): string => {
  const era = eraFromDraft(draft);
  const isOpen = era.startEpochDay === null || era.endEpochDay === null;
  const span = isOpen && era.name && bounds ? eraSpanWithin(era, bounds) : null;
  if (!span) return '';
  return eraTexts.covers(formatDayShort(span.startEpochDay), formatDayShort(span.endEpochDay));
};

type Dated = Pick<Milestone, 'id' | 'epochDay'>;

export const eraBoundMode = (bound: string, milestones: readonly Dated[]): EraBoundMode => {
  if (!bound) return 'open';
  const day = epochDayFromIsoDate(bound);
  return milestones.some(({ epochDay }) => epochDay === day) ? 'milestone' : 'day';
};

/** Of milestones in order, newest first: the later of two that are equally near. */
export const nearestMilestone = <Candidate extends Dated>(
  bound: string,
  milestones: readonly Candidate[],
): Candidate | undefined => {
  const day = epochDayFromIsoDate(bound) ?? Infinity;
  const distance = ({ epochDay }: Candidate) => Math.abs(epochDay - day);
  return milestones.reduce<Candidate | undefined>(
    (nearest, next) => (nearest && distance(nearest) <= distance(next) ? nearest : next),
    undefined,
  );
};
