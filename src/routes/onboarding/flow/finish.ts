/** Writes what was answered, and leaves the setup. */
import {
  areaVisibilityKeys,
  TOGGLEABLE_AREAS,
  type AreaCatalogueEntry,
  type AreaKey,
} from '#lib/areas/areaCatalogue.ts';
import { journal } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { accessModeLocks } from '#lib/lock/keys/accessMode.ts';
import { bootState } from '#lib/lock/start/boot.svelte.ts';
import { isNative } from '#lib/native/platform.ts';
import { markCaughtUp } from '#lib/shell/whatChanged.ts';
import type { SetupAnswers } from './answers.svelte.ts';

/** What most people use on an ordinary day. */
export const DEFAULT_SETUP_AREAS: readonly AreaKey[] = [
  'care',
  'appointments',
  'milestones',
  'effects',
  'voice-benchmark',
  // The safe space: nobody should have to look for it on a bad day.
  'doubt',
];

/** A slow save goes on in the background. */
export const SETUP_FLUSH_WAIT_MS = 2000;

interface Situation {
  readonly restoring: boolean;
  /** The journal was in use before: its areas are as the person left them. */
  readonly wasOnboarded: boolean;
}

export const setupAreaVisibility = (
  { restoring, wasOnboarded }: Situation,
  chosen: readonly AreaKey[] = DEFAULT_SETUP_AREAS,
) =>
  restoring || wasOnboarded
    ? []
    : TOGGLEABLE_AREAS.map((entry) => ({ entry, hidden: !chosen.includes(entry.key) }));

const visibilityKeys = (rows: readonly { readonly entry: AreaCatalogueEntry }[]) =>
  rows.flatMap(({ entry }) => areaVisibilityKeys(entry));

/** `onboarded` comes last: whatever fails before leads back into the setup. */
export const writeAnswers = async (answers: SetupAnswers, situation: Situation) => {
  const isFresh = !situation.restoring && !situation.wasOnboarded;
  const areas = setupAreaVisibility(situation, answers.areas);
  if (areas.length > 0) {
    const isLeftOut = ({ key }: AreaCatalogueEntry) => !DEFAULT_SETUP_AREAS.includes(key);
    const chosen = areas.filter(({ entry, hidden }) => hidden !== isLeftOut(entry));
    const leftOut = areas.filter(({ entry }) => isLeftOut(entry));
    await journal.areaStates.leaveOutAtFirst(visibilityKeys(leftOut));
    for (const hidden of [true, false]) {
      const keys = visibilityKeys(chosen.filter((area) => area.hidden === hidden));
      await journal.areaStates.setAreasHidden(keys, hidden);
    }
  }
  if (isFresh && answers.areas) prefs.onboardingAreas = [...answers.areas];
  const categories = isFresh ? await journal.effectCategories.getEffectCategories() : [];
  for (const topic of ['genital', 'sexual'] as const) {
    const answer = answers[topic];
    // Without an answer nothing is written: it would win over an answer given on another device.
    const isOn = categories.some(({ key, enabled }) => key === topic && enabled);
    if (answer !== undefined || isOn) {
      await journal.effectCategories.setCategoryEnabled(topic, answer ?? false);
    }
  }
  if (isFresh || answers.cycle !== undefined) prefs.cycleTrackingChoice = answers.cycle ?? false;
  // A backup brings its own name and scales, which count more than answers given before.
  if (!situation.restoring) {
    const name = answers.name.trim();
    if (name) prefs.name = name;
    if (answers.scales) prefs.activeScales = [...answers.scales];
  }
  if (answers.lockAfter && accessModeLocks(bootState.accessMode, isNative())) {
    prefs.lockAfter = answers.lockAfter;
  }
  if (!answers.disguise) prefs.disguise = false;
  markCaughtUp();
  prefs.onboarded = true;
};

interface FinishSteps {
  readonly writeAnswers: () => Promise<unknown>;
  readonly flushWrites: () => Promise<unknown>;
  readonly disguise: boolean;
  readonly turnOnDisguise: () => Promise<unknown>;
  readonly leaveSetup: () => Promise<unknown>;
}

/** The disguise can close the app: it waits until everything else is kept. */
export const finishSetup = async (steps: FinishSteps) => {
  await steps.writeAnswers();
  try {
    if (steps.disguise) {
      await steps.flushWrites();
      await steps.turnOnDisguise();
    } else {
      await atMost(SETUP_FLUSH_WAIT_MS, steps.flushWrites());
    }
  } catch (error) {
    const what = steps.disguise
      ? 'Could not apply the disguise at the end of setup'
      : 'Could not confirm the setup answers were saved';
    console.error(what, error);
  }
  await steps.leaveSetup();
};

const atMost = async (ms: number, work: Promise<unknown>) => {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const patience = new Promise((resolve) => (timer = setTimeout(resolve, ms)));
  try {
    await Promise.race([work, patience]);
  } finally {
    clearTimeout(timer);
  }
};
