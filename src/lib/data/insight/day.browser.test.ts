import { afterEach, expect, test } from 'vitest';
import { fillDay } from '../../../../test/fillDay.ts';
import { makeJournalRegistry } from '../journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '../photos/memoryPhotoStore.ts';
import { migrateToLatest } from '../schema/migrations.ts';
import { reconcileBuiltIns } from '../schema/reconcileBuiltIns.ts';
import { createWebDriver } from '../sqlite/webDriver.ts';
import { closeAllDatabaseWorkers } from '../sqlite/workerConnection.ts';

afterEach(() => closeAllDatabaseWorkers(false));

test('the journal of a browser gives back each kind of record of a day', async () => {
  const { driver, fileOps } = createWebDriver(
    `day-${crypto.randomUUID()}.sqlite3`,
    new Uint8Array(32),
  );
  await migrateToLatest(driver, fileOps);
  await reconcileBuiltIns(driver);
  const { areas } = makeJournalRegistry(driver, makeMemoryPhotoStore());
  await fillDay(areas, 20_000);

  const found = Object.entries(await areas.day.getDay(20_000));
  expect(found.map(([kind, records]) => [kind, records.length])).toEqual(
    [
      'entries',
      'milestones',
      'doses',
      'labResults',
      'voiceBenchmarks',
      'taperSessions',
      'sideEffects',
      'personalEffects',
      'cycleEvents',
      'wearSessions',
      'feltSense',
      'hairRemovalSessions',
      'appointments',
      'procedureRecords',
      'tryoutPhotos',
      'documents',
    ].map((kind) => [kind, 1]),
  );
}, 60_000);
