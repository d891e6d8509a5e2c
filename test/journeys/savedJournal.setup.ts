/** The first setup that most journeys share. */
import { expect, test } from './journey.ts';
import { expectOpenJournal, makeJournal, typePin } from './person.ts';
import { letKeysMove, makePinCheap, ORIGINS, saveJournal } from './savedJournal.ts';

for (const origin of ORIGINS) {
  const { device, locale } = origin;
  test.describe(`in a ${device}, ${locale}`, () => {
    test.use({ insidePhone: device === 'phone', locale });

    test('a journal is set up for the journeys that begin with one', async ({ page }) => {
      await letKeysMove(page);
      await makePinCheap(page);
      await makeJournal(page);
      // The last that a new journal does by itself.
      const hasSettled = () =>
        page.evaluate(async (inPhone) => {
          if (inPhone) return localStorage.getItem('tavelind-orphan-sweep') !== null;
          const root = await navigator.storage.getDirectory();
          const room = await root.getFileHandle('spare-room').catch(() => undefined);
          return ((await room?.getFile())?.size ?? 0) > 0;
        }, device === 'phone');
      const settle = (timeout: number) => expect.poll(hasSettled, { timeout }).toBe(true);
      // A write meanwhile puts some of it off until the next start.
      await settle(10_000).catch(async () => {
        await page.reload();
        await typePin(page);
        await expectOpenJournal(page);
        await settle(60_000);
      });
      await saveJournal(page, origin);
    });
  });
}
