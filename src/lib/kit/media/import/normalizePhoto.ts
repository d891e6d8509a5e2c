/** Brings every photo into the one form that the journal keeps, in a worker of its own. */
import { startWorker } from '../../../../boot/startWorker.ts';
import photoWorker from '../../../../workers/photoNormalizing.ts?worker&url';
import type { NormalizedPhoto } from '#lib/data/photos/mediaRows.ts';
import { assertPicturesComeOut } from '../drawingSurface.ts';
import {
  assertImageDecodable,
  textAt,
  UnsupportedImageError,
  type UnsupportedImageKind,
} from './imageHeader.ts';
import { readTakenDay } from './takenDay.ts';

/** What the worker answers. Without a kind, the failure has nothing to do with the image. */
export type NormalizingReply =
  | { readonly ok: true; readonly photo: NormalizedPhoto }
  | { readonly ok: false; readonly error: string; readonly kind?: UnsupportedImageKind };

const HEIC_BRANDS = 'heic heix hevc hevx heim heis hevm hevs mif1 msf1'.split(' ');

export const looksLikeHeic = (bytes: Uint8Array) =>
  textAt(bytes, 4, 4) === 'ftyp' && HEIC_BRANDS.includes(textAt(bytes, 8, 4));

export const normalizePhoto = async (bytes: Uint8Array): Promise<NormalizedPhoto> => {
  if (looksLikeHeic(bytes)) throw new UnsupportedImageError('heic');
  assertImageDecodable(bytes);

  const worker = startWorker(photoWorker);
  // Only its end gives the memory of a large photo back at once.
  const reply = await ask(worker, bytes).finally(() => worker.terminate());
  if (reply.ok) return { ...reply.photo, takenOn: readTakenDay(bytes) };
  // When the page reads a canvas, the browser asks whether to allow that. A worker can't make it ask.
  if (reply.kind === 'scrambled') assertPicturesComeOut();
  throw reply.kind ? new UnsupportedImageError(reply.kind) : new Error(reply.error);
};

const ask = (worker: Worker, bytes: Uint8Array) =>
  new Promise<NormalizingReply>((resolve, reject) => {
    worker.addEventListener('message', ({ data }: MessageEvent<NormalizingReply>) => resolve(data));
    worker.addEventListener('messageerror', () =>
      reject(new Error('photo normalization worker returned an unreadable message')),
    );
    worker.addEventListener('error', (event) => {
      event.preventDefault();
      reject(new Error(event.message || 'photo normalization worker failed'));
    });
    worker.postMessage(bytes);
  });
