/** Loads the code of the tabs one by one, in moments when nobody touches the screen. */
import { preloadCode } from '$app/navigation';
import { runWhenIdle } from '#lib/shell/idle.ts';
import { KEPT_TABS } from './tabs.ts';

/** For the life of the page: a run that was broken off goes on where it stopped. */
const loaded = new Set<string>();

/** Ends when all are loaded, or with the signal; never fails. */
export const preloadTabs = (signal: AbortSignal) =>
  new Promise<void>((resolve) => {
    const watching = new AbortController();
    const root = document.documentElement;
    const held = new Set<string>();
    let isLoading = false;
    let cancelIdle = () => {};

    const finish = () => {
      watching.abort();
      splashObserver.disconnect();
      cancelIdle();
      resolve();
    };

    const isQuiet = () =>
      held.size === 0 && document.visibilityState === 'visible' && !('splash' in root.dataset);

    const goOn = () => {
      cancelIdle();
      if (isQuiet() && !isLoading && !watching.signal.aborted) cancelIdle = runWhenIdle(loadNext);
    };

    const loadNext = async () => {
      loaded.add(location.pathname);
      const next = KEPT_TABS.find((path) => !loaded.has(path));
      if (!next) return finish();
      loaded.add(next);
      isLoading = true;
      await preloadCode(next).catch(() => undefined);
      isLoading = false;
      goOn();
    };

    const listen = (types: readonly string[], hear: (event: Event) => void) => {
      for (const type of types) {
        const options = { capture: true, passive: true, signal: watching.signal };
        document.addEventListener(type, hear, options);
      }
    };
    const nameOf = (event: Event) =>
      event instanceof KeyboardEvent ? event.code : String((event as PointerEvent).pointerId);

    const splashObserver = new MutationObserver(goOn);
    splashObserver.observe(root, { attributeFilter: ['data-splash'] });
    listen(['pointerdown', 'keydown'], (event) => {
      held.add(nameOf(event));
      goOn();
    });
    listen(['pointerup', 'pointercancel', 'keyup'], (event) => {
      held.delete(nameOf(event));
      goOn();
    });
    listen(['wheel', 'scroll'], goOn);
    listen(['visibilitychange'], () => {
      held.clear();
      goOn();
    });
    signal.addEventListener('abort', finish, { signal: watching.signal });
    if (signal.aborted) finish();
    else goOn();
  });
