/**
 * Knows whether a newer release waits on this device, and changes over to it without cutting off a
 * write to the journal.
 */
import { isWritePending, onWritePendingChange, whenWritesSettle } from '#lib/data/journal.ts';
import { SKIP_WAITING } from '../../../boot/nextRelease.ts';

const APPLY_WAIT_MS = 5000;
const APPLY_REMINDER_MS = 400;
const INSTALLING_WAIT_MS = 30_000;

/** What the page has to do with its worker; tests bring their own. */
export interface UpdateHost {
  /** Gives the function that ends it. */
  onControllerChange(listener: () => void): () => void;
  /** Makes the browser look again whether the old worker may end. */
  remindBrowser(): void;
  /** Whether the worker that answers this page is of another release than the page. */
  isAnsweredByOther(): Promise<boolean>;
  reload(): void;
}

interface Tracked {
  readonly registration: ServiceWorkerRegistration;
  readonly host: UpdateHost;
  readonly stopWatchingWrites: () => void;
  /** The first active worker that this page has seen. */
  firstActive: ServiceWorker | null;
  /** The newer release answers already: only the reload is left. */
  tookOver: boolean;
}

let tracked: Tracked | undefined;
let applying = false;
let lastTold = false;
const listeners = new Set<(ready: boolean) => void>();

/** The very first worker, too, waits for a moment: it is no newer release. */
const isNewerWaiting = () => Boolean(tracked?.registration.waiting && tracked.registration.active);

export const updateReady = () =>
  (tracked?.tookOver || isNewerWaiting()) && !applying && !isWritePending();

/** Gives the function that ends it. */
export const onUpdateReady = (listener: (ready: boolean) => void) => {
  listeners.add(listener);
  return () => void listeners.delete(listener);
};

const refresh = () => {
  if (tracked) tracked.firstActive ??= tracked.registration.active;
  const ready = updateReady();
  if (ready === lastTold) return;
  lastTold = ready;
  listeners.forEach((listener) => listener(ready));
};

const whenPast = (worker: ServiceWorker, ...states: readonly ServiceWorkerState[]) =>
  new Promise<void>((resolve) => {
    const look = () => {
      if (states.includes(worker.state)) return;
      worker.removeEventListener('statechange', look);
      resolve();
    };
    worker.addEventListener('statechange', look);
    look();
  });

const waitAtMost = async (ms: number, work: Promise<unknown>) => {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeUp = new Promise((resolve) => (timer = setTimeout(resolve, ms)));
  await Promise.race([work, timeUp]);
  clearTimeout(timer);
};

export const trackRegistration = (registration: ServiceWorkerRegistration, host: UpdateHost) => {
  tracked?.stopWatchingWrites();
  const stopWatchingWrites = onWritePendingChange(refresh);
  tracked = { registration, host, stopWatchingWrites, firstActive: null, tookOver: false };
  lastTold = false;

  /** Also when another window has changed over: then nothing waits here any more. */
  const follow = () => {
    const { installing, waiting } = registration;
    for (const worker of [installing, waiting]) worker?.addEventListener('statechange', refresh);
    refresh();
  };
  registration.addEventListener('updatefound', follow);
  follow();
};

/**
 * Whether a newer worker has taken over by itself: another window has changed over, or the old worker
 * answered no page yet, so that the new one didn't wait.
 */
const isReplaced = ({ registration, firstActive }: Tracked) =>
  firstActive !== null && registration.active !== firstActive;

/** Answers whether a newer release waits, or has taken over; fails when nobody could be asked. */
export const pollForNewerRelease = async () => {
  if (!tracked) return false;
  const current = tracked;
  const { registration, host } = current;
  // Needs no network.
  if (isReplaced(current) || (await host.isAnsweredByOther())) {
    current.tookOver = true;
    refresh();
    return true;
  }
  try {
    await registration.update();
  } catch (error) {
    if (!isNewerWaiting()) throw error;
  }
  if (registration.installing) {
    await waitAtMost(INSTALLING_WAIT_MS, whenPast(registration.installing, 'installing'));
  }
  if (isReplaced(current)) current.tookOver = true;
  refresh();
  return current.tookOver || isNewerWaiting();
};

const takeOver = async ({ registration, host }: Tracked) => {
  const { waiting } = registration;
  if (!waiting) return;
  let stop = () => {};
  const changed = new Promise<void>((resolve) => (stop = host.onControllerChange(resolve)));
  waiting.postMessage(SKIP_WAITING);
  // A page that no worker answers yet hears of no change.
  const activated = whenPast(waiting, 'installed', 'activating');
  const reminders = setInterval(() => host.remindBrowser(), APPLY_REMINDER_MS);
  await waitAtMost(APPLY_WAIT_MS, Promise.race([changed, activated]));
  clearInterval(reminders);
  stop();
};

/** True once the reload into the newer release has been asked for. */
export const applyUpdate = async (): Promise<boolean> => {
  const current = tracked;
  if (!current || applying || isWritePending()) return false;
  if (!current.tookOver && !isNewerWaiting()) return false;

  const afterWrites = whenWritesSettle();
  applying = true;
  refresh();
  try {
    if (!current.tookOver) {
      await takeOver(current);
      current.tookOver = true;
    }
    return await afterWrites(() => current.host.reload());
  } catch (error) {
    console.error('could not change over to the newer release', error);
    return false;
  } finally {
    applying = false;
    refresh();
  }
};
