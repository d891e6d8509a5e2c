/**
 * Opens the journal's database with the newest schema, reads the reference data, and tidies up once nothing
 * else is going on. `lock/` calls it when the person has unlocked the journal.
 */
import { beginJournalWrite, waitForWritesIdle } from '../sqlite/writeActivity.ts';
import { storageFullKind } from '../rules/storageFull.ts';
import { isBusyError, migrateToLatest, tidyAfterCleanBoot } from '../schema/migrations.ts';
import type { DatabaseDriver, DatabaseFileOps } from '../sqlite/driver.ts';

export interface OpenJournalOptions {
  createDriver(): DatabaseDriver;
  /** The copy operations of the current attempt's driver. */
  readonly fileOps: DatabaseFileOps;
  applyBootPreferences?(): void;
  sleep?(ms: number): Promise<void>;
  /** Answers whether the journal is still to be checked and tidied. */
  prepareDatabase?(driver: DatabaseDriver, fileOps: DatabaseFileOps): Promise<boolean>;
  requestPersistentStorage?(): Promise<boolean>;
  loadReferenceData?(driver: DatabaseDriver): Promise<void>;
  scheduleHousekeeping?(start: () => void): void;
  purgeExpiredTrash?(driver: DatabaseDriver): Promise<unknown>;
  shouldSweepOrphans?(): boolean;
  sweepOrphanPhotos?(driver: DatabaseDriver): Promise<unknown>;
  sweepDrafts?(): Promise<unknown>;
  autoLogDueDoses?(driver: DatabaseDriver): Promise<unknown>;
  keepSpareRoom?(): Promise<unknown>;
  /** Answers whether room had been set aside. */
  giveUpSpareRoom?(): Promise<boolean>;
}

export type JournalOpenResult =
  | {
      readonly phase: 'ready';
      readonly driver: DatabaseDriver;
      /** True when the browser may throw the journal away under pressure. */
      readonly persistRequest: Promise<boolean>;
      readonly housekeeping: Promise<void>;
    }
  | { readonly phase: 'error'; readonly error: unknown };

const LAST_ATTEMPT = 4;

const wait = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

export const openJournalDatabase = async (
  options: OpenJournalOptions,
): Promise<JournalOpenResult> => {
  options.applyBootPreferences?.();
  const opened = await openWithRetries(options);
  if ('error' in opened) return { phase: 'error', error: opened.error };

  const { driver, needsTidying } = opened;
  const persistRequest = isStorageRefused(options);
  await options.loadReferenceData?.(driver);

  const housekeeping = new Promise<void>((resolve) => {
    const start = () => void runHousekeeping(options, driver, needsTidying).then(resolve);
    if (options.scheduleHousekeeping) options.scheduleHousekeeping(start);
    else start();
  });
  return {
    phase: 'ready',
    driver,
    persistRequest,
    housekeeping,
  };
};

const isStorageRefused = async (options: OpenJournalOptions) => {
  try {
    return (await options.requestPersistentStorage?.()) === false;
  } catch {
    return true;
  }
};

/** On a full device, a journal can't even be opened: this gives up the room that was set aside for it. */
const makeRoom = async ({ giveUpSpareRoom }: OpenJournalOptions, error: unknown) =>
  storageFullKind(error) === 'device' && ((await giveUpSpareRoom?.()) ?? false);

/** Opening counts as a write: work that waits for all writes to end also waits for the opening. */
const openWithRetries = async (
  options: OpenJournalOptions,
): Promise<{ driver: DatabaseDriver; needsTidying: boolean } | { error: unknown }> => {
  const { sleep = wait, prepareDatabase = migrateToLatest } = options;
  for (let attempt = 0; ; attempt += 1) {
    const end = beginJournalWrite();
    let driver: DatabaseDriver | undefined;
    try {
      driver = options.createDriver();
      const needsTidying = await prepareDatabase(driver, options.fileOps);
      end();
      return { driver, needsTidying };
    } catch (error) {
      await driver?.close().catch(() => undefined);
      const again =
        attempt < LAST_ATTEMPT && (isBusyError(error) || (await makeRoom(options, error)));
      end(again);
      if (!again) return { error };
      await sleep(Math.min(1000, 50 * 2 ** attempt));
    }
  }
};

type Housekeeping = Pick<
  OpenJournalOptions,
  | 'fileOps'
  | 'purgeExpiredTrash'
  | 'shouldSweepOrphans'
  | 'sweepOrphanPhotos'
  | 'sweepDrafts'
  | 'autoLogDueDoses'
  | 'keepSpareRoom'
>;

export const runHousekeeping = async (
  options: Housekeeping,
  driver: DatabaseDriver,
  needsTidying: boolean,
) => {
  const steps: [warning: string, run: () => Promise<unknown> | undefined][] = [
    [
      'checking the journal failed; a copy from before an update stays until the next boot',
      () => (needsTidying ? tidyAfterCleanBoot(driver, options.fileOps) : undefined),
    ],
    [
      'trash purge failed; expired entries stay trashed until the next boot',
      () => options.purgeExpiredTrash?.(driver),
    ],
    [
      'photo orphan sweep failed; unreferenced files stay until the next due sweep (weekly, after a restore or after a failed delete)',
      () =>
        options.shouldSweepOrphans?.() === false ? undefined : options.sweepOrphanPhotos?.(driver),
    ],
    [
      'what a write had left that was cut short stays until the next boot',
      () => options.sweepDrafts?.(),
    ],
    [
      'auto-logging doses failed; the slots stay open until the next boot',
      () => options.autoLogDueDoses?.(driver),
    ],
    [
      'no room could be set aside for a full device; the next try is in a week',
      () => options.keepSpareRoom?.(),
    ],
  ];
  for (const [warning, run] of steps) {
    await waitForWritesIdle();
    try {
      await run();
    } catch (error) {
      console.warn(warning, error);
    }
  }
};
