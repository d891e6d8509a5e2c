/** All that the person has noted on their roadmap, and its steps as the screen shows them. */
import { journal, type Journal } from '#lib/data/journal.ts';
import {
  isPackGoalKey,
  PL_LEGAL_INSTITUTIONS,
  PL_LEGAL_PACK,
  roadmapPackOfGoal,
  SOCIAL_PACK,
  type PackGoalKey,
} from '#lib/data/transition/roadmapCatalogue.ts';
import {
  roadmapGoalExtraNote,
  roadmapGoalNote,
  roadmapGoalTitle,
} from '#lib/transition/roadmapGoalTexts.ts';
import type { CustomRoadmapGoal, RoadmapGoalStatus } from '#lib/data/transition/roadmap.ts';

export const readRoadmap = async ({ roadmap }: Journal) => {
  const [legal, social, hiddenLegal, hiddenSocial, ownGoals, categories, institutions, changes] =
    await Promise.all([
      roadmap.getGoalStatuses('pl'),
      roadmap.getGoalStatuses('social'),
      roadmap.getHiddenGoals('pl'),
      roadmap.getHiddenGoals('social'),
      roadmap.getCustomGoals(),
      roadmap.getCategories(),
      roadmap.getInstitutions(),
      roadmap.getInstitutionChanges(),
    ]);
  return {
    /** Of the steps that come with the app; one without a status is unchecked. */
    statuses: new Map([...legal, ...social]),
    /** Steps and institutions of the app that the person doesn't want in their lists. */
    hiddenKeys: [...hiddenLegal, ...hiddenSocial],
    ownGoals,
    categories,
    institutions,
    changes,
  };
};

export type RoadmapRecords = Awaited<ReturnType<typeof readRoadmap>>;

/** A step, whether it came with the app or the person wrote it. */
export interface ShownGoal {
  readonly id: string;
  readonly title: string;
  readonly notes: readonly string[];
  readonly status: RoadmapGoalStatus;
  readonly isOwn: boolean;
}

export const showOwnGoal = ({ id, text, status }: CustomRoadmapGoal): ShownGoal => ({
  id,
  title: text,
  notes: [],
  status,
  isOwn: true,
});

export const showPackGoal = (key: PackGoalKey, records: RoadmapRecords): ShownGoal => ({
  id: key,
  title: roadmapGoalTitle(key),
  notes: [roadmapGoalNote(key), roadmapGoalExtraNote(key)].filter((note) => note !== null),
  status: records.statuses.get(key) ?? 'unchecked',
  isOwn: false,
});

export const findGoal = (id: string, records: RoadmapRecords): ShownGoal | undefined => {
  if (isPackGoalKey(id)) return showPackGoal(id, records);
  const own = records.ownGoals.find((goal) => goal.id === id);
  return own && showOwnGoal(own);
};

/** What can be brought back into the lists that are shown. */
export const listHidden = (
  records: RoadmapRecords | undefined,
  shown: { readonly legal: boolean; readonly social: boolean },
) => {
  if (!records) return { goals: [], institutions: [] };
  const isHidden = ({ key }: { readonly key: string }) => records.hiddenKeys.includes(key);
  const goals = [
    ...(shown.legal ? PL_LEGAL_PACK.goals : []),
    ...(shown.social ? SOCIAL_PACK.goals : []),
  ];
  return {
    goals: goals.filter(isHidden).map(({ key }) => showPackGoal(key, records)),
    institutions: shown.legal ? PL_LEGAL_INSTITUTIONS.filter(isHidden) : [],
  };
};

const NEXT_STATUS: Readonly<Record<RoadmapGoalStatus, RoadmapGoalStatus>> = {
  unchecked: 'checked',
  checked: 'not-my-path',
  'not-my-path': 'unchecked',
};

/** Each tap moves a step on to the next of its three states. */
export const nextGoalStatus = (status: RoadmapGoalStatus) => NEXT_STATUS[status];

export const writeGoalStatus = ({ id, isOwn }: ShownGoal, status: RoadmapGoalStatus) =>
  isOwn
    ? journal.roadmap.setCustomGoalStatus(id, status)
    : journal.roadmap.setGoalStatus(roadmapPackOfGoal(id), id, status);
