/** Backups of a journal of 100 MB with 500 photos: what the page has to do with them. */
import { restorePickedArchive, verifyPickedArchive } from '#lib/backup/archive/archiveActions.ts';
import { encryptArchive } from '#lib/backup/archive/archivePassword.ts';
import { fileByteStream } from '#lib/backup/archive/archivePicking.ts';
import { deliverStreamedFile } from '#lib/data/archive/fileDelivery.ts';
import { createPhotoStore } from '#lib/data/photos/photoStore.ts';
import { PHOTOS_DIRECTORY } from '#lib/data/photos/webPhotoFiles.ts';
import { PREFERENCE_DEFAULTS } from '#lib/data/prefs/preferenceTables.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { sealBytes } from '#lib/data/rules/sealedBytes.ts';
import { orderWorker, type Sample } from './measuredWorker.ts';
import { execute, journal, openJournal, writeAgain, type Write } from './openedJournal.ts';
import { DAYS } from './tenYears.ts';

const PHOTOS = 500;
/** With their thumbnails. */
const FILES = 2 * PHOTOS;
const PHOTO_BYTES = 170 * 1024;
const THUMBNAIL_BYTES = 10 * 1024;

const key = new Uint8Array(32).fill(9);
const password = 'a lamp in the window';
const store = createPhotoStore(key);

let file: File;
const backup = { name: 'backup', bytes: () => fileByteStream(file) };

export const prepare = async () => {
  await openJournal(store);
  await orderWorker('writeTenYears');
  const firstDay = todayEpochDay() - DAYS;
  const entries = await journal.entries.entriesBetween(firstDay, firstDay + PHOTOS);
  for (const { id } of entries.slice(0, PHOTOS)) {
    const full = new Uint8Array(PHOTO_BYTES);
    await journal.photos.attach({ entryId: id }, { full, thumb: new Uint8Array(THUMBNAIL_BYTES) });
  }
  // The share sheet takes the finished file.
  const share = async ({ files = [] }: ShareData) => void ([file] = files);
  Object.assign(navigator, { canShare: () => true, share });
};

const timed = async (work: () => Promise<unknown>) => {
  const start = performance.now();
  await work();
  return performance.now() - start;
};

const AT_ONCE = 8;

/** The browser's own work with the same bytes: each file is read, encrypted and written. */
const copyFiles = async () => {
  const root = await navigator.storage.getDirectory();
  const from = await root.getDirectoryHandle(PHOTOS_DIRECTORY);
  const to = await root.getDirectoryHandle('copies', { create: true });
  const names = await store.list();
  const copyNext = async (): Promise<void> => {
    const name = names.pop();
    if (!name) return;
    const original = await (await from.getFileHandle(name)).getFile();
    const sealed = await sealBytes(key, new Uint8Array(await original.arrayBuffer()));
    const copy = await (await to.getFileHandle(name, { create: true })).createWritable();
    await copy.write(sealed);
    await copy.close();
    await copyNext();
  };
  await Promise.all(Array.from({ length: AT_ONCE }, copyNext));
  return () => root.removeEntry('copies', { recursive: true });
};

const expectDone = async (result: ReturnType<typeof verifyPickedArchive>) => {
  if (!(await result).ok) throw new Error('the backup was refused');
};

const steps = {
  async backup() {
    const contents = { ...(await journal.archive.snapshot()), preferences: PREFERENCE_DEFAULTS };
    const body = encryptArchive(contents, password);
    await deliverStreamedFile({ fileName: 'backup', type: 'application/octet-stream', body });
  },
  check: () => expectDone(verifyPickedArchive(backup, password)),
  restore: () =>
    expectDone(
      restorePickedArchive(backup, password, 'replace', undefined, { keepsLanguage: true }),
    ),
};
export type ArchiveStep = keyof typeof steps;

export const measureCopy = async () => {
  let removeCopies = async () => {};
  const ms = await timed(async () => (removeCopies = await copyFiles()));
  await removeCopies();
  return ms;
};

/** `bareMs` is what the engine took for the rows. */
export const measureStep = async (step: ArchiveStep): Promise<Sample> => {
  await orderWorker('takeEngineMs');
  const ms = await timed(steps[step]);
  const bareMs = await orderWorker<number>('takeEngineMs');
  // What a restore has replaced is removed after it.
  while ((await store.list()).length > FILES) await new Promise((done) => setTimeout(done, 100));
  return { ms, bareMs };
};

async function* noFiles() {}

let received: object;

/** Another device has changed a thousand entries since, and its archive is open. */
export const prepareMerge = async () => {
  received = (await journal.archive.snapshot()).journal;
  await execute(
    'UPDATE entry SET updated_at = updated_at - 1 WHERE id IN (SELECT id FROM entry LIMIT 1000)',
  );
  await orderWorker('takeWrites');
};

/** `bareMs` is what the page takes to write the same once more, with nothing to read or compare. */
export const measureMerge = async (): Promise<Sample> => {
  const ms = await timed(() => journal.archive.merge({ journal: received, files: noFiles() }));
  const writes = await orderWorker<readonly Write[]>('takeWrites');
  // After a merge the app looks for files that nobody needs.
  await new Promise((done) => setTimeout(done, 200));
  return { ms, bareMs: await timed(() => writeAgain(writes)) };
};
