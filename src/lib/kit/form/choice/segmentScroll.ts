/** Keeps the chosen one of a row of segments in view, clear of the faded edges. */

/** The width of the edge hints. */
export const FADE_PX = 26;

interface ScrolledRow {
  readonly scroll: number;
  readonly visible: number;
  readonly content: number;
}

/** Where the row has to be scrolled to. */
export const segmentScrollTarget = (
  { start, end }: { start: number; end: number },
  { scroll, visible, content }: ScrolledRow,
): number => {
  const largest = Math.max(0, content - visible);
  const clamp = (value: number) => Math.min(largest, Math.max(0, value));
  if (end - start >= visible) return clamp(start);

  let target = scroll;
  if (end > target + visible - FADE_PX) target = end - visible + FADE_PX;
  if (start < target + FADE_PX) target = start - FADE_PX;
  target = clamp(target);

  const leftFade = target > 0 ? FADE_PX : 0;
  const rightFade = target < largest ? FADE_PX : 0;
  const isClear = start >= target + leftFade && end <= target + visible - rightFade;
  return isClear ? target : clamp((start + end - visible) / 2);
};
