/** A page that the browser kept while the person was elsewhere: its journal must come back with it. */
import { isNative } from '#lib/native/platform.ts';
import { bootState, dispatchFailure } from '../start/boot.svelte.ts';
import { classifyBootFailure, errorText } from '../start/bootFailures.ts';
import { journalExists } from '../keys/journalPresence.ts';
import { JournalPrepareError, reportPrepareFailure, sessionLock } from './openJournal.ts';
import { needsUnlock } from './unlockState.svelte.ts';

/** While `recovering`, the app stays hidden; `returning` plays its return. */
export const pageReturnState = $state({ recovering: false, returning: false });

const mustUnlock = () => needsUnlock(bootState.accessMode);

export const watchPageReturn = (): (() => void) => {
  if (isNative()) return () => {};
  let generation = 0;
  let mustReload = false;
  let suspension: Promise<unknown> = Promise.resolve();

  const hide = () => {
    generation += 1;
    Object.assign(pageReturnState, { recovering: true, returning: false });
    mustReload = bootState.status !== 'ready';
    if (mustReload) return;
    suspension = sessionLock.suspendForNavigation(!mustUnlock()).catch(() => undefined);
  };

  const showAgain = () => Object.assign(pageReturnState, { recovering: false, returning: true });

  const resume = async () => {
    const resumed = generation;
    const isNewest = () => generation === resumed && !mustUnlock();
    const check = () => {
      if (!isNewest()) throw new Error('the retained journal recovery was superseded');
    };
    // After an erase in another tab, the kept key would begin a journal that no later start can open.
    if (!(await journalExists().catch(() => true))) return location.reload();
    try {
      await suspension;
      if (!mustUnlock()) {
        check();
        await sessionLock.resumeAfterNavigation(check);
      }
    } catch (error) {
      if (!isNewest()) return;
      // Another tab may have begun another journal since: a new start asks for its key.
      const isPrepared = error instanceof JournalPrepareError;
      mustReload = isPrepared && classifyBootFailure(error.cause) === 'unreadable';
      if (mustReload) location.reload();
      else if (isPrepared) await reportPrepareFailure(error, check);
      else await dispatchFailure({ type: 'boot-failed', message: errorText(error) });
    } finally {
      if (generation === resumed && !mustReload) showAgain();
    }
  };

  const comeBack = () => {
    if (!pageReturnState.recovering) return;
    if (mustReload) return location.reload();
    if (!mustUnlock()) return void resume();
    const returned = generation;
    requestAnimationFrame(() => {
      if (generation === returned) showAgain();
    });
  };

  const watching = new AbortController();
  const { signal } = watching;
  const whenKept = (act: () => void) => (event: PageTransitionEvent) => {
    if (event.persisted) act();
  };
  addEventListener('pagehide', whenKept(hide), { signal });
  addEventListener('pageshow', whenKept(comeBack), { signal });
  return () => watching.abort();
};
