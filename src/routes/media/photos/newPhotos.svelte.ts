/**
 * Photos on their way into the journal, until their day is known. They are picked here, shared from
 * another app, or come from a pick that a lock fell upon.
 */
import { onMount, untrack } from 'svelte';
import { journal } from '#lib/data/journal.ts';
import { lockedSinceLeave } from '#lib/data/photos/lockedSinceLeave.ts';
import { onPendingPhotos } from '#lib/data/photos/pendingPhotos.ts';
import {
  epochDayFromIsoDateOrToday,
  isoDateOfEpochDay,
  todayEpochDay,
} from '#lib/data/rules/epochDay.ts';
import { claimPendingPhotos, pickPhotos } from '#lib/kit/media/import/photos.ts';
import { createSaveRunner } from '#lib/kit/record/saveRunners.svelte.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import type { NormalizedPhoto } from '#lib/data/photos/mediaRows.ts';

const CLAIM_BY = 'photos';

export class NewPhotos {
  waiting = $state.raw<readonly NormalizedPhoto[]>([]);
  /** "YYYY-MM-DD", or empty. */
  day = $state('');
  picking = $state(false);
  /** The first of those just saved, until the screen has shown it. */
  savedId = $state<string>();
  readonly #runner = createSaveRunner();
  #isGone = false;

  constructor() {
    onMount(() => {
      const stop = onPendingPhotos(() => void this.#claim());
      return () => {
        stop();
        this.#isGone = true;
      };
    });
    $effect(() => {
      if (this.waiting.length === 0) untrack(() => void this.#claim());
    });
  }

  get saving() {
    return this.#runner.busy;
  }
  get busy() {
    return this.picking || this.waiting.length > 0;
  }

  pick = async () => {
    if (this.busy) return;
    this.picking = true;
    try {
      this.#offer(await pickPhotos(undefined, CLAIM_BY));
    } finally {
      this.picking = false;
    }
  };

  drop = () => {
    this.waiting = [];
  };

  save = async () => {
    const photos = this.waiting;
    if (photos.length === 0) return;
    let savedIds: readonly string[] = [];
    const isSaved = await this.#runner.run(async () => {
      const day = epochDayFromIsoDateOrToday(this.day);
      savedIds = (await journal.entries.addPhotosToDay(day, photos)).photoIds;
    }, kitMessages.couldNotSaveThat);
    if (!isSaved) return;
    // Others may have come meanwhile.
    this.waiting = this.waiting.filter((photo) => !photos.includes(photo));
    this.savedId = savedIds[0];
    showToast(sharedMessages.saved, { kind: 'record-saved' });
  };

  async #claim() {
    const isWanted = () => !this.#isGone && !lockedSinceLeave() && this.waiting.length === 0;
    this.#offer(await claimPendingPhotos(CLAIM_BY, isWanted));
  }

  #offer(photos: readonly NormalizedPhoto[]) {
    if (photos.length === 0 || this.#isGone) return;
    if (this.waiting.length === 0) this.day = isoDateOfEpochDay(todayEpochDay());
    this.waiting = [...this.waiting, ...photos];
  }
}
