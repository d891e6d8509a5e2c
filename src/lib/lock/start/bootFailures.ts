/** Sorts what can go wrong at the start, so that the screen can say something helpful. */
import {
  Fts5UnavailableError,
  JournalBelowBaselineError,
  JournalMissingError,
} from '#lib/data/rules/journalErrors.ts';
import { storageFullKind } from '#lib/data/rules/storageFull.ts';

export type BootFailureKind =
  | 'below-baseline'
  | 'engine'
  | 'unreadable'
  | 'engine-too-old'
  | 'storage-full'
  | 'files-out-of-reach'
  | 'open-elsewhere'
  | 'private-window'
  | 'android-plaintext'
  | 'unknown';

export const errorText = (value: unknown): string =>
  typeof value === 'object' && value !== null && 'message' in value
    ? String(value.message)
    : String(value);

const KINDS_BY_TEXT: readonly [RegExp, BootFailureKind][] = [
  [
    /older than this build's baseline|between two steps of this build's migrations/i,
    'below-baseline',
  ],
  // The second is also what a wrong key finds where the last change was cut short.
  [/not a database|SQLITE_NOTADB|disk image is malformed|SQLITE_CORRUPT/i, 'unreadable'],
  [/database worker stopped|FTS5 is not available/i, 'engine'],
  // All that Chromium says of its files where a device has no room left at all.
  [/state cached in an interface object/, 'storage-full'],
  // Once Firefox has found the device full it opens no file until its own next start.
  [/UnknownError: Unknown failure/, 'files-out-of-reach'],
  // Safari calls a file in use by another name.
  [/AccessHandle is active/, 'open-elsewhere'],
  // In the words of Chromium, Firefox and Safari.
  [
    /getDirectory is not a function|reading 'getDirectory'|property "getDirectory"|evaluating 'navigator\.storage/,
    'engine-too-old',
  ],
];

/** `windowCannotKeep`: a private window, which offers storage and doesn't open it. */
export const classifyBootFailure = (
  failure: unknown,
  windowCannotKeep = false,
): BootFailureKind => {
  if (failure instanceof JournalBelowBaselineError) return 'below-baseline';
  if (failure instanceof Fts5UnavailableError) return 'engine';
  if (failure instanceof JournalMissingError) return 'unreadable';
  const text = errorText(failure);
  const known = KINDS_BY_TEXT.find(([pattern]) => pattern.test(text));
  if (known) return known[1];
  if (storageFullKind(failure) === 'device') return 'storage-full';
  if (text.includes('NoModificationAllowedError')) return 'open-elsewhere';
  return windowCannotKeep ? 'private-window' : 'unknown';
};
