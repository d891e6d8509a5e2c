/**
 * Gets photos from the person, ready to be stored. Nothing here throws: what goes wrong is told in
 * a toast, and a pick that the lock fell upon waits for the screen that asked for it.
 */
import { lockedSinceLeave } from '#lib/data/photos/lockedSinceLeave.ts';
import {
  hasPendingPhotos,
  holdPendingPhotos,
  takePendingPhotos,
} from '#lib/data/photos/pendingPhotos.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { UnsupportedImageError, type UnsupportedImageKind } from './imageHeader.ts';
import { MediaBudgetError } from './mediaLimits.ts';
import {
  CameraDeniedError,
  createCameraCapture,
  createPhotoPicker,
  readParkedPhoto,
  takeSharedTokens,
  type PhotoLoader,
} from './mediaPickers.ts';
import { normalizePhoto } from './normalizePhoto.ts';
import { PickDeferredError, PickLostError } from './phonePick.ts';
import { PhotoTooLargeError } from './readPickedFile.ts';
import { importTexts } from './texts.ts';
import type { NormalizedPhoto } from '#lib/data/photos/mediaRows.ts';

/** The photo library takes what other apps share. */
const LIBRARY = { claimBy: 'photos', path: '/media/photos' };

const photoPicker = createPhotoPicker({ deferIf: lockedSinceLeave });
const camera = createCameraCapture({ deferIf: lockedSinceLeave });

/** Called before each photo with how many are ready: a phone may take a second for each. */
export type OnPhotosReady = (ready: number, total: number) => void;

/** `claimBy` names the screen that will ask for the photos again after a lock. */
export const pickPhotos = async (
  limit?: number,
  claimBy?: string,
  onReady?: OnPhotosReady,
): Promise<NormalizedPhoto[]> => {
  try {
    const loaders = await photoPicker.pick({ multiple: limit !== 1 });
    const photos = await normalizeAll(loaders.slice(0, limit), onReady);
    await photoPicker.recheck();
    return photos;
  } catch (error) {
    settleFailure(error, 'the photo picker failed', claimBy);
    return [];
  }
};

export const capturePhoto = async (
  claimBy?: string,
  onReady?: OnPhotosReady,
): Promise<NormalizedPhoto | undefined> => {
  try {
    const shots = await camera.pick();
    const [photo] = await normalizeAll(
      shots.map((bytes) => async () => bytes),
      onReady,
    );
    await camera.recheck();
    return photo;
  } catch (error) {
    settleFailure(error, 'the camera failed', claimBy);
    return undefined;
  }
};

/** What the lock held back for this screen, once. */
export const claimPendingPhotos = async (
  claimBy: string,
  stillWanted = () => true,
  onReady?: OnPhotosReady,
): Promise<NormalizedPhoto[]> => {
  const pending = stillWanted() ? takePendingPhotos(claimBy, location.pathname) : undefined;
  if (!pending) return [];
  try {
    const loaders = pending.tokens.map((token) => () => readParkedPhoto(token));
    const photos = await normalizeAll(loaders, onReady);
    if (photos.length > 0 && !pending.shared) showToast(importTexts.pickReadyAfterLock);
    return photos;
  } catch (error) {
    settleFailure(error, 'photos that waited for the unlock could not be read');
    return [];
  }
};

/** Answers true when another app has shared photos; they wait for the photo library. */
export const takeSharedPhotos = async (): Promise<boolean> => {
  try {
    const tokens = await takeSharedTokens();
    if (tokens.length === 0) return false;
    holdPendingPhotos(LIBRARY.claimBy, LIBRARY.path, tokens, Date.now(), true);
    return true;
  } catch (error) {
    settleFailure(error, 'photos shared from another app could not be taken');
    return false;
  }
};

/** Whether shared photos still wait to be taken. */
export const sharedPhotosWait = () => hasPendingPhotos(LIBRARY.claimBy, LIBRARY.path);

/** One at a time. A photo that is refused doesn't stop the others; a lock does. */
const normalizeAll = async (loaders: readonly PhotoLoader[], onReady?: OnPhotosReady) => {
  const photos: NormalizedPhoto[] = [];
  for (const [index, load] of loaders.entries()) {
    onReady?.(index, loaders.length);
    try {
      photos.push(await normalizePhoto(await load()));
    } catch (error) {
      if (error instanceof PickDeferredError || error instanceof PickLostError) throw error;
      tellPhotoRefusal(error);
    }
  }
  return photos;
};

const IMAGE_REFUSALS: Record<UnsupportedImageKind, string> = {
  heic: importTexts.heicNotSupported,
  'too-many-pixels': importTexts.tooManyPixels,
  unreadable: importTexts.notAnImage,
  scrambled: importTexts.picturesScrambled,
};

/** Why a photo isn't taken. */
export const tellPhotoRefusal = (error: unknown) => tell(refusalText(error));

const refusalText = (error: unknown) => {
  if (error instanceof UnsupportedImageError) return IMAGE_REFUSALS[error.kind];
  if (error instanceof PhotoTooLargeError) return importTexts.photoTooLarge;
  console.error('a picked photo could not be normalized', error);
  return importTexts.photoUnreadable;
};

/** The whole pick came to nothing. */
const settleFailure = (error: unknown, logLine: string, claimBy?: string) => {
  if (!(error instanceof PickDeferredError)) tell(failureText(error, logLine));
  else if (claimBy) holdPendingPhotos(claimBy, location.pathname, error.tokens);
  else tell(importTexts.pickLostAfterLock);
};

const failureText = (error: unknown, logLine: string) => {
  if (error instanceof PhotoTooLargeError) return importTexts.photoTooLarge;
  if (error instanceof MediaBudgetError) return importTexts.tooManyPhotos;
  if (error instanceof CameraDeniedError) return importTexts.cameraPermissionOff;
  console.error(logLine, error);
  return importTexts.photoPickerFailed;
};

/** As a failure, it shows above a sheet, and after the unlock when the journal is locked now. */
const tell = (message: string) => void showToast(message, { kind: 'failed' });
