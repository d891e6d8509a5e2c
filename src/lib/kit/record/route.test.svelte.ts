/** Stands for the router in tests: `page.params` is where the person is. */
import type { DepartingNavigation } from '#lib/shell/navigation/departureGuard.svelte.ts';

export const page = $state({ params: { id: 'new' }, url: new URL('https://app.example/') });
export const navigating = { to: null };

const departures: ((navigation: DepartingNavigation) => void)[] = [];
export const beforeNavigate = (check: (typeof departures)[number]) => void departures.push(check);

const arrivals: (() => void)[] = [];
export const afterNavigate = (callback: () => void) => void arrivals.push(callback);
export const arrive = () => arrivals.at(-1)!();

export const visited: string[] = [];
export const goto = async (address: string) => void visited.push(address);

/** Whether the screen lets a step back happen. */
export const stepBack = () => {
  let cancelled = false;
  const cancel = () => (cancelled = true);
  departures.at(-1)!({ type: 'popstate', delta: -1, willUnload: false, cancel });
  return !cancelled;
};
