/** Lays photos out on one picture, each with its day below. */
import { assertPicturesComeOut } from '#lib/kit/media/drawingSurface.ts';
import {
  EXPORT_BACKGROUND,
  EXPORT_CAPTION_COLOUR,
  EXPORT_TYPES,
  fitWholePhoto,
  readPhotoBitmap,
  throwIfExportAborted,
  type ExportItem,
  type ExportRunOptions,
  type PhotoReader,
} from './exportRun.ts';

/** In pixels, while the sheet isn't too large. */
const COLLAGE_METRICS = { cell: 360, caption: 44, gap: 12, pad: 20, fontSize: 26 };
/**
 * Limits the area of the sheet, not its width or height.
 */
const COLLAGE_MAX_PIXELS = 12_000_000;
const COLLAGE_QUALITY = 0.86;
const COLLAGE_MISSING_CELL = '#2b2830';

type Metrics = typeof COLLAGE_METRICS;

/**
 * The metrics here are already scaled, so drawing uses them as they are.
 */
export interface CollageLayout extends Metrics {
  readonly columns: number;
  readonly rows: number;
  readonly width: number;
  readonly height: number;
}

interface CellBox extends Pick<Metrics, 'cell' | 'caption' | 'fontSize'> {
  readonly x: number;
  readonly y: number;
}

/**
 * Makes the grid as square as it can: 5 photos give ceil(2.24) = 3 columns and ceil(5 / 3) = 2
 * rows.
 */
export const layoutCollage = (count: number): CollageLayout => {
  // An empty list is laid out like one photo, as zero columns would make the division below fail.
  const photos = Math.max(count, 1);
  const columns = Math.ceil(Math.sqrt(photos));
  const rows = Math.ceil(photos / columns);
  const layoutAt = (scale: number) => {
    // Whole pixels keep the cells' edges sharp. Rounding down helps a shrunken sheet stay within
    // the limit, and the minimum of 1 keeps a metric from vanishing.
    const scaled = (metric: number) => Math.max(1, Math.floor(metric * scale));
    const cell = scaled(COLLAGE_METRICS.cell);
    const caption = scaled(COLLAGE_METRICS.caption);
    const gap = scaled(COLLAGE_METRICS.gap);
    const pad = scaled(COLLAGE_METRICS.pad);
    const fontSize = scaled(COLLAGE_METRICS.fontSize);
    const width = 2 * pad + columns * cell + (columns - 1) * gap;
    const height = 2 * pad + rows * (cell + caption) + (rows - 1) * gap;
    return { columns, rows, cell, caption, gap, pad, fontSize, width, height };
  };
  const full = layoutAt(1);
  const pixels = full.width * full.height;
  // The root is needed because the scale applies to both sides. 73 photos would take 3376 × 3772
  // pixels, so the scale is about 0.97 and a cell shrinks from 360 to 349.
  return pixels <= COLLAGE_MAX_PIXELS ? full : layoutAt(Math.sqrt(COLLAGE_MAX_PIXELS / pixels));
};

export const composeCollage = async (
  items: readonly ExportItem[],
  read: PhotoReader,
  { onProgress, signal }: ExportRunOptions = {},
): Promise<Blob> => {
  const layout = layoutCollage(items.length);
  const { columns, cell, caption, gap, pad, width, height } = layout;
  assertPicturesComeOut();
  const sheet = new OffscreenCanvas(width, height);
  const context = sheet.getContext('2d');
  if (!context) throw new Error('no 2d canvas context to compose a collage with');
  // Painted first, because it shows beside photos that aren't square, and a JPEG can't be
  // transparent.
  context.fillStyle = EXPORT_BACKGROUND;
  context.fillRect(0, 0, width, height);

  for (const [index, item] of items.entries()) {
    throwIfExportAborted(signal);
    // One at a time: hundreds of decoded photos would fill the memory.
    const photo = await readPhotoBitmap(read, item.fileName);
    // Cells fill up row by row. With 3 columns at full size, index 4 is in column 1 and row 1: x =
    // 20 + 372 = 392, y = 20 + 416 = 436.
    drawCollageCell(context, photo, item.caption, {
      ...layout,
      x: pad + (index % columns) * (cell + gap),
      y: pad + Math.floor(index / columns) * (cell + caption + gap),
    });
    // Frees the decoded pixels now instead of whenever memory is next collected, so it has to
    // follow the drawing.
    photo?.close();
    // Unreadable photos count as well, so the progress always reaches the total.
    onProgress?.(index + 1, items.length);
  }
  return sheet.convertToBlob({ type: EXPORT_TYPES.collage, quality: COLLAGE_QUALITY });
};

const drawCollageCell = (
  context: OffscreenCanvasRenderingContext2D,
  photo: ImageBitmap | undefined,
  text: string,
  { x, y, cell, caption, fontSize }: CellBox,
) => {
  if (photo) {
    const place = fitWholePhoto(photo.width, photo.height, cell);
    context.drawImage(photo, x + place.x, y + place.y, place.width, place.height);
  } else {
    context.fillStyle = COLLAGE_MISSING_CELL;
    context.fillRect(x, y, cell, cell);
  }
  context.fillStyle = EXPORT_CAPTION_COLOUR;
  context.font = `${fontSize}px sans-serif`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  // The last argument squeezes a long caption into its cell's width, so it can't run into the next
  // one.
  context.fillText(text, x + cell / 2, y + cell + caption / 2, cell);
};
