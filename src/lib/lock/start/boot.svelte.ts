/** The one start of this page: takes events, shows where it stands, and has the effects run. */
import { writeCachedAccessMode } from '#lib/data/prefs/bootCache.ts';
import { windowCannotKeepFiles } from '#lib/data/journal/journalStorage.ts';
import { isNative } from '#lib/native/platform.ts';
import { chromeState } from '#lib/shell/chromeState.svelte.ts';
import { runOpenTransition } from '#lib/shell/screenChange/openTransition.ts';
import { canMoveScreens, changeScreen } from '#lib/shell/screenChange/screenChange.ts';
import { errorText } from './bootFailures.ts';
import { initialBootMachine, reduceBoot, type BootEffect, type BootEvent } from './bootMachine.ts';
import { gateKind, type BootState } from './bootState.ts';
import { isTypedMode } from '../keys/accessMode.ts';

/**
 * The reducer's latest answer. It isn't reactive, and published may trail it during a transition.
 */
let machine = initialBootMachine();
/**
 * Replaced whole and not changed in place, so raw state is enough for screens to follow it.
 */
let published = $state.raw(machine.boot);
let fadePending = false;
let fades: Promise<unknown> = Promise.resolve();

/** What the screens follow; it can lag behind while a transition is under way. */
export const bootState = new Proxy({} as BootState, {
  // Reads published anew at each access, so a screen tracks it although bootState is a constant.
  // The target stays empty: spreading bootState or listing its keys gives nothing.
  get: (_, field) => published[field as keyof BootState],
});

/** Where the start really stands. */
export const currentBoot = () => machine.boot;

/**
 * Until provideBootEffects has been called, the first event that has an effect throws.
 */
let runEffect: (effect: BootEffect) => void = () => {
  throw new Error('the start has no effects yet');
};

export const provideBootEffects = (run: (effect: BootEffect) => void) => {
  runEffect = run;
};

const reduceSafely = (event: BootEvent) => {
  try {
    return reduceBoot(machine, event);
  } catch (error) {
    // The event that threw left machine untouched, so the failure is reduced from the state before
    // it.
    return reduceBoot(machine, { type: 'boot-failed', message: errorText(error) });
  }
};

export const dispatchBootEvent = (event: BootEvent) => {
  const previous = machine.boot;
  const { machine: next, effects } = reduceSafely(event);
  // Stored before the effects run, so that an effect which dispatches at once builds on the new
  // state.
  machine = next;
  rememberAccessMode(previous, next.boot);
  publish();
  effects.forEach(runEffect);
};

/** The next start draws its lock screen from this. */
const rememberAccessMode = (previous: BootState, { accessMode, status }: BootState) => {
  // With needs-setup, the cache is written even if the mode stayed the same. A mode that isn't
  // typed is stored as null.
  if (accessMode === previous.accessMode && status !== 'needs-setup') return;
  writeCachedAccessMode(isTypedMode(accessMode) ? accessMode : null);
};

const show = () => {
  published = machine.boot;
};

const publish = () => {
  // Compared with what is on screen, not with the previous event, because published can lag.
  const opensApp = gateKind(published) !== 'none' && gateKind(machine.boot) === 'none';
  if (opensApp) void openApp();
  else if (!fadePending) {
    const from = published.status;
    const to = machine.boot.status;
    const isFade = (from === 'booting' && to === 'error') || (from === 'error' && to !== 'error');
    if (isFade) queueFade();
    else show();
  }
};

const openApp = async () => {
  chromeState.appOpening = true;
  try {
    await runOpenTransition(show);
  } finally {
    chromeState.appOpening = false;
  }
};

const queueFade = () => {
  fadePending = true;
  fades = fades.then(() =>
    fadeThrough(() => {
      // Cleared as the new screen is committed, not when the motion ends. Until then, publish
      // leaves changes that don't open the app to this commit, whose show takes the latest boot.
      fadePending = false;
      show();
    }),
  );
};

/** A failure screen doesn't jump into view, and doesn't jump away. */
const fadeThrough = async (commit: () => void) => {
  if (!canMoveScreens()) return commit();
  await changeScreen({ motion: 'fade-through', show: commit });
};

type Failure = Extract<BootEvent, { type: 'boot-failed' | 'journal-open-failed' }>;

export const dispatchFailure = async (failure: Failure) => {
  // Asked in browsers alone. The event waits for the answer, so the machine may have moved on by
  // then.
  const windowCannotKeep = !isNative() && (await windowCannotKeepFiles());
  dispatchBootEvent({ ...failure, windowCannotKeep });
};
