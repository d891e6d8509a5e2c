import { expect, test } from 'vitest';
import { fillJournal } from '../../../../test/fillJournal.ts';
import { makeMemoryPhotoStore } from '../photos/memoryPhotoStore.ts';
import { openTestJournal } from '../schema/openTestJournal.ts';
import { IS_HIDDEN } from '../tables/hiddenAreas.ts';
import { makeJournalRegistry, type JournalAreas } from './journalRegistry.ts';
import { areaMethods, REPOSITORY_CONTRACT, type AreaName } from './repositoryContract.ts';
import type { DatabaseDriver } from '../sqlite/driver.ts';

type Method = (...parameters: unknown[]) => Promise<unknown>;
type Contract = Record<string, Record<'reads' | 'writes', Record<string, readonly string[]>>>;

const DAY = 20_400;

const everyMethod = (kind: 'reads' | 'writes') =>
  Object.entries(REPOSITORY_CONTRACT as Contract)
    // A backup holds everything, and says so.
    .filter(([area]) => area !== 'archive')
    .flatMap(([area, contract]) =>
      Object.entries(contract[kind]).map(([name, groups]) => ({ area, name, groups })),
    );

/** A journal that notes which tables each of its methods changes, and what it asks of them. */
const openWatchedJournal = async () => {
  const db = await openTestJournal();
  const names = await db.query<{ name: string }>(
    `SELECT name FROM sqlite_master WHERE type = 'table'
     AND name NOT LIKE 'sqlite_%' AND name NOT LIKE 'entry_fts%' AND name NOT IN ('deletion', 'pref')`,
  );
  const tables = names.map(({ name }) => name);
  const dated = await db.query<Record<'name' | 'before' | 'after', string>>(
    `SELECT m.name, group_concat('OLD.' || c.name) AS before, group_concat('NEW.' || c.name) AS after
     FROM sqlite_master m JOIN pragma_table_info(m.name) c WHERE m.type = 'table'
     GROUP BY m.name HAVING max(c.name = 'updated_at')`,
  );
  const undated = dated.map(
    ({ name, before, after }) => `CREATE TEMP TRIGGER undated_${name} AFTER UPDATE ON main.${name}
      WHEN OLD.updated_at = NEW.updated_at AND (${before}) IS NOT (${after})
      BEGIN INSERT INTO undated VALUES ((SELECT name FROM method), '${name}'); END;`,
  );
  const triggers = tables.flatMap((table) =>
    ['INSERT', 'UPDATE', 'DELETE'].map(
      (change) => `CREATE TEMP TRIGGER ${change}_${table} AFTER ${change} ON main.${table}
        BEGIN INSERT INTO changed VALUES ((SELECT name FROM method), '${table}'); END;`,
    ),
  );
  await db.exec(`CREATE TEMP TABLE method (name TEXT);
    INSERT INTO method VALUES ('');
    CREATE TEMP TABLE changed (method TEXT, name TEXT);
    CREATE TEMP TABLE undated (method TEXT, name TEXT);
    ${[...triggers, ...undated].join('\n')}`);

  const asked = new Map<string, Set<string>>();
  let queries = new Set<string>();
  const heard: DatabaseDriver = {
    ...db,
    query: (sql, parameters) => {
      queries.add(sql);
      return db.query(sql, parameters);
    },
    readSnapshot: (reader) => reader(heard),
  };
  const { areas } = makeJournalRegistry(heard, makeMemoryPhotoStore());
  const watch = (area: AreaName, name: string): Method => {
    const method = (areas[area] as unknown as Record<string, Method>)[name];
    const key = `${area}.${name}`;
    return async (...parameters) => {
      await db.run('UPDATE method SET name = ?', [key]);
      asked.set(key, (queries = asked.get(key) ?? new Set()));
      return method(...parameters);
    };
  };
  const watched = Object.fromEntries(
    (Object.keys(REPOSITORY_CONTRACT) as AreaName[]).map((area) => [
      area,
      Object.fromEntries(areaMethods(area).map((name) => [name, watch(area, name)])),
    ]),
  );
  return { db, tables, areas: watched, asked };
};

test('every read is told of each save that changes what it shows, and each change has its date', async () => {
  const { db, tables, areas, asked } = await openWatchedJournal();
  await fillJournal(areas as unknown as JournalAreas, DAY);

  const latest = tables.map((table) =>
    db.query(`SELECT * FROM ${table} ORDER BY rowid DESC LIMIT 1`),
  );
  const rows = (await Promise.all(latest)).flat();
  const ids = [...new Set(rows.flatMap(({ id, uuid, key }) => [id, uuid, key]))].filter(Boolean);
  const search = { query: 'dzień', today: DAY, startEpochDay: null, endEpochDay: null, limit: 9 };
  const book = { entries: true, milestones: true, sideEffects: true, openingPage: true };
  /** Nearly every read answers to one of these. */
  const guesses = [
    [DAY, DAY, book, 9],
    [DAY, DAY, 9, 9],
    ['e-happy', DAY, DAY, 9],
    [search],
    [ids],
    ...ids.map((id) => [id]),
  ];
  for (const { area, name } of everyMethod('reads')) {
    for (const guess of guesses) {
      const answer = await areas[area][name](...guess).catch(() => null);
      if ([answer].flat().some(Boolean)) break;
    }
  }
  const called = new Set(asked.keys());
  for (const { area, name } of everyMethod('writes')) {
    // A star changes only how an entry itself is shown, and a debrief names one that must be there.
    const isLeftOut = /^(delete|remove|purge)|(Starred|DebriefEntry)$/.test(name);
    if (isLeftOut || called.has(`${area}.${name}`)) continue;
    for (const id of ids) {
      for (const change of [true, 'x', DAY + 1])
        await areas[area][name](id, change).catch(() => {});
    }
  }
  // What is deleted takes along what belongs to it.
  for (const { area, name } of everyMethod('writes')) {
    if (!/^(delete|remove|purge)/.test(name)) continue;
    for (const id of ids) await areas[area][name](id).catch(() => {});
  }

  const changed = await db.query<{ method: string; name: string }>(
    'SELECT DISTINCT * FROM changed',
  );
  const reads = new Set(everyMethod('reads').map(({ area, name }) => `${area}.${name}`));
  const byReads = changed.filter(({ method }) => reads.has(method));
  expect(byReads, 'No screen hears of what a read changes').toEqual([]);
  // The link of a document goes with what it names.
  const undated = await db.query("SELECT DISTINCT * FROM undated WHERE name <> 'document'");
  expect(undated, 'A merge would take back a change that doesn’t set STAMP').toEqual([]);
  const untold = everyMethod('reads').flatMap((read) => {
    const key = `${read.area}.${read.name}`;
    // Whether an area is hidden is asked of many tables that the answer doesn't show.
    const sql = [...(asked.get(key) ?? [])].join(' ').replaceAll(IS_HIDDEN, '');
    const shown = tables.filter((table) => new RegExp(`(FROM|JOIN)\\s+${table}\\b`).test(sql));
    return everyMethod('writes')
      .filter(({ groups }) => !groups.some((group) => read.groups.includes(group)))
      .flatMap(({ area, name }) => changed.filter(({ method }) => method === `${area}.${name}`))
      .filter((change) => shown.includes(change.name))
      .map((change) => `${key} shows the ${change.name} of ${change.method}`);
  });
  expect(untold).toEqual([]);
}, 60_000);
