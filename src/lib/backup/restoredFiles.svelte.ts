/** Tells what became of a file that the phone was still saving when the app ended. */
import { nativeFileDelivery } from '#lib/data/archive/nativeFileDeliveryBridge.ts';
import {
  restoredFileDelivery,
  type RestoredDelivery,
} from '#lib/data/archive/restoredFileDelivery.ts';
import { onErase } from '#lib/lock/eraseJournal.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { phoneApp } from '#lib/native/backNavigation.ts';
import { isNative } from '#lib/native/platform.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { noteBackup } from './freshness/lastBackup.ts';

const outcomeTexts: Readonly<Record<RestoredDelivery['outcome'], string>> = {
  saved: sharedMessages.exportSaved,
  cancelled: sharedMessages.exportCancelled,
  failed: sharedMessages.exportFailed,
  'cleanup-pending': sharedMessages.exportCleanupPending,
};

/**
 * A cancelled save was the user's choice and is shown like a success; `failed` and
 * `cleanup-pending` get the failure style.
 */
const tell = ({ outcome, backupAt }: RestoredDelivery) => {
  if (backupAt !== undefined) noteBackup(backupAt);
  const isFine = outcome === 'saved' || outcome === 'cancelled';
  showToast(outcomeTexts[outcome], { kind: isFine ? undefined : 'failed' });
};

/** For the setup of the root layout. `showingJournal`: the open journal, if nothing stands before it. */
export const followRestoredFiles = (showingJournal: () => unknown) => {
  if (!isNative()) return;
  // Without this, an erase would leave the phone with a transfer of the old journal.
  onErase({ stop: () => nativeFileDelivery.abortPendingTransfers() });
  const deliveries = restoredFileDelivery(nativeFileDelivery, showingJournal, tell);

  $effect(() => {
    // Adding a listener is asynchronous, so the cleanup waits for the promise and removes the
    // listener even if the effect ends before it was added.
    const listening = phoneApp.addListener('appRestoredResult', deliveries.accept);
    return () => {
      deliveries.stop();
      void listening.then((listener) => listener.remove());
    };
  });

  // Reads `showingJournal` inside the effect, so it runs again once the journal opens and hands on
  // results that came while it was still locked.
  $effect(() => {
    if (showingJournal()) void deliveries.flush();
  });
};
