/** What the phone allows, and whether it can do what it is told about reminders. */
import { onMount } from 'svelte';
import { watchPermissionStatus } from '#lib/native/permissionStatus.ts';
import { nativeReminders } from './nativeBridge.ts';

/** Values other than the ones named here mean that all is well. */
export interface ReminderStatus {
  readonly notifications?: 'denied' | (string & {});
  readonly exactAlarms?: 'denied' | (string & {});
  /** "unprotected": an earlier version left a readable copy of the reminders on the phone. */
  readonly storedCopy?: 'unprotected' | (string & {});
}

const ALL_IS_WELL: ReminderStatus = { notifications: 'not-required', exactAlarms: 'not-required' };

/** The phone has refused, and won't ask the person again until the app restarts. Holds on every screen. */
let notificationsRefused = $state(false);

class WatchedStatus {
  value = $state.raw<ReminderStatus | 'unreadable'>(ALL_IS_WELL);
  known = $state(false);
  refresh: () => Promise<void> = async () => {};

  /** The person may answer outside the app, so what the phone allows is read again afterwards. */
  readonly try = async (ask: () => Promise<unknown>, failure: string): Promise<boolean> => {
    const worked = await ask().then(
      () => true,
      (error: unknown) => {
        console.error(failure, error);
        return false;
      },
    );
    await this.refresh();
    return worked;
  };

  get notificationsRefused() {
    return notificationsRefused;
  }

  readonly allowNotifications = () =>
    this.try(async () => {
      if (notificationsRefused) return nativeReminders.openNotificationSettings();
      const answer = await nativeReminders.requestNotificationPermission();
      notificationsRefused = answer?.notifications === 'denied';
    }, 'Could not request notification permission');
}

/** For a component's setup, inside the phone. */
export const watchReminderStatus = () => {
  const status = new WatchedStatus();
  onMount(() => {
    const watcher = watchPermissionStatus<ReminderStatus | 'unreadable'>({
      read: () => nativeReminders.getStatus(),
      unreadable: 'unreadable',
      apply: (next) => {
        status.value = next;
        status.known = true;
      },
    });
    status.refresh = watcher.refresh;
    return watcher.stop;
  });
  return status;
};

export type { WatchedStatus };
