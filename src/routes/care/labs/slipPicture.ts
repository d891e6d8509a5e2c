/** Gets the picture of a lab slip from the person: from the library, or new from the camera. */
import { lockedSinceLeave } from '#lib/data/photos/lockedSinceLeave.ts';
import { holdPendingPhotos, takePendingPhotos } from '#lib/data/photos/pendingPhotos.ts';
import { tellIfLostToLock } from '#lib/kit/media/import/lostToLock.ts';
import {
  createCameraCapture,
  createPhotoPicker,
  readParkedPhoto,
} from '#lib/kit/media/import/mediaPickers.ts';
import { PickDeferredError } from '#lib/kit/media/import/phonePick.ts';
import { pickFilesWithInput } from '#lib/kit/media/import/pickFilesWithInput.ts';
import { assertPhotoSize } from '#lib/kit/media/import/readPickedFile.ts';
import { isNative } from '#lib/native/platform.ts';

export type PictureSource = 'gallery' | 'camera';
/** Undefined when the person thought better of it. */
export type Picture = Uint8Array<ArrayBuffer> | undefined;

const CLAIM_BY = 'lab-slip';

const gallery = createPhotoPicker({ deferIf: lockedSinceLeave });
const phoneCamera = createCameraCapture({ deferIf: lockedSinceLeave });

/** The browser's own camera focuses on print, and shows all of a sheet. */
const takeInBrowser = async (): Promise<Picture> => {
  const [file] = await pickFilesWithInput('image/*', { capture: 'environment' });
  if (!file) return undefined;
  assertPhotoSize(file.size);
  return new Uint8Array(await file.arrayBuffer());
};

const take = async (source: PictureSource): Promise<Picture> => {
  if (source === 'gallery') return (await gallery.pick({ multiple: false })).at(0)?.();
  return isNative() ? (await phoneCamera.pick()).at(0) : takeInBrowser();
};

export const pickSlipPicture = async (source: PictureSource): Promise<Picture> => {
  try {
    const picture = await take(source);
    if (picture) tellIfLostToLock();
    return picture;
  } catch (error) {
    if (!(error instanceof PickDeferredError)) throw error;
    holdPendingPhotos(CLAIM_BY, location.pathname, error.tokens);
    return undefined;
  }
};

/** The picture that came back while the journal was locked, once. */
export const claimSlipPicture = (): (() => Promise<Picture>) | undefined => {
  const token = takePendingPhotos(CLAIM_BY, location.pathname)?.tokens.at(0);
  return token === undefined ? undefined : () => readParkedPhoto(token);
};
