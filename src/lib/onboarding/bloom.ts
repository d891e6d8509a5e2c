/** The circle in which the new look opens, with the rings of its flag at the edge. */
import { OUTSIDE_INACTIVE_DOOR } from '#lib/shell/motion/arrival.ts';
import { getMotionDuration, isMotionReduced, SHRINK_EASE_CURVE } from '#lib/shell/motion/tokens.ts';

/**
 * At full size the clear middle reaches the farthest corner, so the rings end up outside. A page
 * of 600 by 800 has a reach of 1000 and an outer radius of 1250, which leaves 250 px for the
 * rings.
 */
const RINGS_BEYOND_PAGE = 1.25;
/**
 * Taken out of each band, not added to it: five colours in 250 px get 50 px each, 44 of colour and
 * 6 of black. A band has to be wider than this.
 */
const RING_GAP_PX = 6;

const px = (length: number) => `${Math.round(length * 100) / 100}px`;

/** Clear up to `start`; then the colours, the last one inside, each with a black line around it. */
export const bloomRingGradient = (colours: readonly string[], start: number, end: number) => {
  // The list must not be empty; `addRings` returns before it gets here with none.
  const band = (end - start) / colours.length;
  const bands = [...colours].reverse().flatMap((colour, index) => {
    const from = start + index * band;
    const to = from + band;
    const gap = px(to - RING_GAP_PX);
    return [`${colour} ${px(from)} ${gap}`, `#000 ${gap} ${px(to)}`];
  });
  return `radial-gradient(circle farthest-side, transparent 0 ${px(start)}, ${bands.join(', ')})`;
};

/** From the outermost ring inward. */
const readRingColours = () =>
  [...document.querySelectorAll<HTMLElement>(`[data-flag-sun] > i${OUTSIDE_INACTIVE_DOOR}`)]
    .filter((ring) => !ring.closest('[inert]'))
    .sort((a, b) => b.getBoundingClientRect().width - a.getBoundingClientRect().width)
    .map((ring) => getComputedStyle(ring).backgroundColor);

/** Nothing where motion is reduced: there the looks cross-fade. */
export const prepareBloom = () => {
  const root = document.documentElement;
  // Either the app's own setting or the system's is enough.
  const reduced = isMotionReduced() || matchMedia('(prefers-reduced-motion: reduce)').matches;
  if (reduced) return undefined;

  // The centre is the top right corner, so `reach` is the distance to the bottom left one.
  const left = root.clientWidth;
  const reach = Math.hypot(root.clientWidth, root.clientHeight);
  const outer = reach * RINGS_BEYOND_PAGE;
  root.style.setProperty('--bloom-at', `${left}px 0px`);
  let rings: HTMLElement | undefined;

  return {
    addRings() {
      // Read only now, after the new look has been applied, so these are the new flag's colours.
      const colours = readRingColours();
      if (colours.length === 0) return;
      rings = document.createElement('div');
      rings.ariaHidden = 'true';
      rings.dataset.bloomRings = '';
      Object.assign(rings.style, {
        position: 'fixed',
        left: px(left - outer),
        top: px(-outer),
        width: px(2 * outer),
        height: px(2 * outer),
        borderRadius: '50%',
        background: bloomRingGradient(colours, reach, outer),
        transform: 'scale(0)',
        pointerEvents: 'none',
        zIndex: '2147483647',
      });
      document.body.append(rings);
    },

    play() {
      // Shared by both animations, so that the clip's edge and the outermost ring grow together:
      // halfway to `outer`, the rings stand at half their size.
      const timing: KeyframeAnimationOptions = {
        duration: getMotionDuration('--dur-bloom'),
        easing: SHRINK_EASE_CURVE,
        fill: 'both',
      };
      const circle = (radius: number) => `circle(${px(radius)} at ${left}px 0px)`;
      // Exists only once the transition is ready, so `play` must not be called earlier.
      const pseudoElement = '::view-transition-new(root)';
      root.animate({ clipPath: [circle(0), circle(outer)] }, { ...timing, pseudoElement });
      rings?.animate({ transform: ['scale(0)', 'scale(1)'] }, timing);
    },

    removeRings() {
      rings?.remove();
    },
  };
};
