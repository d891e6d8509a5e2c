/**
 * A blood result whose last dose wasn't logged yet gets its timing as soon as the log tells of it: by
 * hand, by a reminder's answer, by a schedule or by a merge. Gives what ends that.
 */
import { journal, onTablesWritten } from '#lib/data/journal.ts';
import { whenScreenStands } from '#lib/lock/start/splash.ts';
import { coalescing } from '#lib/phone/coalescing.ts';
import { runWhenIdle } from '#lib/shell/idle.ts';

let isShowing = false;
let follows = false;

const settle = coalescing(
  async () => {
    if (isShowing) await journal.labs.settleOpenTimings();
  },
  (error) => {
    // After a lock the next start does it.
    if (isShowing) console.warn('could not settle the timing of lab results', error);
  },
);

/** Listeners to writes stay for good, so there is one for all starts. */
const followDoses = () => {
  if (follows) return;
  follows = true;
  onTablesWritten((groups) => {
    if (groups.includes('dose')) settle();
  });
};

export const keepLabTimings = () => {
  isShowing = true;
  followDoses();
  whenScreenStands(() => runWhenIdle(settle));
  return () => {
    isShowing = false;
  };
};
