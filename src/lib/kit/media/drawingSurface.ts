/** Draws pictures off the screen, and turns them into JPEG files. */
import { UnsupportedImageError } from './import/imageHeader.ts';

/** Every photo and document has a thumbnail of this size. */
export const THUMB_EDGE = 320;
export const THUMB_QUALITY = 0.7;

/**
 * How much to scale a picture by, so that its longer side fits the edge. In one long screenshot of a chat,
 * the words would then be too small to read: there the shorter side keeps half the edge, as far as a phone
 * can draw that.
 */
export const scaleToEdge = (width: number, height: number, edge: number) => {
  const long = Math.max(width, height);
  const short = Math.min(width, height);
  return Math.max(edge / long, Math.min(edge / 2 / short, (8 * edge) / long));
};

const LONG = 3;

/** Shown as a whole, such a picture would be too narrow to read, so people scroll through it. */
export const isLongPicture = ({ naturalWidth, naturalHeight }: HTMLImageElement) =>
  naturalHeight > LONG * naturalWidth;

/** White from the start: a JPEG has no transparency, and dark writing would end up black on black. */
export const openSurface = (width: number, height: number, purpose: string) => {
  const surface = new OffscreenCanvas(width, height);
  const context = surface.getContext('2d');
  if (!context) throw new Error(`no 2d canvas context to ${purpose} with`);
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, width, height);
  return { surface, context };
};

/**
 * Some browsers change pixels a little, so that sites can't recognise people by them. White stays well
 * above this.
 */
const NEARLY_WHITE = 200;

/**
 * So that sites can't recognise people, some browsers give out made-up pixels for whatever was drawn, until
 * the person allows it (seen in Firefox, December 2026). Nobody may find stripes where a photo was.
 */
export const assertPicturesComeOut = () => {
  const side = 8;
  const { context } = openSurface(side, side, 'try pictures');
  const { data } = context.getImageData(0, 0, side, side);
  if (data.every((part) => part >= NEARLY_WHITE)) return;
  // The browser offers to allow it only when the page itself reads a canvas.
  globalThis.document?.createElement('canvas').toDataURL();
  throw new UnsupportedImageError('scrambled');
};

export const encodeJpeg = async (surface: OffscreenCanvas, quality: number) => {
  assertPicturesComeOut();
  const file = await surface.convertToBlob({ type: 'image/jpeg', quality });
  return new Uint8Array(await file.arrayBuffer());
};
