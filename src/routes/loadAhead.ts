/** Loads the code of the screens that people are likely to open next, one in each quiet moment. */
import { preloadCode } from '$app/navigation';
import { whenScreenStands } from '#lib/lock/start/splash.ts';
import { runWhenIdle } from '#lib/shell/idle.ts';
import type { RouteId } from '$app/types';

/** For the life of the page: after a lock it goes on where it stopped. */
const ahead: RouteId[] = [
  '/entry/new/[day]',
  '/day/[day]',
  '/calendar',
  '/care/doses',
  '/stats',
  '/more',
];

/** Gives what ends it. */
export const loadAhead = () => {
  let isOver = false;
  let cancelIdle = () => {};

  const goOn = () => {
    if (!isOver) cancelIdle = runWhenIdle(() => void loadNext());
  };
  const loadNext = async () => {
    const next = ahead.shift();
    if (!next) return;
    // The tap that opens it tries again.
    await preloadCode(next).catch(() => undefined);
    goOn();
  };

  whenScreenStands(goOn);
  return () => {
    isOver = true;
    cancelIdle();
  };
};
