/*
 * Journals are moved between databases in memory and compared, and the sections that move them are
 * held against the schema. `apply` writes a journal in either mode, and `read` takes it out again;
 * SQL run directly on the database sets up rows with known instants. Several tests ask the schema
 * itself for its triggers, foreign keys and columns, so a new table or column that the sections
 * leave out makes a test fail. `db` is replaced before each test, and a second database stands for
 * another device.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { fillJournal } from '../../../../test/fillJournal.ts';
import { makeJournalRegistry } from '../journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '../photos/memoryPhotoStore.ts';
import { migrateToLatest } from '../schema/migrations.ts';
import { noFileOps, openTestJournal } from '../schema/openTestJournal.ts';
import { openMemoryDriver } from '../sqlite/memoryDriver.ts';
import {
  applyJournalSections,
  applyOrder,
  ARCHIVE_SECTIONS,
  discardJournalRows,
  emptyJournal,
  readJournalSections,
  type ArchiveJournal,
} from './archiveSections.ts';
import { insertInBatches } from './rows/insertInBatches.ts';
import { ROW_IDENTITIES } from './rows/rowIdentity.ts';
import { writeImportLog } from './sections/importLog.ts';
import { validateArchiveJournal } from './validateJournal.ts';
import type { DatabaseDriver } from '../sqlite/driver.ts';
import type { ApplyContext } from './rows/archiveSection.ts';

let db: DatabaseDriver;

beforeEach(async () => {
  db = await openTestJournal();
});

const NOW = 9000;

/**
 * Sections that a test does not name come from `emptyJournal`, so each has a list to work on.
 * Discarding and writing share one transaction. A merge skips the discarding, as it needs the rows
 * here to compare with.
 */
const apply = (mode: ApplyContext['mode'], journal: Partial<ArchiveJournal>, on = db) =>
  on.transaction(async (scope) => {
    if (mode === 'replace') await discardJournalRows(scope);
    const whole = { ...emptyJournal(), ...journal };
    await applyJournalSections({ db: scope, mode, journal: whole, now: NOW });
  });

const read = (from = db) => from.readSnapshot(readJournalSections);

/**
 * The instants run from 1 to 15, so an expected `updatedAt` shows which row it came from. Order
 * does not follow the row ids: `-id` puts the scale 'calm', added last, ahead of 'femininity', and
 * 'cat' with 0 stands before 'dog' with 1.
 */
const ownWords = `
  INSERT INTO gender_dimension (uuid, key, name, low_label, high_label, hidden, updated_at)
    VALUES ('calm', 'calm', 'Calm', 'no', 'yes', 1, 1);
  INSERT INTO gender_preset (id, uuid, key, name, is_built_in, updated_at)
    VALUES (1, 'mine', NULL, 'Mine', 0, 2), (2, NULL, 'p-nb', '', 1, 3);
  INSERT INTO preset_dimension (preset_id, dimension_id, order_index)
    SELECT 1, id, -id FROM gender_dimension WHERE key IN ('calm', 'femininity');
  INSERT INTO tag_group (id, uuid, key, name, enabled, order_index, updated_at)
    VALUES (99, 'pets', 'pets', 'Pets', 0, 0, 4);
  INSERT INTO tag (uuid, group_id, label, icon, order_index, updated_at)
    VALUES ('dog', 99, 'Dog', 'paw', 1, 5), ('cat', 99, 'Cat', NULL, 0, 6);
  UPDATE tag SET hidden = 1, updated_at = 7 WHERE key = 'a-work';
  INSERT INTO body_region (uuid, name, updated_at) VALUES ('ears', 'Ears', 8);
  INSERT INTO progress_pose (uuid, name, hidden, updated_at) VALUES ('left', 'Left', 1, 9);
  INSERT INTO presentation (uuid, name, role_index, updated_at) VALUES ('work', 'At work', 2, 10);
  UPDATE effect_category SET enabled = 1, updated_at = 11 WHERE key = 'sensory';
  INSERT INTO personal_effect_type (uuid, key, name, category_key, direction, updated_at)
    VALUES ('glow', 'glow', 'Glow', 'skin_hair', 'feminizing', 12);
  INSERT INTO comfort_item (uuid, text, position, updated_at)
    VALUES ('tea', 'Tea', 1, 13), ('walk', 'A walk', 0, 14);
  INSERT INTO area_state (area, finished_epoch_day, updated_at) VALUES ('eras', 20000, 15);`;

test('what a journal says comes back on another device, through text', async () => {
  // Deleting an item leaves a row in `deletion`, so a deletion makes the trip too.
  await db.exec(`${ownWords} DELETE FROM comfort_item WHERE uuid = 'tea'`);
  const exported = await read();
  expect(exported.presets[0]).toEqual({
    id: 'mine',
    name: 'Mine',
    builtIn: false,
    dims: ['calm', 'femininity'],
    updatedAt: 2,
  });
  expect(exported.tagGroups.find(({ key }) => key === 'pets')?.tags).toEqual([
    { id: 'cat', label: 'Cat', builtIn: false, hidden: false, updatedAt: 6 },
    { id: 'dog', label: 'Dog', builtIn: false, hidden: false, icon: 'paw', updatedAt: 5 },
  ]);

  // The other device has an item of its own, which has to be gone after the replacement.
  const other = await openTestJournal();
  await other.exec(
    "INSERT INTO comfort_item (uuid, text, position, updated_at) VALUES ('x', '', 0, 1)",
  );
  const received = JSON.parse(JSON.stringify(exported)) as ArchiveJournal;
  // Each section must accept what it has read itself. The name stands beside the records so that a
  // failure shows the section.
  for (const [name, section] of Object.entries(ARCHIVE_SECTIONS)) {
    expect([name, received[name as never] as unknown[]]).toEqual([
      name,
      (received[name as never] as unknown[]).filter(section.accepts),
    ]);
  }
  await apply('replace', received, other);
  expect(await read(other)).toEqual(exported);
});

test('a journal with a misread or mistyped record that is refused now can still move', async () => {
  // SQL puts the odd values in directly, past any check on input. `at` lies above
  // 8,640,000,000,000,000, the last millisecond that a JavaScript date can hold.
  await db.exec(`
    INSERT INTO lab_result (uuid, epoch_day, analyte, value, unit, updated_at)
      VALUES ('misread', -16738, 'estradiol', 165, 'pg/mL', 1);
    INSERT INTO reminder (uuid, title, time, epoch_day, updated_at)
      VALUES ('far', 'Binder check-in', '08:00', 2000000, 1);
    INSERT INTO wear_session (uuid, start_timestamp, duration_ms, updated_at)
      VALUES ('endless', 1, 36000000000000000, 1);
    INSERT INTO medication_stock (uuid, drug, drug_key, quantity, unit, recorded_epoch_day, updated_at)
      VALUES ('never', 'X', 'x', 1, 'pack', 1, 1);
    INSERT INTO pref (key, value) VALUES ('stockCounted:never',
      '{"quantity":1,"recordedEpochDay":1,"at":9007199254740991}')`);
  const backup = validateArchiveJournal(JSON.parse(JSON.stringify(await read())));
  const other = await openTestJournal();
  await apply('replace', backup, other);
  const { labResults, reminders, wearSessions } = await read(other);
  expect([labResults[0].epochDay, reminders[0].epochDay]).toEqual([-16738, 2_000_000]);
  expect(wearSessions).toHaveLength(1);
  // No date can be made of its moment: the stock would not show.
  expect(await other.query("SELECT * FROM pref WHERE key GLOB 'stock*'")).toEqual([]);
});

test('a merge takes what was changed later, and puts new tags behind those here', async () => {
  await db.exec(ownWords);
  const here = await read();
  const pets = here.tagGroups.find(({ key }) => key === 'pets')!;
  const tagOf = (id: string, label: string, updatedAt?: number) => ({ id, label, updatedAt });

  // 'Animals' carries the same instant 4 as 'Pets' and loses, as do 'cat' with 6 against 6 and
  // 'dog' without an instant. 'a-work' was changed at 7 here and at 8 there, so it comes over,
  // along with its new group. 'bird' is listed first but is new here, and goes last.
  await apply('merge', {
    tagGroups: [
      {
        ...pets,
        name: 'Animals',
        tags: [
          tagOf('bird', 'Bird', 1),
          tagOf('cat', 'Same instant', 6),
          tagOf('dog', 'No instant'),
          tagOf('a-work', 'Later', 8),
        ],
      },
    ],
  });

  const { tagGroups } = await read();
  const merged = tagGroups.find(({ key }) => key === 'pets')!;
  expect(merged.name).toBe('Pets');
  expect(merged.tags?.map(({ label }) => label)).toEqual(['Cat', 'Dog', 'Later', 'Bird']);
});

test('a deletion travels, and yields only to a later change', async () => {
  // The trigger picks the instant for the deletion of 'ears' itself, so it is set to 2000
  // afterwards to have a known value to compare with.
  await db.exec(`${ownWords}
    INSERT INTO entry (uuid, epoch_day, timestamp, presentation_uuid, updated_at)
      VALUES ('e', 1, 1, 'work', 1);
    DELETE FROM body_region WHERE uuid = 'ears';
    UPDATE deletion SET deleted_at = 2000 WHERE row_key = 'ears';`);
  const region = (id: string, updatedAt?: number) => ({ id, name: id, updatedAt });
  const deletion = (table: string, id: string, deletedAt: number) => ({ table, id, deletedAt });

  // Ties go to the deletion: 'work' was changed at 10 and deleted at 10, and 'ears' arrives with
  // 2000 against 2000. 'tea', changed at 13, outlives its deletion at 12. The tag 'a-work' stays
  // although 8000 is later than its 7. `entry_tag` and `deletion` have no row identity, so
  // deletions that name them are passed over.
  await apply('merge', {
    deletions: [
      deletion('presentation', 'work', 10),
      deletion('comfort_item', 'tea', 12),
      deletion('tag', 'a-work', 8000),
      deletion('entry_tag', '1', 8000),
      deletion('deletion', '1', 8000),
    ],
    bodyRegions: [region('ears', 2000)],
  });

  const after = await read();
  expect(after.presentations).toEqual([]);
  expect(await db.query('SELECT presentation_uuid AS worn FROM entry')).toEqual([{ worn: null }]);
  expect(after.comfortItems.map(({ id }) => id)).toEqual(['walk', 'tea']);
  expect(after.bodyRegions.some(({ id }) => id === 'ears')).toBe(false);
  // The tea outlives its deletion on every device: that is forgotten.
  expect(after.deletions).toEqual([
    deletion('presentation', 'work', 10),
    deletion('body_region', 'ears', 2000),
  ]);
  expect(await db.query("SELECT 1 FROM tag WHERE key = 'a-work'")).toHaveLength(1);

  // An instant just after the deletion is enough to bring the region back.
  await apply('merge', { bodyRegions: [region('ears', 2001)] });
  expect((await read()).bodyRegions.some(({ id }) => id === 'ears')).toBe(true);
});

test('rows are matched as their deletions are remembered, and no table is forgotten', async () => {
  const triggers = await db.query<{ tbl_name: string; sql: string }>(
    "SELECT tbl_name, sql FROM sqlite_master WHERE type = 'trigger' AND name GLOB 'deletion_*'",
  );
  // Takes the second value from each trigger's SQL, the expression that names a row, and drops
  // `OLD.` so that it reads like the one in `ROW_IDENTITIES`. If the wording of a trigger changes,
  // nothing matches and the comparison fails.
  const remembered = triggers.map(({ tbl_name, sql }) => [
    tbl_name,
    /VALUES \('\w+', (.*), max\(/.exec(sql)?.[1].replaceAll('OLD.', ''),
  ]);
  expect([...ROW_IDENTITIES].sort()).toEqual(remembered.sort());

  // SQLite's own tables and those of the full-text index are left out, as they hold no records.
  const tables = await db.query<{ name: string }>(
    `SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%'
     AND name NOT LIKE 'entry_fts%' ORDER BY name`,
  );
  // What remains must be exactly the list below, in alphabetical order. A new table therefore
  // fails here until it has an identity or is listed on purpose.
  const followTheirRecord = tables
    .map(({ name }) => name)
    .filter((name) => !ROW_IDENTITIES.has(name));
  expect(
    followTheirRecord,
    'The rows of a new kind need an identity in src/lib/data/archive/rows/rowIdentity.ts, and a ' +
      '`deletionTrigger` in the step that creates their table',
  ).toEqual([
    'appointment_debrief',
    'deletion',
    'dose_schedule_dose_amount',
    'dose_schedule_weekday',
    'entry_body_region',
    'entry_dimension_value',
    'entry_tag',
    'pref',
    'preset_dimension',
  ]);
});

test('what the journal deletes with a record is known as a part of it', async () => {
  const tables = Object.values(ARCHIVE_SECTIONS).flatMap((section) => section.tables);
  expect(new Set(tables.map(({ table }) => table))).toEqual(new Set(ROW_IDENTITIES.keys()));

  // SQLite deletes such rows by itself when their record goes. The column `table` is quoted since
  // its name is a keyword.
  const deletedWith = await db.query<{ part: string; record: string }>(
    `SELECT m.name AS part, link."table" AS record
     FROM sqlite_master m JOIN pragma_foreign_key_list(m.name) link
     WHERE m.type = 'table' AND link.on_delete = 'CASCADE'`,
  );
  // A table without an owner becomes 'x of undefined', which no foreign key matches.
  const owners = new Set(tables.map(({ table, owner }) => `${table} of ${owner?.table}`));
  const forgotten = deletedWith
    .filter(({ part }) => ROW_IDENTITIES.has(part))
    .map(({ part, record }) => `${part} of ${record}`)
    .filter((name) => !owners.has(name));
  expect(forgotten).toEqual([]);
});

test('many rows are written with few statements, each within what an engine binds', async () => {
  const run = vi.fn(async () => ({ changes: 0, lastInsertRowid: 0 }));
  const columns = Array.from({ length: 12 }, (_, index) => `c${index}`);
  const rows = Array.from({ length: 1000 }, (_, index) => columns.map(() => index));
  await insertInBatches({ run }, { table: 'entry', columns, rows });
  const bound = run.mock.calls.map((call) => (call as unknown as [string, number[]])[1]);
  // 83 rows of 12 columns bind 996 values, and an 84th would make 1008. 1000 rows thus take 12
  // full statements and a thirteenth for the last 4.
  expect([bound.length, bound[0].length]).toEqual([13, 83 * 12]);
  expect(bound.flat()).toEqual(rows.flat());
});

test('sections wait for those they build on', () => {
  const after = (...names: string[]) => ({ after: names });
  // 'a' waits for 'c', and 'c' for 'b'. Sections that wait for each other, or for one that is not
  // registered, raise an error instead of running in some arbitrary order.
  expect(applyOrder({ a: after('c'), b: after(), c: after('b') })).toEqual(['b', 'c', 'a']);
  expect(() => applyOrder({ a: after('b'), b: after('a') })).toThrow('in a cycle: a');
  expect(() => applyOrder({ a: after('x') })).toThrow('after x, which is not registered');
});

test('an emptied journal remembers nothing of its records beside the preferences', async () => {
  const { areas } = makeJournalRegistry(db, makeMemoryPhotoStore());
  const rememberedKeys = () => db.query('SELECT key FROM pref');
  // Taken before filling, so that keys a new journal starts with do not count as leftovers.
  const ofNewJournal = await rememberedKeys();
  await fillJournal(areas, 20_000);
  for (const { id } of await areas.regimen.getEpisodes())
    await areas.regimen.endEpisode(id, 20_000);
  await db.transaction(discardJournalRows);
  expect(await rememberedKeys(), 'Name them in `discardFirst`').toEqual(ofNewJournal);
});

/** Columns that no section holds, and why. */
const IN_NO_BACKUP: Readonly<Record<string, string>> = {
  id: 'the number of a row on this device',
  appointment_debrief: 'names entries by those numbers',
  pref: 'settings travel beside the records, and the rest is about this device',
};

test('a backup brings every column back', async () => {
  const { areas } = makeJournalRegistry(db, makeMemoryPhotoStore());
  await fillJournal(areas, 20_000);
  await writeImportLog(db, 'diary', {});
  // Deleting fires the trigger that fills `deletion`, so that table has something to carry as
  // well.
  await db.exec('DELETE FROM body_region WHERE key IS NULL');
  const journal = await read();

  // Without the built-in vocabulary, all that a backup holds is written anew.
  const other = await openMemoryDriver();
  await migrateToLatest(other, noFileOps);
  const written = await other.transaction(async (scope) => {
    // The spy lets the statements through and keeps their SQL. An INSERT then gives names such as
    // 'tag.label', and statements of other kinds give none.
    const run = vi.spyOn(scope, 'run');
    await applyJournalSections({ db: scope, mode: 'replace', journal, now: NOW });
    return run.mock.calls.flatMap(([sql]) => {
      const [, table, columns] = /INSERT INTO (\w+) \(([^)]*)\)/.exec(sql) ?? [];
      return columns?.split(', ').map((column) => `${table}.${column}`) ?? [];
    });
  });

  const columns = await db.query<{ tbl: string; name: string }>(
    `SELECT t.name AS tbl, c.name FROM sqlite_master t JOIN pragma_table_info(t.name) c
     WHERE t.type = 'table' AND t.name NOT LIKE 'sqlite_%' AND t.name NOT LIKE 'entry_fts%'`,
  );
  // `IN_NO_BACKUP` is asked for the table and for the column: 'pref' excuses a whole table, 'id' a
  // column in whichever table has it.
  const lost = columns
    .filter(({ tbl, name }) => !(tbl in IN_NO_BACKUP || name in IN_NO_BACKUP))
    .map(({ tbl, name }) => `${tbl}.${name}`)
    .filter((column) => !written.includes(column));
  expect(
    lost,
    'A restored journal would lack these. Add each to the section of its table in ' +
      'src/lib/data/archive/sections/, and a record of a new table to test/fillJournal.ts; ' +
      'or say in IN_NO_BACKUP why not',
  ).toEqual([]);
});
