/*
 * Checks when backups start by themselves and how they end. The first test drives the timing
 * alone, with a fake clock and a check that ends on demand; the second lets a real journal write
 * into a real directory and interrupts it.
 */
import { flushSync } from 'svelte';
import { afterEach, expect, test, vi } from 'vitest';
import { openJournal } from '../../../test/openJournal.ts';
import { journal } from '#lib/data/journal.ts';
import { stopBackgroundTransfers } from '#lib/lock/eraseJournal.ts';
import { makeBackupChecks } from './schedule/backupChecks.ts';
import { loadBackupDestination, saveBackupDestination } from './folder/backupDestination.ts';
import { followScheduledBackups } from './scheduledBackupRunners.svelte.ts';

// The second test polls in real time, so the fake clock must go even if the first one fails.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('checks run one at a time and a minute apart, unless one is asked for', async () => {
  vi.useFakeTimers();
  let end = () => {};
  // Each call replaces `end`, so `finish` completes the check that began last.
  const check = vi.fn((_signal: AbortSignal) => new Promise<void>((ended) => (end = ended)));
  const checks = makeBackupChecks(check);
  const comeBack = () => document.dispatchEvent(new Event('visibilitychange'));
  const finish = async () => {
    end();
    // Advancing by nothing still lets the promise callbacks that follow a finished check run.
    await vi.advanceTimersByTimeAsync(0);
  };
  checks.start();
  comeBack();
  expect(check).toHaveBeenCalledTimes(1);
  await finish();
  // Half a minute is too soon for a return to the page, but `triggerNow` doesn't wait for the
  // rest.
  await vi.advanceTimersByTimeAsync(30_000);
  comeBack();
  expect(check).toHaveBeenCalledTimes(1);
  checks.triggerNow();
  expect(check).toHaveBeenCalledTimes(2);
  await finish();
  await vi.advanceTimersByTimeAsync(60_000);
  comeBack();
  expect(check).toHaveBeenCalledTimes(3);

  // The third check is still running here, so its signal has to be aborted before it ends.
  const stopped = checks.stop();
  expect(check.mock.lastCall![0].aborted).toBe(true);
  await finish();
  await stopped;
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect(check).toHaveBeenCalledTimes(3);
});

test('an open journal is backed up by itself, and an erase ends that in the midst of it', async () => {
  await openJournal();
  await journal.archive.setBackupPassword('correct horse');
  const folder = await navigator.storage.getDirectory();
  const backups = await folder.getDirectoryHandle(crypto.randomUUID(), { create: true });
  await saveBackupDestination(backups);
  const names = () => Array.fromAsync(backups.keys());

  // The runners use `$derived` and `$effect`, which need an effect root outside a component.
  const stop = $effect.root(() => followScheduledBackups(() => true));
  flushSync();
  await expect.poll(async () => (await names()).length).toBeGreaterThan(0);
  await stopBackgroundTransfers();
  // An interrupted backup leaves no file and counts neither as a success nor as a failure.
  expect(await names()).toEqual([]);
  expect(await loadBackupDestination()).toMatchObject({ lastSuccessAt: null, lastFailure: null });
  stop();
});
