/**
 * Gets a video from the person that fits into an entry. Nothing here throws: what goes wrong is told
 * in a toast, and a video that the lock fell upon waits for the editor that asked for it.
 */
import { lockedSinceLeave } from '#lib/data/photos/lockedSinceLeave.ts';
import { nativePhotos } from '#lib/data/photos/nativeBridge.ts';
import { holdPendingPhotos, takePendingPhotos } from '#lib/data/photos/pendingPhotos.ts';
import { errorText } from '#lib/data/rules/errorText.ts';
import { RECORDING_MAX_BYTES } from '#lib/kit/media/import/mediaLimits.ts';
import { PhonePick, PickDeferredError, PickLostError } from '#lib/kit/media/import/phonePick.ts';
import { pickFilesWithInput } from '#lib/kit/media/import/pickFilesWithInput.ts';
import { PhotoTooLargeError } from '#lib/kit/media/import/readPickedFile.ts';
import { importTexts } from '#lib/kit/media/import/texts.ts';
import { probePlayable } from '#lib/kit/media/record/probePlayable.ts';
import { recordTexts } from '#lib/kit/media/record/texts.ts';
import { VIDEO_NOTE_MAX_MS } from '#lib/kit/media/record/videoNoteSize.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { isNative } from '#lib/native/platform.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { reencodeVideo } from './reencodeVideo.ts';
import { mediaTexts as texts } from './texts.ts';

const CLAIM_BY = 'entry-video';
/** Cameras stop a little late; that is no reason to encode a whole minute anew. */
const ALLOWANCE_MS = 500;

/** Why a signal was aborted: the journal has locked, and the video is still wanted after the unlock. */
export const INTERRUPTED = 'the journal has locked';

interface Options {
  readonly signal: AbortSignal;
  /** Called when the video must be made smaller: that takes as long as the video lasts. */
  onCompressing(): void;
}

type VideoBytes = Uint8Array<ArrayBuffer> | undefined;

export const takeVideoNote = async (
  source: 'camera' | 'file',
  options: Options,
): Promise<VideoBytes> => {
  try {
    if (isNative()) return await takeInPhone(source, options);
    const [file] = await pickFilesWithInput('video/*');
    return file && (await prepareChosen(file, options));
  } catch (error) {
    settleFailure(error, kitMessages.couldNotOpenFilePicker);
    return undefined;
  }
};

/**
 * The file whose encoding a lock has interrupted. Only in a browser: the phone shell keeps such files
 * itself.
 */
let interrupted: { readonly file: File; readonly path: string } | undefined;

const prepareChosen = async (file: File, options: Options) => {
  const { signal } = options;
  const holdIfInterrupted = () => {
    if (signal.reason === INTERRUPTED) interrupted = { file, path: location.pathname };
  };
  holdIfInterrupted();
  signal.addEventListener('abort', holdIfInterrupted);
  try {
    return signal.aborted ? undefined : await prepareVideo(file, options);
  } finally {
    signal.removeEventListener('abort', holdIfInterrupted);
  }
};

const takeInterrupted = () => {
  if (interrupted?.path !== location.pathname) return undefined;
  const { file } = interrupted;
  interrupted = undefined;
  return file;
};

/** The video that the lock held back for this editor, once. */
export const claimPendingVideo = async (options: Options): Promise<VideoBytes> => {
  const chosen = takeInterrupted();
  const pending = takePendingPhotos(CLAIM_BY, location.pathname);
  if (!chosen && !pending) return undefined;
  try {
    const video = chosen
      ? await prepareChosen(chosen, options)
      : await readFromPhone(pending!.tokens[0], options);
    if (video) showToast(importTexts.pickReadyAfterLock);
    return video;
  } catch (error) {
    settleFailure(error, importTexts.pickLostAfterLock);
    return undefined;
  }
};

const takeInPhone = async (source: 'camera' | 'file', options: Options) => {
  const { token, trimmed } = await (source === 'camera'
    ? nativePhotos.captureVideo()
    : nativePhotos.pickVideo());
  return token ? readFromPhone(token, options, trimmed) : undefined;
};

/** The journal may lock at any of these steps, also while the video is made smaller. */
const readFromPhone = async (token: string, options: Options, isShortened = false) => {
  const phonePick = new PhonePick({ deferIf: lockedSinceLeave });
  await phonePick.begin([token]);
  const file = new Blob([await phonePick.read(0)]);
  const video = await prepareVideo(file, options, isShortened);
  await phonePick.end();
  return video;
};

/** Answers undefined when the file can't be taken, and has said why. */
const prepareVideo = async (file: Blob, options: Options, isShortened = false) => {
  const refuse = (reason: string) => void showToast(reason, { kind: 'failed' });
  if (file.type && !file.type.startsWith('video/')) return refuse(texts.notVideo);
  const verdict = await probePlayable(file, 'video');
  if (!verdict.playable) {
    const isMedia = verdict.reason === 'unsupported-format';
    return refuse(isMedia ? recordTexts.cannotPlayFormat : texts.notVideo);
  }

  const { durationMs } = verdict;
  const isTooLong = durationMs !== undefined && durationMs > VIDEO_NOTE_MAX_MS + ALLOWANCE_MS;
  let video: Blob | undefined = file;
  if (isTooLong || file.size > RECORDING_MAX_BYTES) {
    options.onCompressing();
    video = await reencodeVideo(file, { durationMs, signal: options.signal });
  }
  if (options.signal.aborted) return undefined;
  if (!video || video.size > RECORDING_MAX_BYTES) return refuse(texts.videoTooLarge);
  if (isTooLong || isShortened) showToast(texts.videoShortened);
  return new Uint8Array(await video.arrayBuffer());
};

const settleFailure = (error: unknown, otherwise: string) => {
  if (error instanceof PickDeferredError) {
    holdPendingPhotos(CLAIM_BY, location.pathname, error.tokens);
  } else showToast(failureText(error, otherwise), { kind: 'failed' });
};

/** The phone tells its reasons only in the text of a failure. */
const failureText = (error: unknown, otherwise: string) => {
  const message = errorText(error);
  if (message === 'camera permission denied') return importTexts.cameraPermissionOff;
  if (error instanceof PickLostError) return importTexts.pickLostAfterLock;
  if (error instanceof PhotoTooLargeError || message.includes('too-large')) {
    return texts.videoTooLarge;
  }
  console.error('a video note could not be taken', error);
  return otherwise;
};
