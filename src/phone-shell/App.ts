/** The phone's app as a whole. */
import type { RestoredResult } from '#lib/native/backNavigation.ts';
import { listenToPhone, noteCall } from './calls.ts';
import { takeRestoredSave } from './FileDelivery.ts';
import type { ShellMemory } from './memory.ts';

export const makeApp = (memory: ShellMemory) => ({
  async addListener(event: string, listener: (result: RestoredResult) => void) {
    if (event === 'appRestoredResult') {
      const result = await takeRestoredSave(memory);
      if (result) listener(result);
    }
    return listenToPhone(event, listener);
  },
  minimizeApp: () => noteCall('App.minimizeApp'),
});
