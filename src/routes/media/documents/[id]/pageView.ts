/** Which page of a document shows, and how large it is drawn. */

/** How much of the window's height the page takes at most. */
export const SHEET_SHARE = 0.44;
/** In pixels of the device. */
const MAX_SIDE = 2048;
/** A window that changes a little draws nothing anew. */
const SIDE_STEP = 64;

/** `asked` comes from the address. */
export const pageNumberFrom = (asked: string | null, pageCount: number): number => {
  const number = Number(asked);
  return Number.isSafeInteger(number) && number > 0 ? Math.min(number, pageCount) : 1;
};

interface View {
  /** Of the sheet, 0 while it isn't known. */
  readonly width: number;
  readonly windowHeight: number;
  readonly pixelRatio: number;
  readonly enlarged: boolean;
}

/** The longer side of the page, 0 when it can't be drawn yet. */
export const longSideFor = ({ width, windowHeight, pixelRatio, enlarged }: View): number => {
  if (width === 0) return 0;
  if (enlarged) return MAX_SIDE;
  const side = Math.max(width, SHEET_SHARE * windowHeight) * (pixelRatio || 1);
  return Math.min(MAX_SIDE, Math.ceil(side / SIDE_STEP) * SIDE_STEP);
};
