/**
 * Photos on their way into the journal, until their day is known. They are picked here, shared from
 * another app, or come from a pick that a lock fell upon. A lock that comes while their day is asked
 * for takes none of them.
 */
import { onMount, untrack } from 'svelte';
import { journal } from '#lib/data/journal.ts';
import { lockedSinceLeave } from '#lib/data/photos/lockedSinceLeave.ts';
import { onPendingPhotos } from '#lib/data/photos/pendingPhotos.ts';
import {
  epochDayFromIsoDate,
  epochDayFromIsoDateOrToday,
  isoDateOfEpochDay,
  todayEpochDay,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import { createMediaHold, takeHeldMedia } from '#lib/entry/media/heldMedia.ts';
import {
  claimPendingPhotos,
  pickPhotos,
  type OnPhotosReady,
} from '#lib/kit/media/import/photos.ts';
import { createProgressReporter } from '#lib/kit/progress/progressReporter.svelte.ts';
import { createSaveRunner } from '#lib/kit/record/saveRunners.svelte.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { nextDataKey } from '#lib/lock/session/openJournal.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import type { NormalizedPhoto } from '#lib/data/photos/mediaRows.ts';

const CLAIM_BY = 'photos';
const LIBRARY = 'photo library';

export class NewPhotos {
  waiting = $state.raw<readonly NormalizedPhoto[]>([]);
  /** "YYYY-MM-DD", or empty. */
  day = $state('');
  picking = $state(false);
  /** The first of those just saved, until the screen has shown it. */
  savedId = $state<string>();
  /** How many of several photos are ready. */
  readonly progress = createProgressReporter();
  readonly #runner = createSaveRunner();
  readonly #hold = createMediaHold(nextDataKey());
  /** What still brings photos or stores them. */
  readonly #running = new Set<Promise<unknown>>();
  #claims = Promise.resolve();
  #isGone = false;

  constructor() {
    onMount(() => {
      const stop = onPendingPhotos(() => this.#claim());
      return () => {
        stop();
        this.#isGone = true;
        this.progress.abandon();
        if (this.busy || this.#running.size > 0) this.#hold(LIBRARY, this.#finish());
      };
    });
    $effect(() => {
      if (this.waiting.length === 0) untrack(() => this.#claim());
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
      await this.#run(async () => this.#offer(await pickPhotos(undefined, CLAIM_BY, this.#tell)));
    } finally {
      this.picking = false;
    }
  };

  drop = () => {
    this.waiting = [];
  };

  save = () => this.#run(() => this.#save());

  async #save() {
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
  }

  async #run(work: () => Promise<void>) {
    const running = work();
    this.#running.add(running);
    await running.finally(() => this.#running.delete(running));
  }

  /** One after the other: what is held is there only once. */
  #claim() {
    this.#claims = this.#claims.then(async () => {
      const isWanted = () => !this.#isGone && !lockedSinceLeave() && this.waiting.length === 0;
      if (!isWanted()) return;
      // Not among what is running: when the next lock comes first, it is still held, and stays so.
      const held = await takeHeldMedia(LIBRARY, await nextDataKey(), isWanted);
      this.#offer(held?.photos ?? [], held?.photos[0]?.epochDayOverride);
      if (!isWanted()) return;
      await this.#run(async () =>
        this.#offer(await claimPendingPhotos(CLAIM_BY, isWanted, this.#tell)),
      );
    });
  }

  readonly #tell: OnPhotosReady = (ready, total) => {
    if (this.#isGone || total === 1) return;
    if (ready === 0) this.progress.start();
    this.progress.report(ready, total);
  };

  #offer(photos: readonly NormalizedPhoto[], day?: EpochDay | null) {
    void this.progress.finish();
    if (photos.length === 0) return;
    if (this.waiting.length === 0) {
      // All photos get the same day: the day on which they were taken, if that is one day.
      const [takenOn, ...others] = new Set(photos.map((photo) => photo.takenOn));
      const ownDay = others.length === 0 ? takenOn : undefined;
      this.day = isoDateOfEpochDay(day ?? ownDay ?? todayEpochDay());
    }
    this.waiting = [...this.waiting, ...photos];
  }

  async #finish() {
    await Promise.allSettled(this.#running);
    const epochDayOverride = epochDayFromIsoDate(this.day) ?? null;
    const photos = this.waiting.map((photo) => ({ ...photo, epochDayOverride }));
    return { photos, undated: [], healing: [], recordings: [], videos: [] };
  }
}
