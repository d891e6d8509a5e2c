/** Runs a check again and again: one at a time, none too soon after the last, and each can be stopped. */
import { createPeriodicCheck } from '#lib/shell/periodicCheck.ts';

const LEAST_GAP_MS = 60_000;

interface RunningCheck {
  readonly stop: AbortController;
  readonly ended: Promise<void>;
}

/** `check` contains its own failures. */
export const makeBackupChecks = (check: (signal: AbortSignal, at: number) => Promise<void>) => {
  let running: RunningCheck | undefined;
  let lastStart = -Infinity;

  const trigger = () => {
    // Not by the time of day: a clock that is set back would put the next check off.
    const start = performance.now();
    if (running || start - lastStart < LEAST_GAP_MS) return;
    lastStart = start;
    const stop = new AbortController();
    const ended = check(stop.signal, Date.now()).finally(() => {
      if (running?.stop === stop) running = undefined;
    });
    running = { stop, ended };
  };
  const periodic = createPeriodicCheck(trigger);
  /** Done once the running check has ended. */
  const interrupt = async () => {
    const stopped = running;
    running = undefined;
    stopped?.stop.abort();
    await stopped?.ended;
  };
  const forgetLast = () => void (lastStart = -Infinity);

  return {
    start() {
      forgetLast();
      periodic.start();
    },
    triggerNow() {
      forgetLast();
      trigger();
    },
    interrupt,
    async stop() {
      periodic.stop();
      await interrupt();
    },
  };
};
