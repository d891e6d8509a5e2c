/** Tells a failure for want of space from all others, and whose space ran out. */

/** The database worker sends the name of an error with its text. */
const FULL_TEXT =
  /database or disk is full|SQLITE_FULL|ENOSPC|no space left on device|QuotaExceededError/i;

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
