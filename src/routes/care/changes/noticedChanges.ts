/** What the screen shows of the changes that somebody noticed, and of those they could notice. */
import { effectsOfDrugs, withoutRetiredEffectTypes } from '#lib/care/offeredEffects.ts';
import { severityLabel } from '#lib/messages/vocabularyNames.ts';
import {
  CHANGE_DIRECTIONS,
  type ChangeDirection,
  type NoticedMark,
} from './timelines/noticedAxis.ts';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import type { EffectCategory } from '#lib/data/health/effectCategories.ts';
import type { PersonalEffectMarker, PersonalEffectType } from '#lib/data/health/personalEffects.ts';
import type { SideEffect } from '#lib/data/health/sideEffects.ts';
import type { Journal } from '#lib/data/journal.ts';
import type { AreaStates } from '#lib/data/rules/areaVisibility.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { Milestone } from '#lib/data/transition/milestones.ts';

/**
 * Each field holds the result of one read in loadChangeRecords, unfiltered; narrowing and grouping
 * are left to the functions below.
 */
export interface ChangeRecords {
  readonly episodes: readonly RegimenEpisode[];
  readonly milestones: readonly Milestone[];
  readonly markers: readonly PersonalEffectMarker[];
  readonly sideEffects: readonly SideEffect[];
  readonly areaStates: AreaStates;
}

/** All at once: without the markers, a change would look as if it had never been noticed. */
export const loadChangeRecords = async (
  journal: Pick<
    Journal,
    'regimen' | 'milestones' | 'personalEffects' | 'sideEffects' | 'areaStates'
  >,
): Promise<ChangeRecords> => {
  // The reads run side by side, but Promise.all hands back results in the order of the array, so
  // the names on the left must keep the order of the calls. One failing read rejects the whole
  // load, and no partial records come out.
  const [episodes, milestones, markers, sideEffects, areaStates] = await Promise.all([
    journal.regimen.getEpisodes(),
    journal.milestones.getMilestones(),
    journal.personalEffects.getMarkers(),
    journal.sideEffects.getSideEffects(),
    journal.areaStates.getAreaStates(),
  ]);
  return { episodes, milestones, markers, sideEffects, areaStates };
};

/** When each effect was first noticed, by its key. */
export const noticedDays = (
  markers: readonly PersonalEffectMarker[],
): ReadonlyMap<string, EpochDay> =>
  new Map(markers.map(({ effect, firstNoticedEpochDay }) => [effect, firstNoticedEpochDay]));

/** What the hormones taken so far can bring; what was noticed stays in any case. */
export const listShownEffects = (
  types: readonly PersonalEffectType[],
  noticed: ReadonlyMap<string, EpochDay>,
  episodes: readonly RegimenEpisode[],
  today: EpochDay,
): PersonalEffectType[] => {
  // The keys already noticed go along with the types. Whatever is dropped here can't come back
  // below, since the last filter only picks from this list.
  const offered = withoutRetiredEffectTypes(types, new Set(noticed.keys()));
  // An episode counts from its first day on, and its end isn't looked at: one that ended last year
  // still brings its effects, one that starts tomorrow doesn't yet.
  const drugs = episodes
    .filter(({ drugClass, startEpochDay }) => drugClass === 'hrt' && startEpochDay <= today)
    .map(({ drug }) => drug);
  // The set compares by identity, so the lookup below relies on effectsOfDrugs handing back the
  // very objects of the offered list, not copies.
  const expected = new Set(effectsOfDrugs(offered, drugs));
  return offered.filter((type) => expected.has(type) || noticed.has(type.key));
};

/**
 * The key is the category's own, or 'none', as groupByCategory builds it; groupByDirection puts
 * the direction in front. The name, not the place, tells the group without a category apart, for
 * that one also has place 0.
 */
export interface EffectGroup {
  readonly key: string;
  /** Null for changes without a category. */
  readonly name: string | null;
  /** Of its category in the list, for its colour. */
  readonly place: number;
  /**
   * Never empty in a group that is handed out, as groupByCategory drops those without types.
   */
  readonly types: readonly PersonalEffectType[];
}

/**
 * Groups and marks both take the direction from here, so a change without one lands under 'other'
 * in either.
 */
const directionOf = ({ direction }: PersonalEffectType): ChangeDirection => direction ?? 'other';

/**
 * One category can turn up under several directions, so its key is prefixed to stay distinct, as
 * in 'feminizing::none' and 'other::none'. Directions keep the order of CHANGE_DIRECTIONS, and
 * those without any types are left out.
 */
export const groupByDirection = (
  types: readonly PersonalEffectType[],
  categories: readonly EffectCategory[],
) =>
  CHANGE_DIRECTIONS.map((direction) => ({
    direction,
    groups: groupByCategory(
      types.filter((type) => directionOf(type) === direction),
      categories,
    ).map((group) => ({ ...group, key: `${direction}::${group.key}` })),
  })).filter(({ groups }) => groups.length > 0);

/** In the order of the categories; last what has none, or one that this version doesn't know. */
export const groupByCategory = (
  types: readonly PersonalEffectType[],
  categories: readonly EffectCategory[],
): EffectGroup[] => {
  const isIn = (key: string) => (type: PersonalEffectType) => type.categoryKey === key;
  // A type with no category key and one whose key matches nothing in the list both end up here, so
  // no type gets lost.
  const others = types.filter((type) => !categories.some(({ key }) => isIn(key)(type)));
  // Places are given before empty groups are filtered out. With three categories of which the
  // second is empty, the others keep places 0 and 2, and so their colours.
  return [
    ...categories.map(({ key, name }, place) => ({
      key,
      name,
      place,
      types: types.filter(isIn(key)),
    })),
    { key: 'none', name: null, place: 0, types: others },
  ].filter((group) => group.types.length > 0);
};

/**
 * Marks come out unsorted by day, effects before side effects; layoutNoticedAxis sorts them
 * itself. A noticed key without a type in the list yields no mark.
 */
export const listNoticedMarks = (
  types: readonly PersonalEffectType[],
  noticed: ReadonlyMap<string, EpochDay>,
  sideEffects: readonly SideEffect[],
): NoticedMark[] => [
  ...types.flatMap((type): NoticedMark[] => {
    const firstNoticedEpochDay = noticed.get(type.key);
    // Compared with undefined rather than tested for truth, because day 0 is a day like any other.
    if (firstNoticedEpochDay === undefined) return [];
    return [
      {
        key: type.key,
        kind: 'personal-effect',
        label: type.name,
        direction: directionOf(type),
        firstNoticedEpochDay,
        severity: null,
      },
    ];
  }),
  ...sideEffects.map(({ id, name, epochDay, severity }): NoticedMark => ({
    key: id,
    kind: 'side-effect',
    label: name,
    direction: 'other',
    firstNoticedEpochDay: epochDay,
    severity: severityLabel(severity),
  })),
];
