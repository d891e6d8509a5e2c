/** Reads the text of a picture, on the device: what stands on a lab slip is nobody else's business. */
import { checkImageDecodable } from '#lib/kit/media/import/imageHeader.ts';
import { MediaBudgetError } from '#lib/kit/media/import/mediaLimits.ts';

/** What the worker says: how far it is, then the text, or what went wrong. */
export type RecognitionReply =
  { readonly fraction: number } | { readonly text: string } | { readonly error: string };

export interface ReadingOptions {
  readonly signal: AbortSignal;
  /** From 0 to 1. */
  readonly onProgress: (fraction: number) => void;
}

export const readPictureText = async (
  bytes: Uint8Array<ArrayBuffer>,
  { signal, onProgress }: ReadingOptions,
): Promise<string> => {
  signal.throwIfAborted();
  if (checkImageDecodable(bytes, 'full-size') === 'too-many-pixels') {
    throw new MediaBudgetError(
      'image-pixels',
      'This image declares more pixels than this app will read.',
    );
  }

  const worker = new Worker(new URL('../../../workers/textRecognition.ts', import.meta.url), {
    type: 'module',
  });
  const { promise, resolve, reject } = Promise.withResolvers<string>();
  const stop = () => reject(signal.reason);
  signal.addEventListener('abort', stop);
  worker.addEventListener('message', ({ data }: MessageEvent<RecognitionReply>) => {
    if ('fraction' in data) onProgress(data.fraction);
    else if ('text' in data) resolve(data.text);
    else reject(new Error(data.error));
  });
  worker.addEventListener('error', (event) => {
    event.preventDefault();
    reject(new Error(event.message || 'the text recognition failed'));
  });
  worker.postMessage(new Blob([bytes], { type: 'image/*' }));
  return promise.finally(() => {
    signal.removeEventListener('abort', stop);
    // Its engine holds more memory than all the rest of the app.
    worker.terminate();
  });
};
