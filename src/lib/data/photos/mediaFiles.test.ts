import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { makeMemoryStorage } from '../../../../test/memoryStorage.ts';
import { openTestJournal } from '../schema/openTestJournal.ts';
import { beginJournalWrite } from '../sqlite/writeActivity.ts';
import {
  archiveFileNames,
  checkAttachmentOwners,
  type ArchivedAttachments,
} from './attachmentClaims.ts';
import {
  holdBackFiles,
  referencedMediaFileNames,
  removeUnclaimedPhotoFiles,
} from './fileClaims.ts';
import { makeMemoryPhotoStore } from './memoryPhotoStore.ts';
import { requestOrphanSweepRetry, shouldSweepOrphans, sweepOrphanPhotos } from './orphanSweep.ts';
import type { DatabaseDriver } from '../sqlite/driver.ts';

const DAY = 24 * 60 * 60 * 1000;

let db: DatabaseDriver;
let files: ReturnType<typeof makeMemoryPhotoStore>;

beforeEach(async () => {
  vi.stubGlobal('localStorage', makeMemoryStorage());
  db = await openTestJournal();
  files = makeMemoryPhotoStore();
});

afterEach(() => vi.unstubAllGlobals());

/** One row in every table that names files; each file is called after its table. */
const fillAllTables = () =>
  db.exec(`
    INSERT INTO entry (id, uuid, epoch_day, timestamp, updated_at) VALUES (1, 'e', 1, 1, 1);
    INSERT INTO milestone (id, uuid, name, epoch_day, updated_at) VALUES (1, 'm', 'Name', 1, 1);
    INSERT INTO photo (uuid, entry_id, file_path, updated_at) VALUES ('p1', 1, 'photo.jpg', 1);
    INSERT INTO photo (uuid, milestone_id, file_path, updated_at)
      VALUES ('p2', 1, 'milestone.jpg', 1);
    INSERT INTO progress_photo (uuid, epoch_day, pose, file_path, updated_at)
      VALUES ('g', 1, 'front', 'progress.jpg', 1);
    INSERT INTO hair_removal_session (id, uuid, epoch_day, area, method, provider, updated_at)
      VALUES (1, 'h', 1, 'chin', 'laser', '', 1);
    INSERT INTO hair_removal_photo (uuid, session_id, file_path, updated_at)
      VALUES ('hp', 1, 'hair.jpg', 1);
    INSERT INTO procedure (id, uuid, name, notes, updated_at) VALUES (1, 'r', 'Surgery', '', 1);
    INSERT INTO procedure_photo (uuid, procedure_id, epoch_day, file_path, updated_at)
      VALUES ('rp', 1, 1, 'procedure.jpg', 1);
    INSERT INTO tryout (id, uuid, kind, label, start_epoch_day, updated_at)
      VALUES (1, 't', 'name', 'Ola', 1, 1);
    INSERT INTO tryout_photo (uuid, tryout_id, epoch_day, file_path, updated_at)
      VALUES ('tp', 1, 1, 'tryout.jpg', 1);
    INSERT INTO document (uuid, epoch_day, title, file_path, updated_at)
      VALUES ('d1', 1, 'Letter', 'letter.pdf', 1), ('d2', 1, 'Scan', 'scan.jpg', 1);
    INSERT INTO voice_recording (uuid, entry_id, file_path, updated_at)
      VALUES ('v', 1, 'voice.webm', 1);
    INSERT INTO video_note (uuid, entry_id, file_path, updated_at) VALUES ('n', 1, 'note.mp4', 1);
    INSERT INTO voice_benchmark (uuid, epoch_day, timestamp, passage_key, passage_file_path,
        vowel_file_path, f0_median_hz, f0_p10_hz, f0_p90_hz, semitone_sd, words_per_minute,
        analyzer_version, updated_at)
      VALUES ('b1', 1, 1, 'x', 'passage.webm', 'vowel.webm', 1, 1, 1, 1, 1, 1, 1),
        ('b2', 2, 1, 'x', 'alone.webm', NULL, 1, 1, 1, 1, 1, 1, 1);`);

const pair = (name: string) => [`${name}.jpg`, `${name}-thumb.jpg`];
const claimed = [
  ...['photo', 'milestone', 'progress', 'hair', 'procedure', 'tryout', 'scan'].flatMap(pair),
  ...['letter.pdf', 'letter-thumb.jpg', 'voice.webm', 'note.mp4'],
  ...['passage.webm', 'vowel.webm', 'alone.webm'],
].sort();

test('the sweep takes no file that a table claims, or that a delete holds back', async () => {
  await fillAllTables();
  expect((await referencedMediaFileNames(db)).sort()).toEqual(claimed);

  for (const name of [...claimed, 'orphan.jpg', 'deleted.jpg']) {
    await files.write(name, new Uint8Array());
  }
  const release = holdBackFiles(['deleted.jpg']);
  await sweepOrphanPhotos(db, files);
  expect(files.names()).toEqual([...claimed, 'deleted.jpg'].sort());
  release();
  await sweepOrphanPhotos(db, files);
  expect(files.names()).toEqual(claimed);
});

test('a sweep stops as soon as something is written, and comes again', async () => {
  await files.write('a.jpg', new Uint8Array());
  await files.write('b.jpg', new Uint8Array());
  const end = beginJournalWrite();
  await sweepOrphanPhotos(db, files);
  end();
  expect(files.names()).toHaveLength(2);

  const writing = {
    ...files,
    remove: async (name: string) => (beginJournalWrite()(), files.remove(name)),
  };
  await sweepOrphanPhotos(db, writing);
  expect(files.names()).toEqual(['b.jpg']);
  expect(shouldSweepOrphans()).toBe(true);

  await sweepOrphanPhotos(db, files);
  expect([files.names(), shouldSweepOrphans()]).toEqual([[], false]);
  expect(shouldSweepOrphans(Date.now() + 6 * DAY)).toBe(false);
  expect(shouldSweepOrphans(Date.now() + 8 * DAY)).toBe(true);
  expect(shouldSweepOrphans(Date.now() - DAY)).toBe(true);
});

test('a file that could not be removed brings the next sweep forward', async () => {
  await sweepOrphanPhotos(db, files);
  await files.write('a.jpg', new Uint8Array());
  const stuck = {
    ...files,
    remove: async () => {
      throw new Error('stuck');
    },
  };
  const warning = vi.spyOn(console, 'warn').mockImplementation(() => {});
  await removeUnclaimedPhotoFiles(db, stuck, [{ file_path: 'a.jpg' }]);
  expect(warning).toHaveBeenCalledOnce();
  warning.mockRestore();
  expect(shouldSweepOrphans()).toBe(true);

  // A request that comes while the files are looked through is not answered by that sweep.
  const asking = { ...files, list: async () => (requestOrphanSweepRetry(), files.list()) };
  await sweepOrphanPhotos(db, asking);
  expect(shouldSweepOrphans()).toBe(true);
  await sweepOrphanPhotos(db, files);
  expect(shouldSweepOrphans()).toBe(false);
});

const emptyArchive: ArchivedAttachments = {
  entries: [],
  milestones: [],
  progressPhotos: [],
  hairRemovalSessions: [],
  procedures: [],
  tryouts: [],
  documents: [],
  voiceBenchmarks: [],
};

test('a backup may name only plain files, and each for one record', () => {
  const photo = (fileName: string, id = fileName) => ({ id, fileName });
  const journal: ArchivedAttachments = {
    ...emptyArchive,
    entries: [{ uuid: 'e', photos: [photo('a.jpg')], videos: [photo('v.mp4')] }],
    documents: [photo('letter.pdf')],
    voiceBenchmarks: [{ id: 'b', passageFileName: 'p.webm', vowelFileName: null }],
  };
  checkAttachmentOwners(journal);
  expect([...archiveFileNames(journal)].sort()).toEqual(
    ['a.jpg', 'a-thumb.jpg', 'letter.pdf', 'letter-thumb.jpg', 'p.webm', 'v.mp4'].sort(),
  );

  const refusal = (more: Partial<ArchivedAttachments>) => () =>
    checkAttachmentOwners({ ...journal, ...more });
  expect(refusal({ progressPhotos: [photo('../keystore.json')] })).toThrow('cannot store');
  expect(refusal({ progressPhotos: [photo('a.jpg')] })).toThrow('different owners');
  expect(refusal({ progressPhotos: [photo('letter-thumb.jpg')] })).toThrow('different owners');
});
