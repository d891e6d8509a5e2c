/** The roadmap as the person sees it: what is shown of it, and how much is still to do. */
import {
  PL_LEGAL_INSTITUTIONS,
  LEGAL_TRACK,
  SOCIAL_PACK,
  type RoadmapPack,
} from '#lib/data/transition/roadmapCatalogue.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type {
  CustomRoadmapGoal,
  InstitutionChange,
  InstitutionChangeStatus,
  RoadmapCategory,
  RoadmapGoalStatus,
  RoadmapInstitution,
} from '#lib/data/transition/roadmap.ts';

type PackGoals = RoadmapPack['goals'];

const withoutHidden = <Item extends { readonly key: string }>(
  items: readonly Item[],
  hiddenKeys: readonly string[],
) => items.filter(({ key }) => !hiddenKeys.includes(key));

// Steps

/** The steps of the Polish court are shown to those who asked for them, in either language. */
export const isPlLegalPackShown = (choice: boolean | null): boolean => choice === true;

export const listShownSocialGoals = (shown: boolean, hiddenKeys: readonly string[]): PackGoals =>
  shown ? withoutHidden(SOCIAL_PACK.goals, hiddenKeys) : [];

export interface RoadmapView {
  readonly goals: PackGoals;
  /** The person's own steps among those of the pack. */
  readonly legalGoals: readonly CustomRoadmapGoal[];
  readonly categories: readonly {
    readonly category: RoadmapCategory;
    readonly goals: readonly CustomRoadmapGoal[];
  }[];
}

export const buildRoadmapView = (
  pack: RoadmapPack,
  packShown: boolean,
  ownGoals: readonly CustomRoadmapGoal[],
  hiddenKeys: readonly string[],
  categories: readonly RoadmapCategory[],
): RoadmapView => {
  const onTrack = (track: string) => ownGoals.filter((goal) => goal.track === track);
  return {
    goals: packShown ? withoutHidden(pack.goals, hiddenKeys) : [],
    legalGoals: packShown ? onTrack(LEGAL_TRACK) : [],
    categories: categories.map((category) => ({ category, goals: onTrack(category.id) })),
  };
};

export const countUncheckedGoals = (goals: readonly CustomRoadmapGoal[]): number =>
  goals.filter(({ status }) => status === 'unchecked').length;

/** Each category counts its own steps. */
export const countUncheckedRoadmapGoals = (
  { goals, legalGoals }: RoadmapView,
  statusOf: (key: string) => RoadmapGoalStatus,
): number =>
  goals.filter(({ key }) => statusOf(key) === 'unchecked').length + countUncheckedGoals(legalGoals);

// Institutions

/** Both null: nothing has been noted yet. */
export interface InstitutionProgress {
  readonly status: InstitutionChangeStatus | null;
  readonly epochDay: EpochDay | null;
}

/** Of several changes on the latest day, the one noted last counts. */
export const latestInstitutionStatus = (
  changes: readonly InstitutionChange[],
): InstitutionProgress =>
  changes.reduce<InstitutionProgress>(
    (latest, { status, epochDay }) =>
      epochDay >= (latest.epochDay ?? -Infinity) ? { status, epochDay } : latest,
    { status: null, epochDay: null },
  );

export interface ShownInstitutions {
  readonly builtIns: typeof PL_LEGAL_INSTITUTIONS;
  readonly own: readonly RoadmapInstitution[];
}

export const listShownInstitutions = (
  packShown: boolean,
  own: readonly RoadmapInstitution[],
  hiddenKeys: readonly string[],
): ShownInstitutions =>
  packShown
    ? { builtIns: withoutHidden(PL_LEGAL_INSTITUTIONS, hiddenKeys), own }
    : { builtIns: [], own: [] };

export const countOpenInstitutions = (
  { builtIns, own }: ShownInstitutions,
  changes: readonly InstitutionChange[],
): number => {
  const ids: string[] = [...builtIns.map(({ key }) => key), ...own.map(({ id }) => id)];
  const isDone = (id: string) =>
    latestInstitutionStatus(changes.filter(({ institution }) => institution === id)).status ===
    'done';
  return ids.filter((id) => !isDone(id)).length;
};
