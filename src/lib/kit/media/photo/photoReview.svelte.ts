/** A photo fresh from the camera, looked at before it is stored. */
import { attemptSave } from '../../record/saveRunners.svelte.ts';
import { kitMessages } from '../../texts/kitMessages.ts';
import { tellIfLostToLock } from '../import/lostToLock.ts';
import { capturePhoto } from '../import/photos.ts';
import type { NormalizedPhoto } from '#lib/data/photos/mediaRows.ts';

/** A photo to line the next one up with, stored or not. */
export type PhotoReference = { readonly fileName: string } | { readonly bytes: Uint8Array } | null;

/** Stores the photo; answers false when it didn't, and has said why. */
export type AddPhoto = (photo: NormalizedPhoto) => Promise<unknown>;

export class PhotoReviewState {
  readonly #findReference: () => PhotoReference;
  readonly #add: AddPhoto;
  readonly #claimBy: string | undefined;

  photo = $state.raw<NormalizedPhoto | null>(null);
  reference = $state.raw<PhotoReference>(null);
  busy = $state(false);
  /** A photo was taken or picked, and can't be shown yet: on a phone that lasts a second or more. */
  preparing = $state(false);

  constructor(findReference: () => PhotoReference, add: AddPhoto, claimBy?: string) {
    this.#findReference = findReference;
    this.#add = add;
    this.#claimBy = claimBy;
  }

  /** A retake that comes to nothing leaves the photo as it is. */
  capture = async () => {
    const photo = await capturePhoto(this.#claimBy, this.prepare);
    this.preparing = false;
    if (!photo) return;
    if (!this.#claimBy) tellIfLostToLock();
    this.reference = this.#findReference();
    this.photo = photo;
  };

  prepare = () => {
    this.preparing = true;
  };

  accept = async (photo: NormalizedPhoto) => {
    if (this.busy) return;
    this.busy = true;
    let stored = false;
    await attemptSave(async () => {
      stored = (await this.#add(photo)) !== false;
    }, kitMessages.couldNotSavePhoto);
    this.busy = false;
    if (stored && this.photo === photo) this.photo = null;
  };

  /** Whether a lock would lose the photo: nobody asks for it afterwards. */
  get isUnsaved() {
    return this.photo !== null && !this.busy && !this.#claimBy;
  }

  cancel = () => {
    this.photo = null;
  };
}

export const createPhotoReview = (
  reference: () => PhotoReference,
  add: AddPhoto,
  claimBy?: string,
) => new PhotoReviewState(reference, add, claimBy);
