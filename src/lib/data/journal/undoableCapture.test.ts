import { beforeEach, expect, test } from 'vitest';
import { makeJournalAreas } from './journalRegistry.ts';
import { heldBackFileNames } from '../photos/fileClaims.ts';
import { makeMemoryPhotoStore } from '../photos/memoryPhotoStore.ts';
import { openTestJournal } from '../schema/openTestJournal.ts';
import { captureDelete } from './undoableCapture.ts';
import type { DatabaseDriver } from '../sqlite/driver.ts';

let db: DatabaseDriver;
const files = makeMemoryPhotoStore();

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
