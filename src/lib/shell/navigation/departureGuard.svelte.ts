/** Nobody loses typed text by a wrong step: a departure waits until the person has decided. */
import { handOnMood } from './transientParams.ts';

export interface DepartureOptions {
  /** The screen has changes that aren't saved. */
  holding(): boolean;
  /** Something is being saved or deleted. */
  busy?(): boolean;
  staysOnScreen?(navigation: DepartingNavigation): boolean;
  /** The screen deals with this one itself. */
  ownsDeparture?(navigation: DepartingNavigation): boolean;
  onDiscard?(): void;
}

export interface DepartingNavigation {
  readonly type: string;
  readonly delta?: number;
  readonly to?: { readonly url: URL } | null;
  readonly willUnload: boolean;
  cancel(): void;
}

export interface Navigator {
  go(delta: number): Promise<unknown>;
  goto(url: URL): Promise<unknown>;
}

export class PendingDeparture {
  pendingDeparture = $state.raw<(() => void) | undefined>();
}

export const createDepartureGuard = (
  options: DepartureOptions,
  navigator: Navigator,
  state = new PendingDeparture(),
) => {
  const { holding, busy = () => false, staysOnScreen, ownsDeparture, onDiscard } = options;
  let replaying = false;

  const replay = (start: () => Promise<unknown>) => async () => {
    replaying = true;
    await start().catch(() => undefined);
    replaying = false;
  };
  const replayOf = ({ type, delta, to }: DepartingNavigation) => {
    if (type === 'popstate' && delta) return replay(() => navigator.go(delta));
    return to ? replay(() => navigator.goto(to.url)) : undefined;
  };

  return {
    state,
    get pendingDeparture() {
      return state.pendingDeparture;
    },

    beforeNavigate(navigation: DepartingNavigation) {
      if (replaying) {
        replaying = false;
        return;
      }
      if (staysOnScreen?.(navigation)) return;
      // Behind the question, the screen stays as it is.
      if (!state.pendingDeparture && ownsDeparture?.(navigation)) return navigation.cancel();
      if (!busy() && !holding()) return;
      navigation.cancel();
      // When the whole page would go, the browser asks its own question.
      if (busy() || state.pendingDeparture || navigation.willUnload) return;
      state.pendingDeparture = replayOf(navigation);
    },

    /** For departures that the screen starts itself. */
    request(action: () => void) {
      if (busy() || state.pendingDeparture) return;
      if (holding()) state.pendingDeparture = action;
      else action();
    },
    keep() {
      // The face that was tapped was for the entry that they don't begin now.
      if (state.pendingDeparture) handOnMood(undefined);
      state.pendingDeparture = undefined;
    },
    discard() {
      const depart = state.pendingDeparture;
      state.pendingDeparture = undefined;
      depart?.();
      onDiscard?.();
    },
  };
};

export type DepartureGuard = ReturnType<typeof createDepartureGuard>;
