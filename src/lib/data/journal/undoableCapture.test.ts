import { beforeEach, expect, test } from 'vitest';
import { makeJournalAreas } from './journalRegistry.ts';
import { heldBackFileNames } from '../photos/fileClaims.ts';
import { makeMemoryPhotoStore } from '../photos/memoryPhotoStore.ts';
import { openTestJournal } from '../schema/openTestJournal.ts';
import { captureDelete } from './undoableCapture.ts';
import type { DatabaseDriver } from '../sqlite/driver.ts';

let db: DatabaseDriver;
let files: ReturnType<typeof makeMemoryPhotoStore>;

/** Runs plain SQL as the delete. */
const remove = (body: (inside: DatabaseDriver) => Promise<unknown>) =>
  captureDelete(db, files, (inside) => inside, body);

const everyRow = async () => {
  const tables = await db.query<{ name: string }>(
    "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite%' AND name NOT LIKE 'entry_fts%'",
  );
  const rows = tables.map(async ({ name }) => [
    name,
    await db.query(`SELECT rowid AS row_id, * FROM "${name}" ORDER BY rowid`),
  ]);
  return Object.fromEntries(await Promise.all(rows));
};

beforeEach(async () => {
  db = await openTestJournal();
  files = makeMemoryPhotoStore();
});

test('an undo restores the journal to the last column, whatever the delete dragged along', async () => {
  const areas = makeJournalAreas(db, files);
  const tag = await areas.tags.addTag('activities', `d'Été "x" \n ż`);
  const write = (epochDay: number) =>
    areas.entries.upsertEntry({
      epochDay,
      mood: 3,
      note: `it's; -- 'quoted'`,
      tags: [tag.id, 'e-happy'],
      dims: { femininity: 12.345678901234567 },
      bodyRegions: { chest: 40 },
      attachRecordings: [new Uint8Array(3)],
    });
  await write(20000);
  const trashed = await write(20001);
  await areas.entries.deleteEntry(trashed);
  // A tombstone from before, which the delete only moves to a later time.
  await db.run("INSERT INTO deletion (tbl, row_key, deleted_at) VALUES ('tag', ?, 1)", [tag.id]);
  const before = await everyRow();

  const handle = await remove(async (inside) => {
    await inside.transaction(async (scope) => {
      await scope.run('UPDATE tag SET hidden = 1 WHERE uuid = ?', [tag.id]);
      await scope.run('DELETE FROM tag WHERE uuid = ?', [tag.id]);
    });
    await inside.run('DELETE FROM entry WHERE id = ?', [trashed]);
    await inside.run("INSERT INTO pref (key, value) VALUES ('k', 'v')");
  });
  expect(handle.tables).toEqual(
    expect.arrayContaining(['tag', 'entry_tag', 'entry', 'voice_recording', 'deletion']),
  );
  await handle.undo();
  expect(await everyRow()).toEqual(before);
});

test('a deleted tag comes back to its entries, though others have been saved since', async () => {
  const { tags, entries } = makeJournalAreas(db, files);
  const tag = await tags.addTag('activities', 'Tea');
  const write = (epochDay: number, ...ids: string[]) =>
    entries.upsertEntry({ epochDay, mood: 3, tags: ids });
  await write(20000, tag.id, 'e-happy');
  await write(20001, tag.id);
  const handle = await remove((inside) => inside.run('DELETE FROM tag WHERE uuid = ?', [tag.id]));
  await write(20002, 'e-happy');
  await write(20003, 'e-happy');
  await handle.undo();
  const tagsOfDay = async (day: number) => (await entries.entriesForDay(day))[0].tags.toSorted();
  expect(await Promise.all([20000, 20001, 20002, 20003].map(tagsOfDay))).toEqual([
    [tag.id, 'e-happy'].sort(),
    [tag.id],
    ['e-happy'],
    ['e-happy'],
  ]);
});

test('what an entry held that is gone for good stays away, and all the rest comes back', async () => {
  const { entries, milestones, procedures, tags } = makeJournalAreas(db, files);
  const tag = await tags.addTag('activities', 'Tea');
  const procedureId = await procedures.upsertProcedure({ name: 'Surgery' });
  await milestones.upsertMilestone({ name: 'Done', epochDay: 20000, procedureId });
  const photo = { full: new Uint8Array(2), thumb: new Uint8Array(1) };
  const write = (epochDay: number) =>
    entries.upsertEntry({ epochDay, mood: 3, tags: [tag.id], attachPhotos: [photo] });
  await write(20000);
  const lost = await write(20001);
  const stored = files.names();

  const deletion = await captureDelete(db, files, makeJournalAreas, async (areas) => {
    for (const { id } of await areas.photos.inJournal()) await areas.photos.remove(id);
    await areas.tags.deleteTag(tag.id);
    for (const { id } of await areas.milestones.getMilestones()) {
      await areas.milestones.deleteMilestone(id);
    }
  });
  await entries.deleteEntry(lost);
  await entries.purgeEntry(lost);
  await procedures.deleteProcedure(procedureId);

  // Until nothing else can come back, it might be one of the owners.
  await expect(deletion.undo()).rejects.toThrow('FOREIGN KEY');
  expect(files.names()).toEqual(stored);
  await deletion.undo({ inPart: true });
  expect(await entries.entriesBetween(20000, 20001)).toMatchObject([
    { epochDay: 20000, tags: [tag.id], photos: [{}] },
  ]);
  expect(await milestones.getMilestones()).toMatchObject([{ name: 'Done', procedureId: null }]);
  expect(files.names()).toHaveLength(2);
  expect(await db.query('PRAGMA foreign_key_check')).toEqual([]);
});

test('an appointment comes back though the person it was with has been deleted since', async () => {
  const { appointments } = makeJournalAreas(db, files);
  const providerId = await appointments.upsertProvider({ name: 'Dr Lis' });
  const id = await appointments.upsertAppointment({ epochDay: 20000, providerId });
  const handle = await remove((inside) => inside.run('DELETE FROM appointment'));
  await appointments.deleteProvider(providerId);
  await handle.undo();
  expect(await appointments.getAppointments()).toMatchObject([{ id, providerId: null }]);
});

test('a delete that fails leaves nothing behind, and the next one works', async () => {
  const before = await everyRow();
  const failing = remove(async (inside) => {
    await inside.exec('DELETE FROM presentation; DELETE FROM tag');
    throw new Error('no');
  });
  await expect(failing).rejects.toThrow('no');
  expect([await everyRow(), heldBackFileNames()]).toEqual([before, []]);
  expect(await db.query('SELECT name FROM sqlite_temp_master')).toEqual([]);

  const nothing = await remove(async () => {});
  await nothing.undo();
  expect([nothing.tables, await db.query('SELECT name FROM sqlite_temp_master')]).toEqual([[], []]);
});
