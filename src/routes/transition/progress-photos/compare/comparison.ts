/** Two photos of one pose, and the divider that wipes from one to the other. */
import type { ProgressPhoto } from '#lib/data/body/progressPhotos.ts';

const COMPARED = 2;
const DIVIDER_KEY_STEP = 0.05;
const SAME_SHAPE = 0.01;

/** What was chosen and still is among the photos: earlier first, however it was chosen. */
export const chosenPhotos = (chosen: readonly string[], photos: readonly ProgressPhoto[]) =>
  photos.filter(({ id }) => chosen.includes(id));

export interface PhotoPair {
  readonly earlier: ProgressPhoto;
  readonly later: ProgressPhoto;
}

export const comparisonPair = (
  chosen: readonly string[],
  photos: readonly ProgressPhoto[],
): PhotoPair | undefined => {
  const [earlier, later, ...more] = chosenPhotos(chosen, photos);
  return earlier && later && more.length === 0 ? { earlier, later } : undefined;
};

/** A photo that has gone meanwhile keeps its place until the person takes it out. */
export const isComparisonFull = (chosen: readonly string[]) => chosen.length >= COMPARED;

export const toggleCompared = (chosen: readonly string[], id: string): readonly string[] => {
  if (chosen.includes(id)) return chosen.filter((other) => other !== id);
  return isComparisonFull(chosen) ? chosen : [...chosen, id];
};

const clampShare = (share: number) => Math.min(1, Math.max(0, share));

/** The share of the frame that shows the earlier photo. */
export const dividerFromPointer = (x: number, frame: Pick<DOMRect, 'left' | 'width'>) =>
  frame.width > 0 ? clampShare((x - frame.left) / frame.width) : 0;

/** Undefined for keys that don't move it. */
export const dividerFromKey = (key: string, share: number): number | undefined => {
  switch (key) {
    case 'ArrowLeft':
    case 'ArrowDown':
      return clampShare(share - DIVIDER_KEY_STEP);
    case 'ArrowRight':
    case 'ArrowUp':
      return clampShare(share + DIVIDER_KEY_STEP);
    case 'Home':
      return 0;
    case 'End':
      return 1;
    default:
      return undefined;
  }
};

/** Width by height; undefined while a photo hasn't been drawn. */
export const haveDifferentShapes = (a: number | undefined, b: number | undefined) =>
  a !== undefined && b !== undefined && Math.abs(a - b) / Math.max(a, b) > SAME_SHAPE;
