/** The phone's reminders. None appears here, but a test can leave what was tapped on them. */
import type { PendingDoseAction } from '#lib/reminders/doseActions.ts';
import { noteCall } from './calls.ts';
import type { ReminderStatus } from '#lib/reminders/reminderStatus.svelte.ts';
import type { ShellMemory } from './memory.ts';

export const DOSE_ACTIONS = 'dose-actions';
export const LAUNCH_ROUTE = 'launch-route';
/** What the phone refuses; a test can set it. */
export const REMINDER_STATUS = 'reminder-status';

export const makeReminders = (memory: ShellMemory) => {
  // Nothing stored reads as an empty list, so callers needn't tell "never set" from "all cleared".
  const pending = async () => (await memory.get<PendingDoseAction[]>(DOSE_ACTIONS)) ?? [];

  const getStatus = async () => (await memory.get<ReminderStatus>(REMINDER_STATUS)) ?? {};
  // Makes a method that marks one part as granted and keeps the others as they were. It stores the
  // new status before returning it, so a later `getStatus` agrees with the answer.
  const mend = (part: keyof ReminderStatus) => async () => {
    const status = { ...(await getStatus()), [part]: 'granted' };
    await memory.set(REMINDER_STATUS, status);
    return status;
  };

  return {
    getStatus,
    requestNotificationPermission: mend('notifications'),
    requestExactAlarmPermission: mend('exactAlarms'),
    retryStoredCopy: mend('storedCopy'),
    eraseStoredCopy: mend('storedCopy'),
    openNotificationSettings: () => noteCall('Reminders.openNotificationSettings'),
    openBatterySettings: () => noteCall('Reminders.openBatterySettings'),
    // Schedules nothing: the payload is only noted on the page, where a test can read it.
    sync: (payload: object) => noteCall('Reminders.sync', payload),
    pendingDoseActions: async () => ({ actions: await pending() }),
    async clearDoseActions({ ids }: { ids: readonly string[] }) {
      // Removes just the ids named, so an action the app hasn't handled yet stays pending. Unknown
      // ids change nothing.
      const left = (await pending()).filter(({ id }) => !ids.includes(id));
      await memory.set(DOSE_ACTIONS, left);
    },
    async consumeLaunchRoute() {
      const route = await memory.get<string>(LAUNCH_ROUTE);
      // Deleted once read, so a route is followed one time; the next call answers with `route`
      // undefined.
      await memory.delete(LAUNCH_ROUTE);
      return { route };
    },
  };
};
