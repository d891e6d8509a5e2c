/** The first setup that most journeys share. */
import { expect, test } from './journey.ts';
import { setUpJournal } from './person.ts';
import { letKeysMove, saveJournal, type Device } from './savedJournal.ts';

for (const device of ['browser', 'phone'] satisfies Device[]) {
  test.describe(`in a ${device}`, () => {
    test.use({ insidePhone: device === 'phone', startsAnew: true });

    test('a journal is set up for the journeys that begin with one', async ({ page }) => {
      await letKeysMove(page);
      await setUpJournal(page);
      // The last that a new journal does by itself.
      const hasSettled = () =>
        page.evaluate(async (inPhone) => {
          if (inPhone) return localStorage.getItem('tavelind-orphan-sweep') !== null;
          const root = await navigator.storage.getDirectory();
          const room = await root.getFileHandle('spare-room').catch(() => undefined);
          return ((await room?.getFile())?.size ?? 0) > 0;
        }, device === 'phone');
      await expect.poll(hasSettled, { timeout: 60_000 }).toBe(true);
      await saveJournal(page, device);
    });
  });
}
