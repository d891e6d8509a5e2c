/**
 * Asks for a job, and says when it is done. It never runs beside itself: however often it is asked for
 * while it runs, it runs once more afterwards.
 */
export const coalescing = (
  job: () => Promise<unknown>,
  onFailure: (error: unknown) => void,
): (() => Promise<void>) => {
  let running: Promise<void> | undefined;
  let isWanted = false;

  const run = async () => {
    while (isWanted) {
      isWanted = false;
      await job().catch(onFailure);
    }
    running = undefined;
  };

  return () => {
    isWanted = true;
    return (running ??= run());
  };
};
