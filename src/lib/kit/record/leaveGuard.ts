/** While a form holds unsaved changes, leaving its screen waits for the person's choice. */
import { beforeNavigate, goto } from '$app/navigation';
import { getDoorActivity } from '#lib/data/live/hiddenReads.ts';
import {
  createDepartureGuard,
  type DepartureOptions,
} from '#lib/shell/navigation/departureGuard.svelte.ts';

/** A step that leads nowhere tells nothing. */
const POP_WAIT_MS = 1000;

const moveHistory = (delta: number) =>
  new Promise<void>((resolve) => {
    const finish = () => {
      clearTimeout(timer);
      removeEventListener('popstate', onPop);
      resolve();
    };
    const onPop = () => setTimeout(finish);
    const timer = setTimeout(finish, POP_WAIT_MS);
    addEventListener('popstate', onPop);
    history.go(delta);
  });

/** For a component's setup. */
export const createLeaveGuard = (options: DepartureOptions) => {
  const guard = createDepartureGuard(options, { go: moveHistory, goto: (url) => goto(url) });
  // Leaving another tab of the app doesn't leave this form.
  const isActive = getDoorActivity();
  beforeNavigate((navigation) => {
    if (isActive()) guard.beforeNavigate(navigation);
  });
  return guard;
};

export type LeaveGuard = ReturnType<typeof createLeaveGuard>;
