/** Knows whether a change to the journal is on its way, for those who must not get between. */

let pending = 0;
let failed = 0;
const listeners = new Set<(busy: boolean) => void>();

const tell = (busy: boolean) => listeners.forEach((listener) => listener(busy));

/** Marks a write as pending; the function it gives ends the mark, as failed with `false`. */
export const beginJournalWrite = () => {
  pending += 1;
  if (pending === 1) tell(true);
  let ended = false;

  return (ok = true) => {
    if (ended) return;
    ended = true;
    if (!ok) failed += 1;
    pending -= 1;
    if (pending === 0) tell(false);
  };
};

export const isWritePending = () => pending > 0;

export const onWritePendingChange = (listener: (busy: boolean) => void) => {
  listeners.add(listener);
  return () => void listeners.delete(listener);
};

/** Asks `check` now and after every change, until it gives an answer. */
const waitFor = <Answer>(check: () => Answer | undefined) =>
  new Promise<Answer>((resolve, reject) => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const examine = () => {
      timer = undefined;
      try {
        const answer = check();
        if (answer === undefined) return;
        unsubscribe();
        clearTimeout(timer);
        resolve(answer);
      } catch (error) {
        unsubscribe();
        reject(error);
      }
    };
    const schedule = () => {
      timer ??= setTimeout(examine, 0);
    };
    const unsubscribe = onWritePendingChange(schedule);
    schedule();
  });

export const waitForWritesIdle = async () => {
  await waitFor(() => (isWritePending() ? undefined : true));
};

/** Notices every write from now on, and one that is already on its way. */
export const watchForWrites = () => {
  let saw = isWritePending();
  const stop = onWritePendingChange((busy) => {
    saw ||= busy;
  });
  return { sawWrite: () => saw, stop };
};

/** Gives a runner that acts once no write is pending, and not at all if one failed since now. */
export const whenWritesSettle = () => {
  const failedBefore = failed;

  return (action: () => void): Promise<boolean> =>
    waitFor(() => {
      if (failed !== failedBefore) return false;
      if (isWritePending()) return undefined;
      action();
      return true;
    });
};
