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
  // A wrong key also finds a malformed file where the last change was cut short.
  [/not a database|SQLITE_NOTADB|disk image is malformed|SQLITE_CORRUPT/i, 'unreadable'],
  [/database worker stopped|FTS5 is not available/i, 'engine'],
  // Chromium's only word for its files on a device without any room (seen in December 2026).
  [/state cached in an interface object/, 'storage-full'],
  // Firefox on a full device. It may open no file until its own next start (seen in Firefox 140).
  [/UnknownError: Unknown failure/, 'files-out-of-reach'],
  // Safari's word for a file that another tab uses (seen in December 2026).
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
