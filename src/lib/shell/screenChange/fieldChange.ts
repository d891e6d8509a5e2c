/**
 * The coloured field of the old screen becomes that of the new one. The colour is one sheet, whose
 * lower edge moves to its new place; what stood on it fades out, and what will stand on it fades in.
 */
import { blindMoveEasing } from '../motion/easing.ts';
import {
  BLIND_SELECTOR,
  clearViewTransitionNames,
  FIELD_PART_SELECTOR,
  FIELD_SELECTOR,
  MAX_FIELD_PARTS,
  MAX_SUN_RINGS,
  sunRings,
} from '../motion/field.ts';
import {
  EASE_OUT_CURVE,
  fastDuration,
  getMotionDuration,
  NEAR_ZERO_OPACITY,
  SHRINK_EASE_CURVE,
} from '../motion/tokens.ts';
import { movePicture, readPicture } from './pictures.ts';
import { findScrollRegion } from '../overlay/scrollRegion.ts';

export interface FieldOptions {
  /** Both screens show the flag's sun at the same place, so it stays. */
  readonly holdsSun?: boolean;
  /** The new screen will be scrolled to where it was left. */
  readonly restoresScroll?: boolean;
  /** The edge takes half the time. */
  readonly quick?: boolean;
}

interface Field {
  readonly element: HTMLElement;
  readonly height: number;
  readonly parts: readonly HTMLElement[];
  readonly rings: readonly HTMLElement[];
}

const PART_TRAVEL_PX = 12;
const RING_STAGGER_MS = 30;

let named: HTMLElement[] = [];
/** The parts that are fading in, by the number in their names. */
let arriving: readonly HTMLElement[] = [];

const name = (element: HTMLElement, pictureName: string, group: 'contain' | 'nearest') => {
  element.style.viewTransitionName = pictureName;
  element.style.setProperty('view-transition-group', group);
  named.push(element);
};

const forgetNames = () => {
  clearViewTransitionNames({ named });
  named = [];
};

/** A field that is scrolled away, even a little, stays a part of its screen. */
const findField = (previous?: HTMLElement): Field | undefined => {
  const region = findScrollRegion();
  if (region && region.scrollTop > 1) return undefined;
  const fields = [...document.querySelectorAll<HTMLElement>(FIELD_SELECTOR)];
  const element = fields.find((field) => field !== previous) ?? fields[0];
  const height = element?.getBoundingClientRect().height ?? 0;
  if (height === 0) return undefined;
  const parts = [...element.querySelectorAll<HTMLElement>(FIELD_PART_SELECTOR)];
  return {
    element,
    height,
    parts: parts.slice(0, MAX_FIELD_PARTS),
    rings: sunRings(element).slice(0, MAX_SUN_RINGS),
  };
};

const nameField = ({ element, parts }: Field, side: 'a' | 'b') => {
  name(element, 'field', 'contain');
  parts.forEach((part, index) => name(part, `fp-${side}-${index}`, 'nearest'));
};

/** Where an earlier change has got to: the next one goes on from there. */
const readRunningChange = () => {
  const edge = parseFloat(readPicture('group(field)').height);
  const visible = arriving.map((part, index) => {
    const opacity = parseFloat(readPicture(`new(fp-b-${index})`).opacity);
    return [part, Number.isFinite(opacity) ? opacity : 1] as const;
  });
  return { edge: Number.isFinite(edge) ? edge : undefined, opacity: new Map(visible) };
};

const paintOf = ({ element }: Field) =>
  getComputedStyle(element.querySelector(BLIND_SELECTOR) ?? element).backgroundColor;

/**
 * To be called before the browser takes its picture of the old screen. `isRunning`: an earlier change
 * is still to be seen.
 */
export const prepareFieldChange = (
  { holdsSun = false, restoresScroll = false, quick = false }: FieldOptions,
  isRunning: boolean,
) => {
  const running = isRunning ? readRunningChange() : undefined;
  forgetNames();
  arriving = [];
  const before = findField();
  const edge = running?.edge ?? before?.height ?? 0;
  // Only inside the field's own picture are the rings cut off where the colour ends.
  const closesSun = !holdsSun && CSS.supports('view-transition-group', 'nearest');
  const closingRings = closesSun ? (before?.rings ?? []) : [];
  if (before) nameField(before, 'a');
  closingRings.forEach((ring, index) => {
    name(ring, `sun-a-${index}`, 'nearest');
    // The rings stand around the corner of the field. The three quarters outside it can't be seen, and
    // would make the picture take longer.
    ring.style.clipPath = 'inset(50% 50% 0 0)';
  });
  let after: Field | undefined;

  return {
    /** The new screen stands. */
    swap() {
      forgetNames();
      for (const ring of closingRings) ring.style.clipPath = '';
      after = restoresScroll ? undefined : findField(before?.element);
      if (after) nameField(after, 'b');
      arriving = after?.parts ?? [];
    },

    /** Both pictures are there. */
    play() {
      const to = after?.height ?? 0;
      const { overshoot, easing } = blindMoveEasing({ from: edge, to });
      const plain = to < edge ? SHRINK_EASE_CURVE : EASE_OUT_CURVE;
      const edgeMove = {
        duration: getMotionDuration('--dur-slow') / (quick ? 2 : 1),
        easing: overshoot > 0 ? easing : plain,
      };
      const fade = { duration: fastDuration(), easing: 'ease-in-out' };
      const travel = to > edge ? PART_TRAVEL_PX : -PART_TRAVEL_PX;

      // The screen below the field hangs on the edge.
      movePicture('new(screen)', { translate: [`0 ${edge - to}px`, '0 0'] }, edgeMove);
      if (!before && !after) return;
      // Not by a property of the whole page: every element would have to be styled anew.
      const paint = paintOf((after ?? before)!);
      const sheet = { height: [`${edge}px`, `${to}px`], backgroundColor: [paint, paint] };
      movePicture('group(field)', sheet, edgeMove);
      if (before && after) movePicture('new(field)', { opacity: [0, 1] }, fade);
      before?.parts.forEach((part, index) => {
        const from = running?.opacity.get(part) ?? 1;
        const leave = { opacity: [from, 0], translate: ['0 0', `0 ${travel}px`] };
        movePicture(`old(fp-a-${index})`, leave, fade);
      });
      after?.parts.forEach((_, index) => {
        const arrive = { opacity: [NEAR_ZERO_OPACITY, 1], translate: [`0 ${-travel}px`, '0 0'] };
        movePicture(`new(fp-b-${index})`, arrive, { ...fade, delay: fade.duration });
      });
      closingRings.forEach((_, index) => {
        const delay = index * RING_STAGGER_MS;
        movePicture(`old(sun-a-${index})`, { scale: [1, 0] }, { ...fade, delay });
      });
    },

    /** Only for the newest change: the names may belong to the next one by now. */
    release() {
      forgetNames();
      arriving = [];
    },
  };
};
