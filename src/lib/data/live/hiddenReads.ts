/**
 * Slows the reads of tabs that are kept but not shown: a run that a newer one replaces in the
 * meantime never reaches the database.
 */
import { getContext, setContext, untrack } from 'svelte';

const WAIT_MS = 75;
const CONTEXT = Symbol('door activity');

export type DoorActivity = () => boolean;

const waiting = new Map<DoorActivity, Set<() => void>>();
const alwaysActive: DoorActivity = () => true;

/**
 * A door is one tab of the app with the screen in it; it is kept when another tab is shown. It gives
 * the components inside it the answer to "is this tab shown now?".
 */
export const setDoorActivity = (isActive: DoorActivity) => setContext(CONTEXT, isActive);

let restingActivity: DoorActivity | undefined;

/**
 * While `isLeaving` holds, the live reads that `make` creates wait like those of a hidden tab: their
 * screen is about to close, and the reads of the next screen come first.
 */
export const restWhile = <Made>(isLeaving: () => boolean, make: () => Made): Made => {
  const isShown = getDoorActivity();
  restingActivity = () => isShown() && !untrack(isLeaving);
  try {
    return make();
  } finally {
    restingActivity = undefined;
  }
};

export const getDoorActivity = (): DoorActivity => {
  if (restingActivity) return restingActivity;
  try {
    return getContext<DoorActivity | undefined>(CONTEXT) ?? alwaysActive;
  } catch (error) {
    if (String(error).includes('lifecycle_outside_component')) return alwaysActive;
    throw error;
  }
};

export const releaseHiddenReads = (isActive: DoorActivity) => {
  if (isActive()) [...(waiting.get(isActive) ?? [])].forEach((release) => release());
};

const waitAWhile = (isActive: DoorActivity) =>
  new Promise<void>((resolve) => {
    const releases = waiting.get(isActive) ?? new Set();
    waiting.set(isActive, releases);
    const release = () => {
      clearTimeout(timer);
      releases.delete(release);
      if (releases.size === 0) waiting.delete(isActive);
      resolve();
    };
    const timer = setTimeout(release, WAIT_MS);
    releases.add(release);
  });

export const gateHiddenReads = <Target extends object>(
  target: Target,
  isActive: DoorActivity,
  isCurrent: () => boolean,
): Target => {
  if (isActive()) return target;
  let wait: Promise<void> | undefined;

  const held = <Part extends object>(part: Part): Part =>
    new Proxy(part, {
      get(object, name) {
        const member: unknown = Reflect.get(object, name);
        if (typeof member === 'function') {
          return async (...parameters: unknown[]) => {
            await (wait ??= waitAWhile(isActive));
            if (!isCurrent()) throw new Error('superseded hidden read');
            return member.apply(object, parameters);
          };
        }
        return typeof member === 'object' && member !== null ? held(member) : member;
      },
    });
  return held(target);
};
