/** Runs a check now, every quarter of an hour, and whenever the person comes back to the page. */

const EVERY_MS = 900_000;

export const createPeriodicCheck = (check: () => void) => {
  let timer: ReturnType<typeof setInterval> | undefined;
  const whenVisible = () => {
    if (document.visibilityState === 'visible') check();
  };
  return {
    start() {
      if (timer !== undefined) return;
      timer = setInterval(check, EVERY_MS);
      document.addEventListener('visibilitychange', whenVisible);
      check();
    },
    stop() {
      if (timer === undefined) return;
      clearInterval(timer);
      timer = undefined;
      document.removeEventListener('visibilitychange', whenVisible);
    },
  };
};
