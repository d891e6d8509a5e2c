/*
 * Checks the day and time zone in backup file names, then how the outcome of a save that outlived
 * its run reaches the next one. The delivery tests share a journal, a list of what was told and a
 * phone status, all set anew before each test. A test changes these between calls to `accept` and
 * `flush`, then compares the list.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { RestoredResult } from '#lib/native/backNavigation.ts';
import { epochDayFromIsoDate } from '../rules/epochDay.ts';
import { backupFileName, scheduledBackupFileName } from './backupFileNames.ts';
import type { RecoveryStatus } from './nativeFileDeliveryBridge.ts';
import { restoredFileDelivery, type RestoredDelivery } from './restoredFileDelivery.ts';

const { TZ } = process.env;
afterEach(() => {
  process.env.TZ = TZ;
});

test('files are named after the day, in the extension of their kind', () => {
  expect(backupFileName('.csv', epochDayFromIsoDate('2026-03-05'))).toBe('backup-2026-03-05.csv');
  // Auckland is twelve hours ahead of UTC in May: 11:30 UTC is still 1 May there, 12:30 UTC is
  // already 2 May. The day is local, while the stamp behind it stays in UTC.
  process.env.TZ = 'Pacific/Auckland';
  expect(scheduledBackupFileName(Date.UTC(2026, 4, 1, 11, 30, 5, 7))).toBe(
    'backup-auto-2026-05-01-20260501T113005Z.tvl',
  );
  expect(scheduledBackupFileName(Date.UTC(2026, 4, 1, 12, 30))).toBe(
    'backup-auto-2026-05-02-20260501T123000Z.tvl',
  );
});

const run = { processId: 'this', resetEpoch: 1 };
const quiet: RecoveryStatus = { ...run, cleanupPending: false, interrupted: false };

/**
 * A failed result carries its data inside the error, where `accept` looks for it.
 */
const result = (data: object, success = true): RestoredResult => ({
  pluginId: 'FileDelivery',
  methodName: 'finishFile',
  success,
  ...(success
    ? { data: { ...run, transferId: 'a', ...data } }
    : { error: { data: { ...run, transferId: 'a', ...data } } }),
});

let journal: object | null;
let told: RestoredDelivery[];
let recoveryStatus: () => Promise<RecoveryStatus>;
/**
 * The arrow functions read the variables at each call, so a test can swap them after the start.
 */
const start = () =>
  restoredFileDelivery(
    { recoveryStatus: () => recoveryStatus() },
    () => journal,
    (delivery) => told.push(delivery),
  );

beforeEach(() => {
  journal = {};
  told = [];
  recoveryStatus = async () => quiet;
});

// Rows without an outcome expect silence. In the failure row, `success` outweighs `saved: true`.
test.each([
  ['a saved backup', result({ saved: true, recordBackup: true, savedAt: 7 }), 'saved', 7],
  ['another saved file', result({ saved: true, recordBackup: false, savedAt: 7 }), 'saved'],
  ['a change of mind', result({ saved: false, recordBackup: true, savedAt: 7 }), 'cancelled'],
  ['a failure', result({ saved: true, recordBackup: true, savedAt: 7 }, false), 'failed'],
  ['an earlier run', result({ saved: true, processId: 'earlier' })],
  ['a run before the reset', result({ saved: true, resetEpoch: 0 })],
  ['another plugin', { ...result({ saved: true }), pluginId: 'Photos' }],
])(
  '%s is told as what it is, and once',
  async (_, restored, outcome?: string, backupAt?: number) => {
    const deliveries = start();
    await deliveries.accept(restored);
    await deliveries.accept(restored);
    const expected = outcome ? [backupAt ? { outcome, backupAt } : { outcome }] : [];
    expect(told).toEqual(expected);
  },
);

test('behind a lock screen nothing is told, and after it everything', async () => {
  const open = journal;
  journal = null;
  const deliveries = start();
  await deliveries.accept(result({ saved: true }));
  expect(told).toEqual([]);

  journal = open;
  // The first answer finds another journal object, so the saved result stays pending and `flush`
  // asks again. The second answer adds the interruption behind it, hence the order.
  recoveryStatus = async () => {
    // The journal locks while the phone answers, and opens anew.
    recoveryStatus = async () => ({ ...quiet, interrupted: true });
    journal = { opened: 'again' };
    return quiet;
  };
  await deliveries.flush();
  expect(told).toEqual([{ outcome: 'saved' }, { outcome: 'failed' }]);
  deliveries.stop();
  // A new transfer id, so only `stop` can keep this one silent.
  await deliveries.accept(result({ saved: true, transferId: 'b' }));
  expect(told).toHaveLength(2);
});

test('what is left of an unfinished file is told once, as is a phone that does not answer', async () => {
  const deliveries = start();
  // With both flags set, only the cleanup is told.
  recoveryStatus = async () => ({ ...quiet, cleanupPending: true, interrupted: true });
  await deliveries.flush();
  await deliveries.flush();
  recoveryStatus = vi.fn(() => Promise.reject(new Error('no')));
  await deliveries.flush();
  await deliveries.flush();
  expect(recoveryStatus).toHaveBeenCalledTimes(2);
  expect(told).toEqual([{ outcome: 'cleanup-pending' }, { outcome: 'failed' }]);
});
