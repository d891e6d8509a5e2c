/**
 * A backup may bring reminders to a phone that has never been asked whether this app can notify. They would
 * be listed as active there, and never ring.
 */
import { journal } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { nextReminderFiring } from '#lib/data/rules/reminderRules.ts';
import { isNative } from '#lib/native/platform.ts';
import { nativeReminders } from '#lib/reminders/nativeBridge.ts';

/** Ends with the person's answer. */
export const letRestoredRemindersRing = async () => {
  if (!isNative() || !prefs.remindersEnabled) return;
  try {
    if ((await nativeReminders.getStatus()).notifications !== 'denied') return;
    const reminders = await journal.reminders.getReminders();
    const now = new Date();
    const willRing = reminders.some((one) => one.enabled && nextReminderFiring(one, now) !== null);
    if (willRing || prefs.checkInEnabled) await nativeReminders.requestNotificationPermission();
  } catch (error) {
    console.warn('could not ask for notifications', error);
  }
};
