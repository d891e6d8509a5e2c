/** The name by which the app calls itself right now. */
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { pickDisguised } from '#lib/disguise/disguise.ts';
import { msgAppName, msgDecoyName } from '#lib/messages/sharedMessages.ts';

/** Reactive: follows the disguise. */
export const shownAppName = () => pickDisguised(prefs.disguise, msgAppName, msgDecoyName);
