/** The driver of the one journal, on whichever platform the app runs. */
import { isNative } from '#lib/native/platform.ts';
import { createNativeDriver } from './nativeDriver.ts';
import { createWebDriver } from './webDriver.ts';
import type { DriverBundle } from './driver.ts';

export const JOURNAL_FILE_NAME = 'tavelind.sqlite3';

export const createJournalDriver = (key: Uint8Array): DriverBundle =>
  isNative() ? createNativeDriver(JOURNAL_FILE_NAME, key) : createWebDriver(JOURNAL_FILE_NAME, key);
