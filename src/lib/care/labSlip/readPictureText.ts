/** Reads the text of a picture, on the device: what stands on a lab slip is nobody else's business. */
import { startWorker } from '../../../boot/startWorker.ts';
import pictureWorker from '../../../workers/slipPicture.ts?worker&url';
import { checkImageDecodable } from '#lib/kit/media/import/imageHeader.ts';
import { MediaBudgetError } from '#lib/kit/media/import/mediaLimits.ts';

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

  // Its package can't stop it while it loads. So it is told in its own words what to do, and they belong
  // to the very version that package.json names.
  const engine = startWorker(`${TEXT_RECOGNITION}/worker.min.js`, 'classic');
  const stopped = new Promise<never>((_, reject) =>
    signal.addEventListener('abort', () => reject(signal.reason), { once: true }),
  );
  try {
    return await Promise.race([recognize(engine, bytes, onProgress), stopped]);
  } finally {
    // It holds more memory than all the rest of the app.
    engine.terminate();
  }
};

const LANGUAGES = ['eng', 'pol'];
/** Of the engine's ways to read, the one whose data the release carries. */
const NEURAL_NETWORK_ONLY = 1;

const recognize = async (
  engine: Worker,
  image: Uint8Array<ArrayBuffer>,
  onProgress: ReadingOptions['onProgress'],
) => {
  const prepared = prepare(image);
  const files = `${location.origin}${TEXT_RECOGNITION}`;
  const langs = LANGUAGES;
  await ask(engine, 'load', { options: { lstmOnly: true, corePath: `${files}/core.js` } });
  await ask(engine, 'loadLanguage', {
    langs,
    options: { langPath: `${files}/lang-data`, gzip: false, cacheMethod: 'none', lstmOnly: true },
  });
  await ask(engine, 'initialize', { langs, oem: NEURAL_NETWORK_ONLY, config: {} });
  const wanted = { image: await prepared, options: {}, output: { text: true } };
  const { text } = (await ask(engine, 'recognize', wanted, onProgress)) as { text: string };
  return text;
};

const prepare = (image: Uint8Array<ArrayBuffer>) => {
  const worker = startWorker(pictureWorker);
  return new Promise<Uint8Array<ArrayBuffer>>((resolve) => {
    worker.onmessage = ({ data }: MessageEvent<Uint8Array<ArrayBuffer>>) => resolve(data);
    worker.onerror = (event) => {
      event.preventDefault();
      resolve(image);
    };
    worker.postMessage(image);
  }).finally(() => worker.terminate());
};

type EngineReply =
  | { readonly status: 'progress'; readonly data: { readonly progress: number } }
  | { readonly status: 'resolve' | 'reject'; readonly data: unknown };

/** One thing after the other: each answer belongs to what was asked last. */
const ask = (
  engine: Worker,
  action: string,
  payload: object,
  onProgress?: ReadingOptions['onProgress'],
) =>
  new Promise<unknown>((resolve, reject) => {
    engine.onmessage = ({ data: reply }: MessageEvent<EngineReply>) => {
      if (reply.status === 'progress') onProgress?.(reply.data.progress);
      else if (reply.status === 'resolve') resolve(reply.data);
      else reject(new Error(String(reply.data)));
    };
    engine.onerror = (event) => {
      event.preventDefault();
      reject(new Error(event.message || 'the text recognition failed'));
    };
    engine.postMessage({ workerId: 'engine', jobId: action, action, payload });
  });
