/** Prepares the picture of a lab slip for the text recognition, which reads nothing inside a box. */
import { takeOutLines, type GreyPicture } from '#lib/care/labSlip/takeOutLines.ts';
import { assertPicturesComeOut, openSurface } from '#lib/kit/media/drawingSurface.ts';

/** Some phones can't draw a large photo as a whole. */
const ROWS_AT_ONCE = 256;

const readGrey = async (bytes: Uint8Array<ArrayBuffer>): Promise<GreyPicture> => {
  assertPicturesComeOut();
  const bitmap = await createImageBitmap(new Blob([bytes]));
  const { width, height } = bitmap;
  const pixels = new Uint8Array(width * height);
  for (let top = 0; top < height; top += ROWS_AT_ONCE) {
    const rows = Math.min(ROWS_AT_ONCE, height - top);
    const { context } = openSurface(width, rows, 'read a lab slip');
    context.drawImage(bitmap, 0, -top);
    const { data } = context.getImageData(0, 0, width, rows);
    for (let at = 0; at < width * rows; at += 1) {
      pixels[top * width + at] =
        0.3 * data[4 * at] + 0.6 * data[4 * at + 1] + 0.1 * data[4 * at + 2];
    }
  }
  bitmap.close();
  return { pixels, width, height };
};

const withoutLines = async (bytes: Uint8Array<ArrayBuffer>) => {
  const picture = await readGrey(bytes);
  takeOutLines(picture);
  // A PGM file: a few letters, then the pixels as they are.
  const file = new Blob([`P5 ${picture.width} ${picture.height} 255\n`, picture.pixels]);
  return new Uint8Array(await file.arrayBuffer());
};

addEventListener('message', async ({ data: bytes }: MessageEvent<Uint8Array<ArrayBuffer>>) => {
  // Where a browser can't draw the picture, or gives out made-up pixels, it is read as it came.
  const prepared = await withoutLines(bytes).catch(() => bytes);
  postMessage(prepared, { transfer: [prepared.buffer] });
});
