/** The phone's reminders. None appears here, but a test can leave what was tapped on them. */
import type { PendingDoseAction } from '#lib/reminders/doseActions.ts';
import { noteCall } from './calls.ts';
import type { ShellMemory } from './memory.ts';

export const DOSE_ACTIONS = 'dose-actions';
export const LAUNCH_ROUTE = 'launch-route';

export const makeReminders = (memory: ShellMemory) => {
  const pending = async () => (await memory.get<PendingDoseAction[]>(DOSE_ACTIONS)) ?? [];

  return {
    sync: (payload: object) => noteCall('Reminders.sync', payload),
    pendingDoseActions: async () => ({ actions: await pending() }),
    async clearDoseActions({ ids }: { ids: readonly string[] }) {
      const left = (await pending()).filter(({ id }) => !ids.includes(id));
      await memory.set(DOSE_ACTIONS, left);
    },
    async consumeLaunchRoute() {
      const route = await memory.get<string>(LAUNCH_ROUTE);
      await memory.delete(LAUNCH_ROUTE);
      return { route };
    },
  };
};
