import { afterEach, expect, test, vi } from 'vitest';
import { fillJournal } from '../../../../test/fillJournal.ts';
import { makeJournalAreas } from '../journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '../photos/memoryPhotoStore.ts';
import { openTestJournal } from '../schema/openTestJournal.ts';
import { makeSaveMark, markNewRecords } from '../tables/recordIdentity.ts';
import { makeUnsavedFormsArea } from './unsavedForms.ts';

afterEach(() => {
  vi.useRealTimers();
});

test('a form waits for a month, whatever date is shown when another one is saved', async () => {
  const forms = makeUnsavedFormsArea(await openTestJournal());
  const start = Date.now();
  const waiting = async () => [...(await forms.getForms()).keys()];
  const saveAnotherOn = async (day: number) => {
    vi.useFakeTimers({ toFake: ['Date'], now: start + day * 24 * 60 * 60 * 1000 });
    await forms.keep('another', { changes: [] });
    await forms.forget('another');
    return waiting();
  };
  await forms.keep('dose', { changes: [] });
  for (const day of [3650, 1, -3650, 2, 31, 29]) expect(await saveAnotherOn(day)).toEqual(['dose']);
  expect(await saveAnotherOn(31)).toEqual(['dose']);
  expect(await saveAnotherOn(32)).toEqual([]);
});

test('a form is over when its own record was stored, though the app ended before it was told', async () => {
  const db = await openTestJournal();
  const areas = makeJournalAreas(db, makeMemoryPhotoStore());
  const names = async () => [...(await areas.unsavedForms.getForms()).keys()];
  const saveMark = makeSaveMark();
  await areas.unsavedForms.keep('saving', { changes: [], saveMark });
  await areas.unsavedForms.keep('typing', { changes: [], saveMark: makeSaveMark() });
  await areas.comfortItems.addItem('another');
  expect(await names()).toEqual(['saving', 'typing']);

  const endMarking = markNewRecords(() => saveMark);
  await fillJournal(areas, 20_000);
  endMarking();
  expect(await names()).toEqual(['typing']);
  // Each kind of record tells it.
  const tables = await db.query<{ name: string }>(
    `SELECT tbl.name FROM sqlite_master tbl JOIN pragma_table_info(tbl.name) col
     WHERE tbl.type = 'table' AND tbl.name <> 'import_log' AND col.name = 'uuid'`,
  );
  for (const { name } of tables) {
    const marked = await db.query(`SELECT 1 FROM ${name} WHERE uuid LIKE ?`, [`${saveMark}%`]);
    expect(marked, name).not.toEqual([]);
  }
});
