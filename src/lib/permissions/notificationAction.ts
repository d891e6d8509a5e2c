/** Leads back to notifications: by the phone's own question, or by its settings once that is refused. */
import type { WatchedStatus } from '#lib/reminders/reminderStatus.svelte.ts';
import { permissionMessages } from './permissionMessages.ts';

/** Reactive. */
export const notificationAction = (status: WatchedStatus) => ({
  label: status.notificationsRefused
    ? permissionMessages.openSettings
    : permissionMessages.allowNotifications,
  onclick: () => void status.allowNotifications(),
});
