/** Draws pictures off the screen, and turns them into JPEG files. */

/** Every photo and document has a thumbnail of this size. */
export const THUMB_EDGE = 320;
export const THUMB_QUALITY = 0.7;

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
