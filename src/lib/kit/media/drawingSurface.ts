/** Draws pictures off the screen, and turns them into JPEG files. */

/** Every photo and document has a thumbnail of this size. */
export const THUMB_EDGE = 320;
export const THUMB_QUALITY = 0.7;

/**
 * How much to scale a picture by, so that its longer side fits the edge. A chat in one long screenshot
 * would be too narrow to read: there the shorter side keeps half the edge, within what a phone can draw.
 */
export const scaleToEdge = (width: number, height: number, edge: number) => {
  const long = Math.max(width, height);
  const short = Math.min(width, height);
  return Math.max(edge / long, Math.min(edge / 2 / short, (8 * edge) / long));
};

const LONG = 3;

/** As a whole it would be too narrow to read, so it is scrolled. */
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

export const encodeJpeg = async (surface: OffscreenCanvas, quality: number) => {
  const file = await surface.convertToBlob({ type: 'image/jpeg', quality });
  return new Uint8Array(await file.arrayBuffer());
};
