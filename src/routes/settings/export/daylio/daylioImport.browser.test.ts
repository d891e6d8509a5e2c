import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { diary, makeDiaryBackup } from '../../../../../test/diaryBackup.ts';
import { openJournal } from '../../../../../test/openJournal.ts';
import { chooseFiles, holdFileChooser } from '../../../../../test/picking.ts';
import { drawPicture } from '../../../../../test/pictures.ts';
import { UnreadablePhotoError } from '#lib/data/archive/daylio/attachments.ts';
import { OutcomeUnknownError } from '#lib/data/rules/connectionErrors.ts';
import { UnsupportedImageError } from '#lib/kit/media/import/imageHeader.ts';
import { dismissToast, toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import DaylioImport from './DaylioImport.svelte';
import ImportHistory from './ImportHistory.svelte';
import { texts } from './texts.ts';

const HEADER = 'full_date,time,mood,activities,note_title,note\n';

beforeEach(() => void holdFileChooser());
afterEach(() => {
  vi.restoreAllMocks();
  toasts().forEach(({ id }) => dismissToast(id));
});

const messages = () => toasts().map(({ message }) => message);
const history = () =>
  [...document.querySelectorAll('[data-import-log-row]')].map((row) => row.textContent.trim());
const previewRows = () =>
  [...document.querySelectorAll('[data-daylio-preview] .spread')].map((row) =>
    [...row.children].map(({ textContent }) => textContent),
  );
const confirm = page.getByRole('button', { name: /^Import (\d|what)/ });

const openSheet = async () => {
  await page.getByRole('button', { name: /^Import from Daylio/ }).click();
  await expect.element(page.getByRole('dialog')).toBeVisible();
};
const choose = async (name: string, ...content: BlobPart[]) => {
  await page.getByRole('button', { name: /^Daylio file/ }).click();
  await chooseFiles(new File(content, name));
};

test('a CSV is shown before it is imported, and tells when it has nothing new', async () => {
  const { areas } = await openJournal();
  await render(ImportHistory);
  await render(DaylioImport);
  await openSheet();
  const csv = `${HEADER}2024-02-29,9:00,rad,Knitting | happy,,x`;
  await choose('diary.csv', csv);
  await expect.element(confirm).toHaveTextContent('Import 1 entry');
  expect(previewRows()).toEqual([
    [texts.entriesToAdd, '1'],
    [texts.activitiesToTags, '1 matched · 1 new in “Imported”'],
    [texts.notes, texts.kept],
    ['rad', '5 · great'],
  ]);
  expect(await areas.entries.countAll()).toBe(0);

  await confirm.click();
  await expect.poll(messages).toEqual(['Imported. Entries: 1, new tags: 1.']);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(await areas.entries.countAll()).toBe(1);
  await expect.poll(history).toEqual([expect.stringContaining('Daylio 1 entry, 1 tag · ')]);

  await openSheet();
  await expect.element(page.getByText(texts.chooseFile)).toBeVisible();
  await choose('diary.csv', csv);
  await expect.element(page.getByText(texts.nothingNewInCsv)).toBeVisible();
  await choose('empty.csv', HEADER);
  await expect.element(page.getByText(texts.noEntriesInCsv)).toBeVisible();
  await expect.element(confirm).not.toBeInTheDocument();
});

test('an import whose answer a lock has taken is told as the history has it', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  let isStored = true;
  await openJournal({
    watch({ archive }) {
      const { commitDaylioImport } = archive;
      archive.commitDaylioImport = async (...given) => {
        if (isStored) await commitDaylioImport(...given);
        throw new OutcomeUnknownError();
      };
    },
  });
  await render(DaylioImport);
  await openSheet();
  await choose('diary.csv', `${HEADER}2024-02-29,9:00,rad,Knitting,,x`);
  await confirm.click();
  await expect.poll(messages).toEqual(['Imported. Entries: 1, new tags: 1.']);

  isStored = false;
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await openSheet();
  await choose('diary.csv', `${HEADER}2024-02-29,10:00,rad,,,x`);
  await confirm.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(texts.couldNotFinish);
});

test('a backup brings its photos; one that can’t be drawn leaves the journal as it was', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { areas, files } = await openJournal();
  await render(DaylioImport);
  await render(ImportHistory);
  await openSheet();
  await choose('broken.daylio', await makeDiaryBackup());
  await confirm.click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent(texts.unreadablePhoto('24 December 2024'));
  expect(await areas.entries.countAll()).toBe(0);
  expect(files.names()).toEqual([]);

  await choose('whole.daylio', await makeDiaryBackup({}, await drawPicture(40, 30)));
  await expect.element(page.getByText('whole.daylio')).toBeVisible();
  await expect.element(confirm).toBeEnabled();
  expect(previewRows()).toContainEqual([texts.attachments, '4']);
  expect(previewRows()).toContainEqual(['Sunny', '5 · great']);
  expect(previewRows()).toContainEqual([texts.leftBehind.goals, '2']);
  await confirm.click();
  await expect
    .poll(messages)
    .toContain('Imported. Entries: 2, milestones: 1, photos and voice notes: 4.');
  expect(files.names()).toHaveLength(7);
  const counts = '2 entries, 1 milestone, 2 tags, 4 photos and voice notes';
  await expect.poll(history).toEqual([expect.stringContaining(counts)]);
});

test('where the browser scrambles all pictures, none of them is blamed', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const cause = new UnsupportedImageError('scrambled');
  await openJournal({
    watch: ({ archive }) =>
      vi
        .spyOn(archive, 'commitDaylioBackupImport')
        .mockRejectedValue(new UnreadablePhotoError(20_000, { cause })),
  });
  await render(DaylioImport);
  await openSheet();
  await choose('whole.daylio', await makeDiaryBackup());
  await confirm.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(texts.picturesScrambled);
});

test('every file that can’t be imported says why', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await openJournal();
  await render(DaylioImport);
  await openSheet();
  const large = new Uint8Array(33 * 1024 ** 2).fill(10);
  const mood = { customMoods: [{ ...diary.customMoods[0], mood_group_id: 9 }] };
  for (const [content, problem] of [
    ['', texts.emptyFile],
    ['hello', texts.unreadable],
    [`${HEADER}never,9:00,rad,,,`, texts.unreadable],
    [`${HEADER}2024-02-29,9:00,Cosy,,,`, texts.unmappedLabels('Cosy')],
    [new Blob([HEADER, large]), texts.csvTooLarge],
    [await makeDiaryBackup({ metadata: { platform: 'ios' } }), texts.fromIphone],
    [await makeDiaryBackup({ dayEntries: [{}] }), texts.unreadableBackup],
    [await makeDiaryBackup(mood), texts.moodsWithoutPosition('Sunny')],
  ] as const) {
    await choose('file', content);
    await expect.element(page.getByRole('alert')).toHaveTextContent(problem);
    if (confirm.query()) await expect.element(confirm).toBeDisabled();
  }
});
