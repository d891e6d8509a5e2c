/*
 * Renders the recordings and videos screens in a real browser against a freshly opened journal,
 * and checks that their lists follow what is written, removed and trashed. A test sets the route,
 * writes entries with media through `writeEntry`, and then polls the page, since the lists catch
 * up some time after the journal has changed. The journal and the photo store are set up anew
 * before each test, and the store is taken away afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { setActivePhotoStore } from '#lib/data/photos/readPhotos.ts';
import { startOfDayTimestamp } from '#lib/data/rules/epochDay.ts';
import { page as route } from '#lib/kit/record/route.test.svelte.ts';
import { openJournal } from '../../../test/openJournal.ts';
import { blueVideo, recordVoice } from '../../../test/recordings.ts';
import RecordingsScreen from './recordings/+page.svelte';
import VideosScreen from './videos/+page.svelte';

// Vitest hoists these mocks above the imports, so the screens get the same module that is imported
// here as `route`. Setting `route.url` is therefore enough to place a screen at an address.
vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const summary = () => find('[data-memo-reading]')?.innerText;

let files: Awaited<ReturnType<typeof openJournal>>['files'];

beforeEach(async () => {
  runSessionResetHooks();
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  ({ files } = await openJournal());
  setActivePhotoStore(files);
});
afterEach(() => {
  setActivePhotoStore(undefined);
  vi.restoreAllMocks();
});

/**
 * `media` is spread last, so it adds its attachments to an otherwise minimal entry.
 */
const writeEntry = (epochDay: number, media: object) =>
  journal.entries.upsertEntry({
    epochDay,
    timestamp: startOfDayTimestamp(epochDay),
    mood: 4,
    ...media,
  });

test('recordings add up, but for one whose file has gone and one in the trash', async () => {
  // The query is there to be lost: the link checked below carries the path alone in `from`.
  route.url = new URL('https://app.example/media/recordings?q=secret');
  await render(RecordingsScreen);
  await expect.poll(() => find('[data-notice="voice-memos-empty"]')).not.toBeNull();
  const voice = await recordVoice(1000);
  const entry = await writeEntry(100, { attachRecordings: [voice, voice, voice] });
  // Three recordings of about a second each come to 3 seconds, or 4 when they run slightly long.
  // The same bytes attached three times count as three recordings.
  await expect.poll(summary).toMatch(/^3 recordings, 0:0[34] in all$/);
  const link = find('[data-open-entry]')!.getAttribute('href')!;
  expect(link).toBe(`/entry/${entry}?from=%2Fmedia%2Frecordings`);

  // Nine empty bytes are no playable recording. It raises the count to 4, while the total stays at
  // 3 or 4 seconds.
  const other = await writeEntry(200, { attachRecordings: [new Uint8Array(9)] });
  const [{ id, fileName }] = await journal.voice.inJournal();
  await files.remove(fileName);
  await expect.poll(summary).toMatch(/^4 recordings, 0:0[34] in all$/);
  expect(find('[data-memo-row]')!.dataset.memoRow).toBe(id);
  for (const trashed of [entry, other]) await journal.entries.deleteEntry(trashed);
  await expect.poll(() => find('[data-notice="voice-memos-empty"]')).not.toBeNull();
});

test('of many recordings only some are open at once, and all of them count', async () => {
  route.url = new URL('https://app.example/media/recordings');
  await page.viewport(390, 700);
  const voice = await recordVoice(1400);
  await writeEntry(100, { attachRecordings: Array.from({ length: 60 }, () => voice) });
  await render(RecordingsScreen);
  // 60 times 1.4 seconds is 84 seconds, so about 1:24; the pattern leaves room from 1:00 to 1:39.
  await expect.poll(summary, { timeout: 45_000 }).toMatch(/^60 recordings, 1:[0-3]\d in all$/);
  const open = () => document.querySelectorAll('audio').length;
  expect(open()).toBeLessThan(40);
  const last = [...document.querySelectorAll<HTMLElement>('[data-memo-row]')].at(-1)!;
  // The last row has its place in the list but no player until it is scrolled into view.
  expect(last.querySelector('audio')).toBeNull();
  last.scrollIntoView();
  await expect.poll(() => last.innerText).toContain('0:00 / 0:01');
  expect(open()).toBeLessThan(40);
});

test('a video note plays in its sheet, until its entry goes', async () => {
  route.url = new URL('https://app.example/media/videos');
  const photo = { full: new Uint8Array(1), thumb: new Uint8Array(1) };
  // A photo alone must leave the list of videos empty.
  await journal.entries.addPhotosToDay(300, [photo]);
  await render(VideosScreen);
  await expect.poll(() => find('[data-notice="videos-empty"]')).not.toBeNull();

  await writeEntry(100, { attachVideos: [blueVideo()] });
  const entry = await writeEntry(200, { attachVideos: [blueVideo()] });
  const names = () =>
    [...document.querySelectorAll('[data-video-row]')].map(({ ariaLabel }) => ariaLabel);
  // The newest comes first: epoch day 200 is 20 July 1970 and day 100 is 11 April.
  await expect
    .poll(names)
    .toEqual(
      ['20 July 1970', '11 April 1970'].map((day) =>
        expect.stringMatching(`^Play the video note from ${day}, \\d{1,2}:\\d{2}`),
      ),
    );
  find('[data-video-row]')!.click();
  await expect.poll(() => find('[data-sheet] video')).not.toBeNull();
  expect(find('[data-photo-owner]')!.getAttribute('href')).toBe(
    `/entry/${entry}?returnTo=%2Fmedia%2Fvideos`,
  );
  // The open sheet shows the video of this entry, so it has to close, and the other entry's row
  // stays.
  await journal.entries.deleteEntry(entry);
  await expect.poll(() => find('[data-sheet]')).toBeNull();
  expect(names()).toHaveLength(1);
});
