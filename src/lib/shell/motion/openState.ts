/** A lock that interrupts the way into the app: the lock screen goes on from what was to be seen. */
import { MAX_SUN_RINGS, sunRings } from './field.ts';
import { EASE_OUT_CURVE, fastDuration } from './tokens.ts';

export const OPEN_NAV = 'open';

export interface CapturedOpenState {
  /** The height of the coloured field, in px. */
  readonly edge?: number;
  /** How visible the lock screen still was, from 0 to 1. */
  readonly page: number;
  /** How large each ring of the sun was, where it wasn't whole. */
  readonly rings: ReadonlyMap<number, number>;
}

const captured = new WeakMap<Document, CapturedOpenState>();

/** To be called before the lock screen takes over. */
export const captureOpenTransition = (page = document) => {
  captured.delete(page);
  if (page.documentElement.dataset.nav !== OPEN_NAV) return;
  const read = (property: 'scale' | 'height' | 'opacity', part: string) =>
    parseFloat(getComputedStyle(page.documentElement, `::view-transition-${part}`)[property]);

  const scales = Array.from(
    { length: MAX_SUN_RINGS },
    (_, index) => [index, read('scale', `old(sun-a-${index})`)] as const,
  );
  const rings = new Map(scales.filter(([, scale]) => scale < 1));
  const edge = read('height', 'group(field)') || undefined;
  const opacity = read('opacity', 'old(screen)');
  const visible = Number.isFinite(opacity) ? Math.min(1, Math.max(0, opacity)) : 1;
  if (edge !== undefined || visible < 1 || rings.size > 0) {
    captured.set(page, { edge, page: visible, rings });
  }
};

/** Only the first lock screen after the interruption goes on from there. */
export const takeCapturedOpenState = (page = document) => {
  const state = captured.get(page);
  captured.delete(page);
  return state;
};

export const animateFromCapturedState = (
  root: ParentNode,
  { page, rings }: Pick<CapturedOpenState, 'page' | 'rings'>,
) => {
  const timing = { duration: fastDuration(), easing: EASE_OUT_CURVE };
  if (page < 1) {
    root.querySelector('.step-field-below')?.animate({ opacity: [page, 1] }, timing);
  }
  sunRings(root).forEach((ring, index) => {
    const scale = rings.get(index);
    if (scale !== undefined) ring.animate({ scale: [scale, 1] }, timing);
  });
};
