/** Runs whatever modules have to forget when the journal locks or closes. */

const SEARCH_RETURN_KEY = 'tavelind-search-return';

const callbacks = new Set<() => void>();

export const onSessionReset = (callback: () => void) => {
  callbacks.add(callback);
};

/** Runs every callback, even after one has failed, and then passes the first failure on. */
export const runSessionResetHooks = () => {
  try {
    sessionStorage.removeItem(SEARCH_RETURN_KEY);
  } catch {
    // Without storage there is nothing to forget.
  }
  const failures: unknown[] = [];
  for (const callback of callbacks) {
    try {
      callback();
    } catch (error) {
      failures.push(error);
    }
  }
  if (failures.length > 0) throw failures[0];
};
