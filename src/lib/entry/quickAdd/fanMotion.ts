/** The fan rises from the add button, and sinks back faster. */
import { directed } from '#lib/shell/motion/directed.ts';
import { revealHeight } from '#lib/shell/motion/heights.ts';
import { getMotionDistance } from '#lib/shell/motion/tokens.ts';
import { motionTransition } from '#lib/shell/motion/transitions.ts';

export const fadeScrim = (_element: Element) =>
  motionTransition((t) => `opacity: ${t}`, undefined, { duration: '--dur-fast' });

export const riseCard = directed((_element: Element) => (leaving) => {
  const distance = getMotionDistance('--motion-distance-md');
  const shrinkage = leaving ? 0.1 : 0.12;
  return motionTransition(
    (t, u) => `opacity: ${t}; translate: 0 ${distance * u}px; scale: ${1 - shrinkage * u}`,
    leaving ? 'out' : 'in',
  );
});

/** `fanStands`: the card comes late, to a fan that is open already. */
export const riseOrGrowCard = directed(
  (element: Element, { fanStands }: { fanStands: () => boolean }) =>
    (leaving) =>
      fanStands()
        ? revealHeight(element, {}, { fadeEdges: true })
        : riseCard(element, {}, { direction: leaving ? 'out' : 'in' }),
);
