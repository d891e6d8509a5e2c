/** Transitions that enter and leave differently, and can still turn back midway. */
import { afterMeasuring } from './readsFirst.ts';
import type { TransitionConfig } from 'svelte/transition';

export interface Directed {
  readonly direction?: 'in' | 'out' | 'both';
}

interface DirectedTransition<Moved extends Element, Params> {
  (
    element: Moved,
    params: Params | undefined,
    options: { readonly direction: 'both' },
  ): (options?: Directed) => TransitionConfig;
  (element: Moved, params?: Params, options?: Directed): TransitionConfig;
}

/** Takes what a transition changes on the page, so that it runs after all measuring. */
export type Change = (apply: () => void) => void;

const atOnce: Change = (apply) => apply();

/** `prepare` measures the element before anything moves, and answers how it comes or goes. */
export const directed = <Moved extends Element, Params extends object>(
  prepare: (
    element: Moved,
    params: Params,
  ) => (leaving: boolean, change: Change) => TransitionConfig,
) =>
  ((element: Moved, params: Params = {} as Params, { direction }: Directed = {}) => {
    const begin = prepare(element, params);
    return direction === 'both'
      ? (later: Directed = {}) => begin(later.direction === 'out', afterMeasuring)
      : begin(direction === 'out', atOnce);
  }) as DirectedTransition<Moved, Params>;
