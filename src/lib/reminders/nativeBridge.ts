/** The phone shows the reminders, also while the app is closed, and keeps what is tapped on them. */
import { registerNativePlugin } from '#lib/native/registry.ts';
import type { PendingDoseAction } from './doseActions.ts';
import type { ReminderStatus } from './reminderStatus.svelte.ts';
import type { ReminderSyncPayload } from './reminderSync.ts';

export const nativeReminders = registerNativePlugin<{
  /** Takes the place of all that the phone was told before. */
  sync(payload: ReminderSyncPayload): Promise<void>;
  pendingDoseActions(): Promise<{ readonly actions: readonly PendingDoseAction[] }>;
  clearDoseActions(options: { readonly ids: readonly string[] }): Promise<void>;
  /** Where a tapped notification or shortcut leads, once. */
  consumeLaunchRoute(): Promise<{ readonly route?: string | null }>;
  getStatus(): Promise<ReminderStatus>;
  requestNotificationPermission(): Promise<Pick<ReminderStatus, 'notifications'> | undefined>;
  requestExactAlarmPermission(): Promise<unknown>;
  openNotificationSettings(): Promise<unknown>;
  /** Both are about the readable copy that an earlier version left. */
  retryStoredCopy(): Promise<unknown>;
  eraseStoredCopy(): Promise<unknown>;
  openBatterySettings(): Promise<unknown>;
}>('reminders/nativeBridge');
