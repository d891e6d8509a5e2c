/** Has the browser keep the app for use without a network, and look for newer releases. */
import { isNative } from '#lib/native/platform.ts';
import { wouldReloadChangeRelease } from './otherRelease.ts';
import {
  CLIENT_RELEASE,
  OFFLINE_WORKER,
  SHELL_CACHE_PREFIX,
  type ClientRelease,
} from './protocol.ts';
import { assertRoomFor } from './room.ts';
import { applyUpdate, pollForNewerRelease, trackRegistration } from './updates.ts';

/** A file of the app that isn't a script: loaded as a worker, it runs nothing. */
const NO_SCRIPT = '/manifest.webmanifest';

const ROOM_FOR_WORKER = 4 * 2 ** 20;

/** Absent where the browser keeps nothing, as in some private windows. */
const findWorkers = () => navigator.serviceWorker as ServiceWorkerContainer | undefined;

let registering: Promise<void> | undefined;

/** False where no offline copy is possible or needed. */
export const registerOfflineCache = async () => {
  const workers = findWorkers();
  if (!workers) return false;
  if (isNative()) {
    removeOfflineCache(workers);
    return false;
  }
  registering ??= register(workers).catch((error) => {
    registering = undefined;
    throw error;
  });
  await registering;
  return true;
};

const register = async (workers: ServiceWorkerContainer) => {
  // Storing the new worker must not be what fills the device: see `room.ts`.
  if (!(await workers.getRegistration())) await assertRoomFor(ROOM_FOR_WORKER);
  const registration = await workers.register(OFFLINE_WORKER, { updateViaCache: 'none' });

  const reportRelease = () => {
    const release: ClientRelease = { type: CLIENT_RELEASE, version: APP_VERSION };
    (workers.controller ?? registration.active)?.postMessage(release);
  };
  reportRelease();
  workers.addEventListener('controllerchange', reportRelease);

  trackRegistration(registration, {
    onControllerChange(listener) {
      workers.addEventListener('controllerchange', listener);
      return () => workers.removeEventListener('controllerchange', listener);
    },
    /**
     * A request that comes while the old worker ends starts that worker again, and Chromium then lets it
     * idle for half a minute: a reload would still get the old release. Chromium looks again whenever a
     * page or a worker is loaded from an address, even if that fails (seen in Chromium, December 2026).
     */
    remindBrowser() {
      new Worker(NO_SCRIPT).onerror = (event) => event.preventDefault();
    },
    isAnsweredByOther: async () =>
      workers.controller !== null && (await wouldReloadChangeRelease()),
    reload: () => location.reload(),
  });

  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState !== 'visible') return;
    reportRelease();
    registration.update().catch(() => undefined);
  });
};

/** The phone shell brings the app's files itself: older copies would only get in its way. */
const removeOfflineCache = (workers: ServiceWorkerContainer) => {
  const unregister = async () => {
    const registrations = await workers.getRegistrations();
    await Promise.all(registrations.map((registration) => registration.unregister()));
  };
  const deleteCaches = async () => {
    const names = (await caches.keys()).filter((name) => name.startsWith(SHELL_CACHE_PREFIX));
    await Promise.all(names.map((name) => caches.delete(name)));
  };
  for (const remove of [unregister, deleteCaches]) remove().catch(() => undefined);
};

/** Answers whether a newer release waits; fails when that can't be found out. */
export const checkForUpdate = async () => {
  if (!(await registerOfflineCache())) return false;
  const found = await pollForNewerRelease();
  if (!found && !navigator.onLine) {
    throw new Error('Cannot check for a newer release while offline');
  }
  return found;
};

/**
 * For a journal that doesn't open: a newer release may know how, and no screen is there to offer it.
 * Asks no network. True once the reload into the newer release has been asked for.
 */
export const applyWaitingUpdate = async () => {
  const registration = await findWorkers()?.getRegistration();
  return Boolean(registration?.waiting) && (await registerOfflineCache()) && applyUpdate();
};
