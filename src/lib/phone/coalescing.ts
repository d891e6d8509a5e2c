/**
 * Asks for a job. It never runs beside itself: however often it is asked for while it runs, it runs
 * once more afterwards.
 */
export const coalescing = (
  job: () => Promise<unknown>,
  onFailure: (error: unknown) => void,
): (() => void) => {
  let isRunning = false;
  let isWanted = false;

  const run = async () => {
    isRunning = true;
    while (isWanted) {
      isWanted = false;
      await job().catch(onFailure);
    }
    isRunning = false;
  };

  return () => {
    isWanted = true;
    if (!isRunning) void run();
  };
};
