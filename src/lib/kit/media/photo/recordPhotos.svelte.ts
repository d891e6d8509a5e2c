/** Behind the photos of a record: adding from the library and the camera, and deleting. */
import { recordEditor } from '../../record/recordEditor.svelte.ts';
import { attemptSave } from '../../record/saveRunners.svelte.ts';
import { tellIfLostToLock } from '../import/lostToLock.ts';
import { pickPhotos } from '../import/photos.ts';
import { createPhotoReview, type AddPhoto, type PhotoReference } from './photoReview.svelte.ts';
import { photoTexts } from './texts.ts';

export interface StoredPhoto {
  readonly id: string;
  readonly fileName: string;
}

interface RecordPhotosOptions<Photo extends StoredPhoto> {
  photos(): readonly Photo[];
  add: AddPhoto;
  /** May answer with what `runUndoableDelete` gives. */
  remove(id: string): Promise<unknown>;
  deleted?(photo: Photo): string | null | undefined;
  /** What the next photo of the camera is compared with. */
  reference(): PhotoReference;
}

/**
 * Takes the end of the list, so the list must have the newest photo last. An empty list gives
 * null: nothing to compare with.
 */
export const lastPhotoReference = (photos: readonly StoredPhoto[]): PhotoReference => {
  const last = photos.at(-1);
  return last ? { fileName: last.fileName } : null;
};

export const createRecordPhotos = <Photo extends StoredPhoto>({
  photos,
  add,
  remove,
  deleted,
  reference,
}: RecordPhotosOptions<Photo>) => {
  // Without a claim, a photo under review counts as unsaved, and `capture` itself tells about one
  // lost to a lock.
  const review = createPhotoReview(reference, add);

  return {
    // A getter, so that each read asks for the current list and not for the one at creation.
    get photos() {
      return photos();
    },
    record: recordEditor<Photo, Photo>({
      remove,
      deleted,
      findById: (id) => photos().find((photo) => photo.id === id),
    }),
    review,

    // Unlike a camera photo, a picked one is stored without a review.
    async pick() {
      const [photo] = await pickPhotos(1, undefined, review.prepare);
      // Comes before the early return, so that a cancelled pick ends the waiting state, too.
      review.preparing = false;
      if (!photo || tellIfLostToLock()) return;
      await attemptSave(() => add(photo), photoTexts.couldNotSavePicked);
    },
  };
};

export type RecordPhotos<Photo extends StoredPhoto> = ReturnType<typeof createRecordPhotos<Photo>>;
