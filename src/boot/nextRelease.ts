/** The worker of the newer release, which is stored and waits, takes over at once. */
export const SKIP_WAITING = 'tavelind:skip-waiting';

const TAKE_OVER_MS = 5000;

/** Where the open release can't start, the next one must not wait for it. */
export const takeNextRelease = async () => {
  const workers = navigator.serviceWorker;
  const next = (await workers?.getRegistration())?.waiting;
  if (!next) return;
  next.postMessage(SKIP_WAITING);
  await new Promise((resolve) => {
    workers.addEventListener('controllerchange', resolve);
    setTimeout(resolve, TAKE_OVER_MS);
  });
};
