/** What a person can note about their cycle. An entry carries it, too. */
import { assertOneOf } from '../tables/validation.ts';

/** "Nothing this month" is something noticed, not the lack of an event. */
export const CYCLE_EVENT_KINDS = ['period_occurred', 'spotting', 'nothing_this_month'] as const;
export type CycleEventKind = (typeof CYCLE_EVENT_KINDS)[number];

export const assertCycleEventKind = (kind: unknown) =>
  assertOneOf(CYCLE_EVENT_KINDS, 'cycle event kind', kind);
