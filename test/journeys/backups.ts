/** Backups that a journey makes on one device and takes to another. */
import { readFile } from 'node:fs/promises';
import type { Locator, Page } from '@playwright/test';
import { openPath, pressCalmly } from './person.ts';

export const BACKUP_PASSWORD = 'correct horse';

/** From anywhere in the open journal. */
export const exportBackup = async (page: Page) => {
  await openPath(page, '/settings/export');
  await page.locator('#exp-pass').fill(BACKUP_PASSWORD);
  await page.locator('#exp-pass-repeat').fill(BACKUP_PASSWORD);
  await page.locator('[data-export]').click();
  // The wait is set up before the press and awaited after it, since a download that begins with
  // nobody listening would be missed.
  const downloading = page.waitForEvent('download');
  await pressCalmly(page.locator('[data-confirm-export]'));
  const download = await downloading;
  // Playwright deletes a download when its browser context closes, so the bytes are read now and
  // can be handed to another device later.
  return { name: download.suggestedFilename(), bytes: await readFile(await download.path()) };
};

export const pickBackup = async (page: Page, press: Locator, buffer: Buffer) => {
  // As with the download, listening starts before the press that opens the chooser.
  const chooser = page.waitForEvent('filechooser');
  await pressCalmly(press);
  const mimeType = 'application/octet-stream';
  await (await chooser).setFiles({ name: 'backup.tvl', mimeType, buffer });
};
