/**
 * The steps and institutions that come with the app: keys only, in the order in which they are
 * shown. What the person notes on them is stored under these keys, so a key never changes.
 */
import type { RoadmapGoalStatus } from './roadmap.ts';

const keyed = <Key extends string>(...keys: readonly Key[]) => keys.map((key) => ({ key }));

const LEGAL_GOALS = keyed(
  'pl-legal-birth-certificate',
  'pl-legal-which-court',
  'pl-legal-court-fee',
  'pl-legal-opinions',
  'pl-legal-application',
  'pl-legal-file-it',
  'pl-legal-formal-defects',
  'pl-legal-remote-hearing',
  'pl-legal-closed-hearing',
  'pl-legal-fee-waiver',
  'pl-legal-expert',
  'pl-legal-written-reasons',
  'pl-legal-appeal',
  'pl-legal-final-copy',
  'pl-legal-new-birth-copy',
  'pl-legal-name-usc',
  'pl-legal-document-set',
);

const SOCIAL_GOALS = keyed(
  'social-family',
  'social-friends',
  'social-work',
  'social-name-pronouns',
  'social-accounts',
  'social-clothes',
  'social-voice',
  'social-hair-makeup',
);

export type LegalGoalKey = (typeof LEGAL_GOALS)[number]['key'];
export type PackGoalKey = LegalGoalKey | (typeof SOCIAL_GOALS)[number]['key'];

export interface RoadmapPack {
  readonly key: 'pl' | 'social';
  /** The date on which its texts were last checked against their sources. */
  readonly reviewedOn?: string;
  readonly goals: readonly { readonly key: PackGoalKey }[];
}

/** The Polish court procedure that changes the recorded sex marker, and the papers after it. */
export const PL_LEGAL_PACK: RoadmapPack = {
  key: 'pl',
  reviewedOn: '2026-08-19',
  goals: LEGAL_GOALS,
};

export const SOCIAL_PACK: RoadmapPack = { key: 'social', goals: SOCIAL_GOALS };

/** Who has to learn of the change. They belong to the Polish pack, and are hidden under its key. */
export const PL_LEGAL_INSTITUTIONS = keyed(
  'pl-legal-pesel',
  'pl-legal-id-card',
  'pl-legal-passport',
  'pl-legal-driving-licence',
  'pl-legal-bank',
  'pl-legal-zus-ceidg',
  'pl-legal-employer',
  'pl-legal-diplomas',
);

export const PL_LEGAL_INSTITUTIONS_REVIEWED_ON = '2026-10-30';

export type BuiltInInstitutionKey = (typeof PL_LEGAL_INSTITUTIONS)[number]['key'];

/** Own steps on this track stand among those of the Polish pack; all others in a category. */
export const LEGAL_TRACK = 'legal';

/** The ids of the categories that the app names itself, as long as the person doesn't. */
export const ROADMAP_CATEGORY_TRACKS = ['social', 'presentational', 'medical'] as const;

const holdsKey =
  <Key extends string>(items: readonly { readonly key: Key }[]) =>
  (key: string): key is Key =>
    items.some((item) => item.key === key);

const isSocialGoalKey = holdsKey(SOCIAL_PACK.goals);

export const isPackGoalKey = holdsKey([...PL_LEGAL_PACK.goals, ...SOCIAL_PACK.goals]);

export const isBuiltInInstitutionKey = holdsKey(PL_LEGAL_INSTITUTIONS);

/** Institutions are kept under the Polish pack, too. */
export const roadmapPackOfGoal = (key: string): RoadmapPack['key'] =>
  isSocialGoalKey(key) ? 'social' : 'pl';

/** What is stored about one of these steps, or about an institution that the person hid. */
export interface RoadmapCheck {
  readonly packKey: string;
  readonly goalKey: string;
  readonly status: RoadmapGoalStatus;
  readonly hidden: boolean;
  readonly updatedAt: number;
}

/** Earlier versions had steps for all of life here, and one step for all institutions together. */
const RETIRED_GOAL = /^pl-(social|presentational|medical)-|^pl-legal-institutions$/;

/** A check from a backup, as this version would have stored it; null for one that says nothing. */
export const normalizeArchivedRoadmapCheck = (check: RoadmapCheck): RoadmapCheck | null => {
  if (RETIRED_GOAL.test(check.goalKey)) return null;
  if (!isBuiltInInstitutionKey(check.goalKey)) return check;
  // How far an institution has come stands in its changes; institutions were once ticked off.
  return check.hidden ? { ...check, status: 'unchecked' } : null;
};
