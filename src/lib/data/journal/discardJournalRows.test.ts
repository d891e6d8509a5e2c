import { expect, test } from 'vitest';
import { openTestJournal } from '../schema/openTestJournal.ts';
import { discardJournalRows } from './discardJournalRows.ts';

test('emptying the journal forgets no kind of record', async () => {
  let sql = '';
  await discardJournalRows({ exec: async (statements) => void (sql = statements) });

  const db = await openTestJournal();
  const tables = await db.query<{ name: string }>(
    `SELECT name FROM sqlite_master WHERE type = 'table'
     AND name NOT LIKE 'sqlite_%' AND name NOT LIKE 'entry_fts%' ORDER BY name`,
  );
  const kept = tables
    .map(({ name }) => name)
    .filter((name) => !new RegExp(`DELETE FROM ${name}\\b(?! WHERE key GLOB)`).test(sql));
  expect(kept).toEqual(['effect_category', 'pref']);
});
