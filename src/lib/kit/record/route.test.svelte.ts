/** Stands for the router in tests: `page.params` is where the person is. */
import { onMount } from 'svelte';
import type { DepartingNavigation } from '#lib/shell/navigation/departureGuard.svelte.ts';

/**
 * Deep state: setting `page.params.id` alone reruns what reads it. `url` doesn't follow and has to
 * be set separately.
 */
export const page = $state({ params: { id: 'new' }, url: new URL('https://app.example/') });
export const navigating = { to: null };

type Check = (navigation: DepartingNavigation) => void;
const departures = new Set<Check>();
/**
 * The check leaves the set when its component unmounts, so a screen of an earlier test has no say
 * in a later one.
 */
export const beforeNavigate = (check: Check) =>
  onMount(() => {
    departures.add(check);
    return () => void departures.delete(check);
  });

const arrivals = new Set<() => void>();
export const afterNavigate = (callback: () => void) =>
  onMount(() => {
    arrivals.add(callback);
    return () => void arrivals.delete(callback);
  });
export const arrive = () => arrivals.forEach((callback) => callback());

export const visited: string[] = [];
export const goto = async (address: string) => void visited.push(address);

/** Whether the screen lets a navigation happen. */
const mayLeave = (navigation: Pick<DepartingNavigation, 'type' | 'delta' | 'to'>) => {
  // One `cancel` from any check is enough. The checks run synchronously, so the answer is complete
  // once the loop ends.
  let cancelled = false;
  const cancel = () => (cancelled = true);
  departures.forEach((check) => check({ ...navigation, willUnload: false, cancel }));
  return !cancelled;
};
export const stepBack = () => mayLeave({ type: 'popstate', delta: -1 });
export const mayGoTo = (path: string) =>
  mayLeave({ type: 'goto', to: { url: new URL(path, page.url) } });
