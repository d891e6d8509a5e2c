/** Sorts what can go wrong at the start, so that the screen can say something helpful. */
import { Fts5UnavailableError, JournalBelowBaselineError } from '#lib/data/rules/journalErrors.ts';

export type BootFailureKind =
  | 'below-baseline'
  | 'engine'
  | 'unreadable'
  | 'engine-too-old'
  | 'storage-full'
  | 'open-elsewhere'
  | 'private-window'
  | 'android-plaintext'
  | 'unknown';

export const errorText = (value: unknown): string =>
  typeof value === 'object' && value !== null && 'message' in value
    ? String(value.message)
    : String(value);

const FULL_TEXT = /database or disk is full|SQLITE_FULL|ENOSPC|no space left on device/i;

interface MaybeError {
  readonly code?: unknown;
  readonly name?: unknown;
  readonly message?: unknown;
  readonly cause?: unknown;
  readonly errors?: unknown;
}

/** Looks through causes and collected errors: the full storage is seldom the outermost failure. */
export const storageFullKind = (value: unknown): 'destination' | 'device' | null => {
  const seen = new Set<unknown>();
  let full = false;

  const meetsFullDestination = (found: unknown): boolean => {
    if (typeof found === 'string') full ||= FULL_TEXT.test(found);
    if (typeof found !== 'object' || found === null || seen.has(found)) return false;
    seen.add(found);
    const { code, name, message, cause, errors } = found as MaybeError;
    if (code === 'destination-full') return true;
    full ||=
      code === 'storage-full' ||
      name === 'QuotaExceededError' ||
      (typeof message === 'string' && FULL_TEXT.test(message));
    return (
      meetsFullDestination(cause) || (Array.isArray(errors) && errors.some(meetsFullDestination))
    );
  };

  if (meetsFullDestination(value)) return 'destination';
  return full ? 'device' : null;
};

const KINDS_BY_TEXT: readonly [RegExp, BootFailureKind][] = [
  [
    /older than this build's baseline|between two steps of this build's migrations/i,
    'below-baseline',
  ],
  [/not a database|SQLITE_NOTADB/i, 'unreadable'],
  [/database worker stopped|FTS5 is not available/i, 'engine'],
  [/getDirectory is not a function|reading 'getDirectory'/, 'engine-too-old'],
];

/** `windowCannotKeep`: a private window, which offers storage and doesn't open it. */
export const classifyBootFailure = (
  failure: unknown,
  windowCannotKeep = false,
): BootFailureKind => {
  if (failure instanceof JournalBelowBaselineError) return 'below-baseline';
  if (failure instanceof Fts5UnavailableError) return 'engine';
  const text = errorText(failure);
  const known = KINDS_BY_TEXT.find(([pattern]) => pattern.test(text));
  if (known) return known[1];
  if (storageFullKind(failure) === 'device') return 'storage-full';
  if (text.includes('NoModificationAllowedError')) return 'open-elsewhere';
  return windowCannotKeep ? 'private-window' : 'unknown';
};
