/** Says aloud what changes without a text of its own on the screen. */
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';

const ANNOUNCE_DELAY_MS = 100;
/** Somebody who reads on to the end of a later screen would take an old message for a new one. */
const KEPT_MS = 10_000;

export const liveRegions = $state({ polite: '', assertive: '' });

type Region = keyof typeof liveRegions;
const timers: Partial<Record<Region, ReturnType<typeof setTimeout>>> = {};

const empty = (region: Region) => {
  clearTimeout(timers[region]);
  liveRegions[region] = '';
};

/** Emptied first: a screen reader says the same text again only if it was gone in between. */
export const announce = (text: string, assertive = false) => {
  const region = assertive ? 'assertive' : 'polite';
  empty(region);
  timers[region] = setTimeout(() => {
    liveRegions[region] = text;
    timers[region] = setTimeout(() => empty(region), KEPT_MS);
  }, ANNOUNCE_DELAY_MS);
};

export const clearAnnouncements = () => {
  empty('polite');
  empty('assertive');
};

onSessionReset(clearAnnouncements);
