/** Photos on their way into an entry: some are looked at first, and most are asked for their day. */
import { journal } from '#lib/data/journal.ts';
import {
  epochDayFromIsoDate,
  isoDateOfEpochDay,
  todayEpochDay,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import { claimPendingPhotos, pickPhotos } from '#lib/kit/media/import/photos.ts';
import { createPhotoReview, type PhotoReference } from '#lib/kit/media/photo/photoReview.svelte.ts';
import { createKeyedSaveRunner } from '#lib/kit/record/saveRunners.svelte.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import type { EntryPhoto, NormalizedPhoto } from '#lib/data/photos/mediaRows.ts';
import type { DraftPhoto } from '../entryDraft.svelte.ts';
import type { EntrySaveController } from '../entrySaveController.svelte.ts';

const CLAIM_BY = 'entry';

export class EntryPhotos {
  /** Picked, and in the entry once their day is known. */
  waiting = $state.raw<readonly NormalizedPhoto[]>([]);
  /** The day of the first photo that waits, as "YYYY-MM-DD". */
  day = $state('');
  viewed = $state.raw<DraftPhoto | null>(null);
  /** The camera or a file chooser is open, or large photos are getting ready; else null. */
  picking = $state.raw<Promise<void> | null>(null);

  readonly review = createPhotoReview(
    () => this.#lastPhoto(),
    async (photo) => this.#takeFromCamera(photo),
    CLAIM_BY,
  );
  readonly #runStar = createKeyedSaveRunner();

  constructor(private readonly controller: EntrySaveController) {}

  get busy() {
    return this.picking !== null || this.waiting.length > 0 || this.review.photo !== null;
  }

  pick = () =>
    this.#whilePicking(async () => this.askForDays(await pickPhotos(undefined, CLAIM_BY)));
  /** For another part of the entry, which puts it where it belongs. */
  pickOne = (put: (photo: NormalizedPhoto) => void) =>
    this.#whilePicking(async () => {
      const [photo] = await pickPhotos(1);
      if (photo) put(photo);
    });
  capture = () => this.#whilePicking(this.review.capture);

  /** Adds the photos that the lock had held back. */
  claim = (stillWanted: () => boolean) =>
    this.controller.prepare(async () =>
      this.askForDays(await claimPendingPhotos(CLAIM_BY, stillWanted)),
    );

  view(photo: NormalizedPhoto) {
    this.viewed = { kind: 'picked', photo: { ...photo, epochDayOverride: null } };
  }

  saveDay = () => {
    const day = epochDayFromIsoDate(this.day);
    this.#addFirst(day === undefined || day === this.controller.draft.epochDay ? null : day);
  };
  skipDay = () => this.#addFirst(null);

  async toggleStar({ id, starred }: EntryPhoto) {
    const saved = await this.#runStar(
      id,
      () => journal.photos.setStarred(id, !starred),
      kitMessages.couldNotSaveThat,
    );
    if (saved) this.controller.draft.setPhotoStarred(id, !starred);
  }

  askForDays(photos: readonly NormalizedPhoto[]) {
    const isFirst = this.waiting.length === 0;
    this.waiting = [...this.waiting, ...photos];
    if (isFirst) this.#proposeDay();
  }

  #proposeDay() {
    this.day = isoDateOfEpochDay(this.waiting[0]?.takenOn ?? this.controller.draft.epochDay);
  }

  #addFirst(epochDayOverride: EpochDay | null) {
    const [first, ...others] = this.waiting;
    if (!first) return;
    this.controller.draft.addPhoto({ ...first, epochDayOverride });
    this.waiting = others;
    this.#proposeDay();
  }

  #takeFromCamera(photo: NormalizedPhoto) {
    const { draft } = this.controller;
    if (draft.epochDay === todayEpochDay()) draft.addPhoto({ ...photo, epochDayOverride: null });
    else this.askForDays([photo]);
  }

  async #whilePicking(pick: () => Promise<void>) {
    this.picking ??= this.controller.prepare(pick).finally(() => (this.picking = null));
    await this.picking;
  }

  #lastPhoto(): PhotoReference {
    const last = this.controller.draft.photos.at(-1);
    if (!last) return null;
    return last.kind === 'stored' ? { fileName: last.photo.fileName } : { bytes: last.photo.full };
  }
}
