/**
 * After a restore on a new phone: asks for leave to send notifications. Without it, the reminders of the
 * backup would be listed as active, and never ring.
 */
import { journal } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { nextReminderFiring } from '#lib/data/rules/reminderRules.ts';
import { isNative } from '#lib/native/platform.ts';
import { nativeReminders } from '#lib/reminders/nativeBridge.ts';

/** Done once the person has answered. */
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
