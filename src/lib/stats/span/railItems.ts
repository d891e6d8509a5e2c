/** What of the person's history lies on the time rail, and can be chosen as a span. */
import { defaultSpan } from './spans.ts';
import type { ChartAnnotation } from '#lib/data/rules/chartAnnotations.ts';
import type { DayRange, EpochDay } from '#lib/data/rules/epochDay.ts';
import type { Era } from '#lib/data/transition/eras.ts';

/** The open ends run on beyond the rail. */
interface RailSpan extends DayRange {
  readonly id: string;
  readonly name: string;
  /**
   * For an era this means that it has no start date. One that has a date before the rail is cut to
   * fit but does not count as open.
   */
  readonly openStart: boolean;
  readonly openEnd: boolean;
}

export type RailEra = RailSpan;

export const HISTORY_KINDS = ['regimen', 'tryout'] as const;
export type HistoryKind = (typeof HISTORY_KINDS)[number];

export interface RailHistorySpan extends RailSpan {
  readonly kind: HistoryKind;
}

export interface RailDay {
  readonly id: string;
  readonly name: string;
  readonly epochDay: EpochDay;
}

/**
 * A missing date takes the rail's own bound, then both ends are cut to the rail. An era wholly
 * outside turns over and is dropped: on a rail from 100 to 200, one without a start that ends on
 * 50 becomes 100 to 50. One that touches the rail on a single day stays.
 */
export const clipErasToRail = (eras: readonly Era[], from: EpochDay, to: EpochDay): RailEra[] =>
  eras
    .map(({ id, name, startEpochDay, endEpochDay }) => ({
      id,
      name,
      start: Math.max(from, startEpochDay ?? from),
      end: Math.min(to, endEpochDay ?? to),
      openStart: startEpochDay === null,
      openEnd: endEpochDay === null,
    }))
    .filter(({ start, end }) => start <= end);

const isHistoryKind = (kind: string): kind is HistoryKind =>
  (HISTORY_KINDS as readonly string[]).includes(kind);

/**
 * Returning an empty array drops an annotation of another kind, and the check narrows `kind` in
 * the same step. The bounds are taken over as they come, not cut to a rail here.
 */
export const toRailHistory = (annotations: readonly ChartAnnotation[]): RailHistorySpan[] =>
  annotations.flatMap(({ id, kind, name, fromEpochDay, toEpochDay, ...ends }) =>
    isHistoryKind(kind)
      ? {
          id,
          kind,
          name: name ?? '',
          start: fromEpochDay,
          end: toEpochDay,
          openStart: !ends.startsInRange,
          openEnd: !ends.endsInRange,
        }
      : [],
  );

/**
 * Only the first day of an annotation counts. Days outside the rail are still included;
 * `buildRailItems` leaves them out.
 */
export const toRailDays = (
  annotations: readonly ChartAnnotation[],
  wanted: 'milestone' | 'surgery',
): RailDay[] =>
  annotations
    .filter(({ kind }) => kind === wanted)
    .map(({ id, name, fromEpochDay }) => ({ id, name: name ?? '', epochDay: fromEpochDay }));

// What the signs on the rail mean

export const presentHistoryKinds = (
  history: readonly Pick<RailHistorySpan, 'kind'>[],
): HistoryKind[] => HISTORY_KINDS.filter((kind) => history.some((span) => span.kind === kind));

/**
 * The joint kind exists in the legend only; in the list each item keeps its own kind.
 */
export type RailLegendKind = RailItemKind | 'milestone-and-surgery';

/** Milestones and surgeries share a sign. */
export const railLegendKinds = (
  history: readonly Pick<RailHistorySpan, 'kind'>[],
  milestones: readonly unknown[],
  surgeries: readonly unknown[],
  erasShown: boolean,
): RailLegendKind[] => {
  const hasBoth = milestones.length > 0 && surgeries.length > 0;
  // The order here is the order of the legend. `hasBoth` shuts out the two single kinds, so the
  // shared sign is explained once.
  const kinds: (RailLegendKind | false)[] = [
    erasShown && 'era',
    ...presentHistoryKinds(history),
    hasBoth && 'milestone-and-surgery',
    !hasBoth && milestones.length > 0 && 'milestone',
    !hasBoth && surgeries.length > 0 && 'surgery',
  ];
  return kinds.filter((kind) => kind !== false);
};

// The same as a list

const RAIL_ITEM_KIND_ORDER = ['era', 'regimen', 'tryout', 'milestone', 'surgery'] as const;
/**
 * Taken from the sort order, so a new kind cannot be added without giving it a place there.
 */
export type RailItemKind = (typeof RAIL_ITEM_KIND_ORDER)[number];

export interface RailItem extends DayRange {
  readonly id: string;
  readonly kind: RailItemKind;
  readonly name: string;
  /**
   * Equal bounds are not enough to tell, since a span may also last one day; `spanOfRailItem`
   * treats the two differently.
   */
  readonly isDay: boolean;
}

interface RailContent {
  readonly eras: readonly RailEra[];
  readonly history: readonly RailHistorySpan[];
  readonly milestones: readonly RailDay[];
  readonly surgeries: readonly RailDay[];
}

/**
 * The later end goes first, then the later start: 10 to 20 comes before 5 to 20. The order of
 * kinds and then the id settle what is left, so the result does not depend on the order of the
 * input.
 */
const byPlace = (a: RailItem, b: RailItem) =>
  b.end - a.end ||
  b.start - a.start ||
  RAIL_ITEM_KIND_ORDER.indexOf(a.kind) - RAIL_ITEM_KIND_ORDER.indexOf(b.kind) ||
  (a.id < b.id ? -1 : 1);

/** The latest first. */
export const buildRailItems = (
  { eras, history, milestones, surgeries }: RailContent,
  from: EpochDay,
  to: EpochDay,
): RailItem[] => {
  // Does not check the rail's bounds, so eras have to come through `clipErasToRail` first.
  const spanItem = (kind: RailItemKind, { id, name, start, end }: RailSpan): RailItem => ({
    id,
    kind,
    name,
    start,
    end,
    isDay: false,
  });
  // Days are checked here, with both ends of the rail included. A day gets equal bounds so that it
  // sorts among the spans.
  const dayItems = (kind: RailItemKind, days: readonly RailDay[]): RailItem[] =>
    days
      .filter(({ epochDay }) => epochDay >= from && epochDay <= to)
      .map(({ id, name, epochDay }) => ({
        id,
        kind,
        name,
        start: epochDay,
        end: epochDay,
        isDay: true,
      }));
  // The spread makes a new array, so sorting in place leaves the caller's lists alone.
  return [
    ...eras.map((era) => spanItem('era', era)),
    ...history.map((span) => spanItem(span.kind, span)),
    ...dayItems('milestone', milestones),
    ...dayItems('surgery', surgeries),
  ].sort(byPlace);
};

/** A single day stands for the time that led up to it. */
export const spanOfRailItem = (
  { start, end, isDay }: Pick<RailItem, 'start' | 'end' | 'isDay'>,
  railStart: EpochDay,
): DayRange => (isDay ? defaultSpan(railStart, end) : { start, end });
