/** All that the person adds to an entry besides words. While any of it is under way, nothing is saved. */
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { nextDataKey } from '#lib/lock/session/openJournal.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { UNDO_SECONDS } from '#lib/messages/undoTime.ts';
import { dismissToast, showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { EntryPhotos } from './entryPhotos.svelte.ts';
import { EntryVideo } from './entryVideo.svelte.ts';
import { EntryVoice } from './entryVoice.svelte.ts';
import { createMediaHold, takeHeldMedia, type NewMedia } from './heldMedia.ts';
import { mediaTexts as texts } from './texts.ts';
import type { EntrySaveController } from '../entrySaveController.svelte.ts';
import type { EntrySectionKey } from '../entrySections.ts';

export class EntryMedia {
  readonly photos: EntryPhotos;
  readonly voice: EntryVoice;
  readonly video: EntryVideo;
  readonly #hold = createMediaHold(nextDataKey());
  #closed = $state(false);
  /** The toasts that offer something back. */
  #offers: number[] = [];

  constructor(private readonly controller: EntrySaveController) {
    this.photos = new EntryPhotos(controller);
    this.voice = new EntryVoice(controller);
    this.video = new EntryVideo(controller);
  }

  /** Leaving now would lose something. */
  get busy() {
    const { photos, voice, video } = this;
    return !this.#closed && (photos.busy || voice.busy || video.busy);
  }

  /** `take` answers with what undoes it: a recording can't be made a second time. */
  remove(take: () => () => void) {
    const putBack = take();
    const offer = showToast(kitMessages.deleted, {
      kind: 'record-deleted',
      duration: UNDO_SECONDS * 1000,
      actionLabel: sharedMessages.undo,
      onAction: () => !this.controller.saving && putBack(),
    });
    this.#offers.push(offer);
  }

  /** With the entry's save, what was removed goes for good: nothing may promise it back. */
  endOffers() {
    this.#offers.forEach(dismissToast);
    this.#offers = [];
  }

  /**
   * Brings back what a lock came between. Answers with the section that shows it, if it is something
   * that the person hasn't seen in the entry before.
   */
  async claim(): Promise<EntrySectionKey | undefined> {
    await this.controller.prepare(() => this.#addHeld());
    await this.photos.claim(() => !this.#closed);
    if (this.photos.waiting.length > 0) return 'photos';
    return (await this.video.claim()) ? 'video' : undefined;
  }

  /** The journal has locked: all that was added so far waits for the editor to come back. */
  hold() {
    const { photos, recordings, videos, procedureRecovery } = this.controller.draft;
    const isNothingNew = [...photos, ...recordings, ...videos].every(
      ({ kind }) => kind === 'stored',
    );
    if (isNothingNew && !procedureRecovery?.photo && !this.busy) return this.close();
    this.#hold(this.controller.draft, this.#finish());
    this.#closed = true;
    this.video.interrupt();
  }

  /** The editor has gone, or its entry: nothing more is added. */
  close() {
    this.#closed = true;
    this.endOffers();
    this.voice.recording.discard();
    this.video.recording.discard();
    this.video.close();
  }

  async #finish(): Promise<NewMedia> {
    await Promise.all([
      this.voice.recording.finish(),
      this.voice.adding,
      this.video.recording.finish(),
      this.photos.picking,
    ]);
    const { photos, recordings, videos, procedureRecovery } = this.controller.draft;
    const { waiting, review } = this.photos;
    const { procedureId, photo: healing } = procedureRecovery ?? {};
    return {
      photos: photos.flatMap((item) => (item.kind === 'picked' ? [item.photo] : [])),
      undated: [...waiting, ...(review.photo ? [review.photo] : [])],
      healing: procedureId && healing ? [{ ...healing, procedureId }] : [],
      recordings: recordings.flatMap((item) => (item.kind === 'recorded' ? [item.bytes] : [])),
      videos: videos.flatMap((item) => (item.kind === 'recorded' ? [item.bytes] : [])),
    };
  }

  async #addHeld() {
    const { draft } = this.controller;
    const media = await takeHeldMedia(draft, await nextDataKey(), () => !this.#closed);
    if (!media) {
      if (draft.hadNewMedia && !this.#closed) showToast(texts.newMediaGone);
      return;
    }
    media.photos.forEach((photo) => draft.addPhoto(photo));
    this.photos.askForDays(media.undated);
    for (const { procedureId, ...photo } of media.healing) {
      draft.procedureRecovery = { ...draft.procedureRecovery, procedureId, photo };
    }
    media.recordings.forEach((bytes) => draft.addRecording(bytes));
    media.videos.forEach((bytes) => draft.addVideo(bytes));
  }
}
