/**
 * Lets the person pick photos and documents, in the phone shell and in a browser alike. Call `recheck` once
 * the bytes have been used: it fails when the journal has locked meanwhile.
 */
import { nativePhotos } from '#lib/data/photos/nativeBridge.ts';
import { errorText } from '#lib/data/rules/errorText.ts';
import { isNative } from '#lib/native/platform.ts';
import { openCameraSheet } from './cameraSheet.svelte.ts';
import { assertDocumentSize, DocumentRefusedError } from './documents.ts';
import { assertPickBudget, assertPickCount, MediaBudgetError } from './mediaLimits.ts';
import { PhonePick, type PickerOptions } from './phonePick.ts';
import { pickFilesWithInput } from './pickFilesWithInput.ts';
import { assertPhotoSize, PhotoTooLargeError, readPickedFile } from './readPickedFile.ts';

type Bytes = Uint8Array<ArrayBuffer>;
/** Photos come one by one, in their order: a whole selection would not fit into memory. */
export type PhotoLoader = () => Promise<Bytes>;

export class CameraDeniedError extends Error {
  override readonly name = 'CameraDeniedError';
}

export const createPhotoPicker = (options: PickerOptions = {}) => {
  const phonePick = new PhonePick(options);

  const pickInPhone = async (multiple: boolean) => {
    const { tokens } = await nativePhotos.pickImages({ multiple });
    assertPickCount(tokens.length);
    await phonePick.begin(tokens);
    return tokens.map((_, index) => () => photoStep(() => phonePick.read(index)));
  };

  const pickInBrowser = async (multiple: boolean) => {
    const files = await pickFilesWithInput('image/*', { multiple });
    assertPickBudget(files.map(({ size }) => size));
    files.forEach(({ size }) => assertPhotoSize(size));
    return files.map((file) => () => readBytes(file));
  };

  return {
    pick: ({ multiple = true } = {}): Promise<PhotoLoader[]> =>
      isNative() ? photoStep(() => pickInPhone(multiple)) : pickInBrowser(multiple),
    recheck: () => phonePick.end(),
  };
};

export const createCameraCapture = (options: PickerOptions = {}) => {
  const phonePick = new PhonePick(options);

  const captureInPhone = async () => {
    const { token } = await nativePhotos.captureImage().catch((error: unknown) => {
      const denied = errorText(error) === 'camera permission denied';
      throw denied ? new CameraDeniedError(errorText(error), { cause: error }) : error;
    });
    return readOnlyFile(phonePick, token);
  };

  const captureInBrowser = async () => {
    const shot = await openCameraSheet();
    if (shot === 'file') return pickOneFile('image/*', assertPhotoSize);
    return shot ? [shot] : [];
  };

  return {
    /** The bytes of one photo, or of none. */
    pick: () => (isNative() ? photoStep(captureInPhone) : captureInBrowser()),
    recheck: () => phonePick.end(),
  };
};

export const createDocumentPicker = (options: PickerOptions = {}) => {
  const phonePick = new PhonePick(options);
  const pickInPhone = async () =>
    readOnlyFile(phonePick, (await nativePhotos.pickDocument()).token);

  return {
    /** The bytes of one document, or of none. */
    pick: () =>
      isNative()
        ? documentStep(pickInPhone)
        : pickOneFile('application/pdf,image/*', assertDocumentSize),
    recheck: () => phonePick.end(),
  };
};

/** What other apps have shared with this one. */
export const takeSharedTokens = () =>
  photoStep(async () => {
    const { tokens } = await nativePhotos.takeShared();
    assertPickCount(tokens.length);
    return tokens;
  });

/** A file that was put aside while the journal was locked. */
export const readParkedPhoto = (token: string) => photoStep(() => readPickedFile(token));

const readOnlyFile = async (phonePick: PhonePick, token: string | null | undefined) => {
  await phonePick.begin(token ? [token] : []);
  return token ? [await phonePick.read(0)] : [];
};

const readBytes = async (file: File) => new Uint8Array(await file.arrayBuffer());

const pickOneFile = async (accept: string, assertSize: (size: number) => void) => {
  const [file] = await pickFilesWithInput(accept);
  if (!file) return [];
  assertSize(file.size);
  return [await readBytes(file)];
};

/** The shell tells its reasons only in the text of a failure. */
const translating =
  (makeTooLargeError: () => Error) =>
  async <Result>(step: () => Promise<Result>): Promise<Result> => {
    try {
      return await step();
    } catch (error) {
      const message = errorText(error);
      if (message.includes('selection-too-large')) {
        throw new MediaBudgetError('pick-selection', message);
      }
      const isTooLarge = error instanceof PhotoTooLargeError || message.includes('too-large');
      throw isTooLarge ? makeTooLargeError() : error;
    }
  };

const photoStep = translating(() => new PhotoTooLargeError());
const documentStep = translating(() => new DocumentRefusedError('too-large'));
