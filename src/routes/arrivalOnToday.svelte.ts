/**
 * What comes first when the app opens on Today: words that were never saved, a greeting after a long
 * pause, or what an update brought.
 */
import { untrack } from 'svelte';
import { navigating } from '$app/state';
import { journal } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { isNative } from '#lib/native/platform.ts';
import { replaceRoute } from '#lib/shell/navigation/navigation.ts';
import { hasUnseenWhatChanged } from '#lib/shell/whatChanged.ts';
import { whereabouts } from './whereabouts.svelte.ts';

/** Whoever has tapped a notification or a tab is on the way elsewhere already. */
const isOnToday = () => whereabouts.path === '/' && (navigating.to?.url.pathname ?? '/') === '/';

/** This function and the next answer whether they have led the person to another screen. */
const leadToUnsavedWords = async (): Promise<boolean> => {
  const { findUnsavedWords } = await import('#lib/entry/unsavedEntries.ts');
  const path = await findUnsavedWords();
  if (!path) return false;
  // First what a tapped notification asks for: from an open entry, it would ask whether to discard that.
  if (isNative()) await (await import('#lib/phone/phone.ts')).openWhatWaits();
  if (!isOnToday()) return false;
  await replaceRoute(path);
  return true;
};

const greetAfterPause = async (): Promise<boolean> => {
  const { isGreetingDue } = await import('#lib/journal-views/comingBack/comingBack.ts');
  const isDue = await isGreetingDue(journal, todayEpochDay(), prefs.comingBackSeenSince);
  if (!isDue || !isOnToday()) return false;
  await replaceRoute('/coming-back');
  return true;
};

const tellWhatChanged = async () => {
  if (!isOnToday() || !hasUnseenWhatChanged()) return;
  const { announceUpdate } = await import('#lib/shell/announceUpdate.ts');
  if (isOnToday()) await announceUpdate(isOnToday);
};

const welcome = async () => {
  // Whatever fails here, the person is where they wanted to be.
  if (await leadToUnsavedWords().catch(() => false)) return;
  if (await greetAfterPause().catch(() => false)) return;
  await tellWhatChanged().catch(() => undefined);
};

export const followArrivalOnToday = () => {
  const hasArrived = $derived(whereabouts.redirect === 'coming-back');
  $effect(() => {
    if (hasArrived) untrack(() => void welcome());
  });
};
