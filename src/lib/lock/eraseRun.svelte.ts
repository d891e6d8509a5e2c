/** Deletes everything at the press of a button, and gives it the focus again when that fails. */
import { tick } from 'svelte';
import { eraseLocalData, type EraseDestination } from './eraseJournal.ts';

export class EraseRun {
  busy = $state(false);
  failed = $state(false);
  button = $state<HTMLElement>();

  /** When it succeeds, the page is replaced. */
  async start(destination: EraseDestination) {
    if (this.busy) return;
    this.busy = true;
    this.failed = false;
    try {
      await eraseLocalData(destination);
    } catch (error) {
      console.error('the app reset failed', error);
      this.busy = false;
      this.failed = true;
      await tick();
      this.button?.focus({ preventScroll: true });
    }
  }
}
