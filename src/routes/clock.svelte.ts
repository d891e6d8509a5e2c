const SECOND_MS = 1000;
const MINUTE_MS = 60 * SECOND_MS;

/** The time, for a component's setup: it goes on while `isSeen`, each second or each minute. */
export const trackClock = (isSeen: () => boolean, showsSeconds = () => true) => {
  let now = $state(Date.now());
  const interval = $derived(showsSeconds() ? SECOND_MS : MINUTE_MS);
  $effect(() => {
    if (!isSeen()) return;
    const tick = () => (now = Date.now());
    tick();
    const timer = setInterval(tick, interval);
    // While the device sleeps, the timer stands still.
    document.addEventListener('visibilitychange', tick);
    return () => {
      clearInterval(timer);
      document.removeEventListener('visibilitychange', tick);
    };
  });
  return {
    get now() {
      return now;
    },
  };
};
