/**
 * Makes the two pictures that the journal keeps of a photo. Only pixels pass from the source into
 * them: where and with what it was taken stays behind.
 */
import { errorText } from '#lib/data/rules/errorText.ts';
import {
  encodeJpeg,
  openSurface,
  scaleToEdge,
  THUMB_EDGE,
  THUMB_QUALITY,
} from '#lib/kit/media/drawingSurface.ts';
import { assertImageDecodable, UnsupportedImageError } from '#lib/kit/media/import/imageHeader.ts';
import type { NormalizedPhoto } from '#lib/data/photos/mediaRows.ts';
import type { NormalizingReply } from '#lib/kit/media/import/normalizePhoto.ts';

/**
 * The larger picture is scaled towards this edge, in pixels; a smaller photo keeps its size.
 */
const FULL_EDGE = 2048;
const FULL_QUALITY = 0.82;

/**
 * The header is checked first, so a file that the check throws on never reaches the decoder.
 */
const normalize = async (bytes: Uint8Array<ArrayBuffer>): Promise<NormalizedPhoto> => {
  assertImageDecodable(bytes);
  const bitmap = await decodeUpright(bytes);
  try {
    // Both pictures are drawn from the same bitmap, so the thumbnail isn't made from an already
    // compressed JPEG. The awaits keep the bitmap open until both are encoded.
    return {
      full: await encode(bitmap, FULL_EDGE, FULL_QUALITY),
      thumb: await encode(bitmap, THUMB_EDGE, THUMB_QUALITY),
    };
  } finally {
    // Frees the pixels at once, also when encoding fails, and doesn't wait for garbage collection.
    bitmap.close();
  }
};

const decodeUpright = async (bytes: Uint8Array<ArrayBuffer>) => {
  try {
    // The rotation noted in the file is applied to the pixels here, since the new JPEG won't carry
    // that note. Without `await` a rejection would slip past the catch.
    return await createImageBitmap(new Blob([bytes]), { imageOrientation: 'from-image' });
  } catch (cause) {
    throw new UnsupportedImageError('unreadable', { cause });
  }
};

const encode = async (bitmap: ImageBitmap, edge: number, quality: number) => {
  // Capped at 1, so nothing is enlarged. A scale of 0.512 makes 4000 by 3000 into 2048 by 1536.
  const scale = Math.min(1, scaleToEdge(bitmap.width, bitmap.height, edge));
  // A side of 1 at a scale of 0.4 would round to 0, and a surface needs at least one pixel.
  const scaled = (side: number) => Math.max(1, Math.round(side * scale));
  const [width, height] = [scaled(bitmap.width), scaled(bitmap.height)];
  const { surface, context } = openSurface(width, height, 'normalize photos');
  context.imageSmoothingQuality = 'high';
  context.drawImage(bitmap, 0, 0, width, height);
  return encodeJpeg(surface, quality);
};

const answer = (reply: NormalizingReply, moved: Transferable[] = []) =>
  postMessage(reply, { transfer: moved });

addEventListener('message', async ({ data }: MessageEvent<Uint8Array<ArrayBuffer>>) => {
  try {
    const photo = await normalize(data);
    // The buffers are moved, not copied: afterwards the arrays on this side are empty.
    answer({ ok: true, photo }, [photo.full.buffer, photo.thumb.buffer] as ArrayBuffer[]);
  } catch (error) {
    // The error's class doesn't survive the message, so its kind travels as a plain field.
    answer({
      ok: false,
      error: errorText(error),
      kind: error instanceof UnsupportedImageError ? error.kind : undefined,
    });
  }
});
