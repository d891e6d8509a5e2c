import type { DoorActivity } from '#lib/data/live/hiddenReads.ts';

const SECOND_MS = 1000;
const MINUTE_MS = 60 * SECOND_MS;

/** The time, for a component's setup: to the second where seconds are shown, and only while they are seen. */
export const trackClock = (isActive: DoorActivity, showsSeconds: () => boolean) => {
  let now = $state(Date.now());
  const interval = $derived(showsSeconds() ? SECOND_MS : MINUTE_MS);
  $effect(() => {
    if (!isActive()) return;
    const tick = () => (now = Date.now());
    tick();
    const timer = setInterval(tick, interval);
    return () => clearInterval(timer);
  });
  return {
    get now() {
      return now;
    },
  };
};
