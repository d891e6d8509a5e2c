/** Nothing leaves the device, whichever part of the app asks, and no other page can hold the app. */
import { readdirSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Page } from '@playwright/test';
import { writePdf } from '../../pictures.ts';
import { expect, test as base } from '../journey.ts';
import { makeJournal, openPath, pressCalmly, setUpJournal } from '../person.ts';

const test = base.extend<{ elsewhere: string }>({
  /** Another origin that answers whoever asks: with a page that holds the app in a frame. */
  elsewhere: async ({ baseURL }, use) => {
    // Runs beside the journey: started before the test gets its address, and closed when the test
    // is over.
    const server = createServer((_, response) => {
      // Any origin may read the answer. Without this header a request that did get out would still
      // look refused, and the journey would prove nothing.
      response.writeHead(200, { 'access-control-allow-origin': '*', 'content-type': 'text/html' });
      response.end(`<iframe src="${baseURL}/" width="600" height="600"></iframe>`);
    });
    // Port 0 lets the system pick a free one, so journeys running side by side don't collide.
    await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
    await use(`http://localhost:${(server.address() as AddressInfo).port}/`);
    server.close();
  },
});

/**
 * Draws a small black PNG and gives its Base64 text, without the part of the data URL before the
 * comma.
 */
const blackPicture = (page: Page) =>
  page.evaluate(() => {
    const canvas = document.createElement('canvas');
    canvas.getContext('2d')!.fillRect(0, 0, canvas.width, canvas.height);
    return canvas.toDataURL('image/png').split(',')[1];
  });

const choose = async (page: Page, button: string, file: string | Buffer) => {
  // The waiting begins before the press. Started afterwards, it could miss the event.
  const chooser = page.waitForEvent('filechooser');
  await pressCalmly(page.locator(button));
  // Text is decoded from Base64. A buffer is just copied and the encoding ignored, so both kinds
  // of file pass through here.
  const buffer = Buffer.from(file as string, 'base64');
  await (await chooser).setFiles({ name: 'file', mimeType: '', buffer });
};

test('from the first setup on, no worker can ask anybody but the app’s own host', async ({
  page,
  elsewhere,
}) => {
  await page.addInitScript(() => {
    // None may end before it could ask.
    Worker.prototype.terminate = () => {};
    // As in older browsers, where a worker writes the files.
    Reflect.deleteProperty(FileSystemFileHandle.prototype, 'createWritable');
  });
  const asked = new Map<string, string>();
  page.on('worker', async (worker) => {
    // The request is made inside the worker, so it meets the rules that hold there and not those
    // of the page. A failed fetch becomes the word “refused” and doesn't end the journey.
    const [name, answer] = await worker.evaluate(async (address) => {
      const answered = await fetch(address).then(
        () => 'answered',
        () => 'refused',
      );
      return [self.name, answered];
    }, elsewhere);
    // Takes the bare name out of a file name: “/assets/thumbs-Ab12.js” gives “thumbs” and
    // “worker.min.js” gives “worker”. A name without such an ending is kept as it is.
    asked.set(/([^/]+?)(-[^/]+)?\.(min\.)?js$/.exec(name)?.[1] ?? name, answer);
  });

  await makeJournal(page);
  const picture = await blackPicture(page);
  // The three imports below are there to set different workers going: a photo of lab results, a
  // picture and a PDF.
  await openPath(page, '/care/labs');
  await page.getByRole('button', { name: 'Import from photo' }).click();
  await choose(page, '[data-slip-source="gallery"]', picture);
  await openPath(page, '/media/photos');
  await choose(page, '[data-notice="photos-empty"] button', picture);
  await openPath(page, '/media/documents');
  await choose(page, '[data-notice="documents-empty"] button', Buffer.from(writePdf(1)));

  // The list is read from the source folder, so a worker added there is expected here without a
  // change to this journey.
  const ours = readdirSync('src/workers').map((file) => file.replace('.ts', ''));
  const textRecognition = 'worker';
  const started = [textRecognition, ...ours.filter((name) => name !== 'faultyWorker')];
  // Polled until each expected worker has reported. Others may be in the map, too, and the line
  // after this holds for them.
  await expect
    .poll(() => Object.fromEntries(asked))
    .toMatchObject(Object.fromEntries(started.map((name) => [name, 'refused'])));
  expect([...asked.values()]).not.toContain('answered');
});

test('inside another page the app doesn’t start', async ({ page, context, elsewhere }) => {
  await setUpJournal(page);
  const other = await context.newPage();
  const started: string[] = [];
  // Listens before the page is opened, so that no early worker is missed.
  other.on('worker', (worker) => started.push(worker.url()));
  await other.goto(elsewhere, { waitUntil: 'commit' });
  const frame = other.frameLocator('iframe');
  // Shows that the app's page did arrive in the frame. Otherwise the missing body below could just
  // mean that nothing was loaded.
  await expect(frame.locator('head script').first()).toBeAttached();
  // The splash and the lock screen would be there by now.
  await other.waitForTimeout(1500);
  await expect(frame.locator('body')).toHaveCount(0);
  expect(started).toEqual([]);
});
