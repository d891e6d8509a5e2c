/** A button that allows notifications: the phone asks, or opens its settings once somebody has refused. */
import type { WatchedStatus } from '#lib/reminders/reminderStatus.svelte.ts';
import { permissionMessages } from './permissionMessages.ts';

/** Reactive. */
export const notificationAction = (status: WatchedStatus) => ({
  label: status.notificationsRefused
    ? permissionMessages.openSettings
    : permissionMessages.allowNotifications,
  onclick: () => void status.allowNotifications(),
});
