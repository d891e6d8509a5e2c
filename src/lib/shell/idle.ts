/** Runs work when the page has nothing better to do, or after three seconds at the latest. */

const IDLE_TIMEOUT_MS = 3000;

export const runWhenIdle = (callback: () => void): (() => void) => {
  if (typeof requestIdleCallback === 'function') {
    const request = requestIdleCallback(() => callback(), { timeout: IDLE_TIMEOUT_MS });
    return () => cancelIdleCallback(request);
  }
  const timer = setTimeout(callback, IDLE_TIMEOUT_MS);
  return () => clearTimeout(timer);
};
