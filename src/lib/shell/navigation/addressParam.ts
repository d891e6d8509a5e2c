import { page } from '$app/state';
import { replaceRoute } from './navigation.ts';

/** For what a screen shows of itself: a step back leaves the screen, however often it has changed. */
export const setInAddress = (name: string, value: string | undefined) => {
  const next = new URL(page.url.href);
  if (value === undefined) next.searchParams.delete(name);
  else next.searchParams.set(name, value);
  const path = next.pathname + next.search + next.hash;
  return replaceRoute(path, { noScroll: true, keepFocus: true });
};
