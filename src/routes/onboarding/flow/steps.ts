/** The steps of the first-run setup: their order, and which of them a restored backup answers itself. */
import { ARCHIVED_PREFERENCE_KEYS, type PreferenceKey } from '#lib/data/prefs/preferenceTables.ts';

export const SETUP_STEPS = [
  'welcome',
  'name',
  'flag',
  'scales',
  'features',
  'lock',
  'permissions',
  'disguise',
  'done',
] as const;

export type SetupStep = (typeof SETUP_STEPS)[number] | 'restore';
export type StepList = readonly SetupStep[];

/**
 * The record is typed by SetupStep, so a new step doesn't compile until its preferences are listed
 * here.
 */
const STEP_SETTINGS: Readonly<Record<SetupStep, readonly PreferenceKey[]>> = {
  welcome: [],
  restore: [],
  name: ['name'],
  flag: ['palette'],
  scales: ['activeScales'],
  features: ['cycleTrackingChoice'],
  lock: ['lockAfter'],
  permissions: [],
  disguise: ['disguise'],
  done: [],
};

const archivedKeys: readonly PreferenceKey[] = ARCHIVED_PREFERENCE_KEYS;

/**
 * The length has to be checked because every() is true for an empty list: without it, permissions
 * and done would drop out of the restore list.
 */
export const isStepCarriedByArchive = (step: SetupStep) =>
  STEP_SETTINGS[step].length > 0 && STEP_SETTINGS[step].every((key) => archivedKeys.includes(key));

export const setupSteps = (): StepList => SETUP_STEPS;

export const restoreSetupSteps = (): StepList => [
  'welcome',
  'restore',
  ...SETUP_STEPS.slice(1).filter((step) => !isStepCarriedByArchive(step)),
];

/**
 * The last step leads to itself, and a step that isn't in the list leads to the first one.
 */
export const nextStep = (list: StepList, step: SetupStep) =>
  list[Math.min(list.indexOf(step) + 1, list.length - 1)];

/**
 * The first step leads back to itself, as does a missing one to the first.
 */
export const previousStep = (list: StepList, step: SetupStep) =>
  list[Math.max(list.indexOf(step) - 1, 0)];

export const isSkippableStep = (step: SetupStep) => !['welcome', 'restore', 'done'].includes(step);

const WELCOME_GROWTH = 1.6;
const LEAST_GROWTH = 0.42;

/** How far the coloured field has grown: it shows how much of the way is done. */
export const stepGrowth = (list: StepList, step: SetupStep) => {
  if (step === 'welcome') return WELCOME_GROWTH;
  const last = list.length - 1;
  if (last < 1) return 1;
  // A step missing from the list counts as position 0 and gives 0.42; the second of nine gives
  // 0.42 + 0.58 * 1 / 8 = 0.4925.
  const position = Math.max(0, list.indexOf(step));
  return LEAST_GROWTH + ((1 - LEAST_GROWTH) * position) / last;
};
