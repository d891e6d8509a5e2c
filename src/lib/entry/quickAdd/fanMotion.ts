/** The fan rises from the add button, and sinks back faster. */
import { directed } from '#lib/shell/motion/directed.ts';
import { getMotionDistance } from '#lib/shell/motion/tokens.ts';
import { motionTransition } from '#lib/shell/motion/transitions.ts';

export const fadeScrim = (_element: Element) =>
  motionTransition((t) => `opacity: ${t}`, undefined, { duration: '--dur-fast' });

/** With `comesLate` the card appears in its place, since the fan is in sight already. */
export const riseCard = directed((_element: Element, { comesLate }: { comesLate?: boolean }) => {
  return (leaving) => {
    const isStill = comesLate && !leaving;
    const distance = isStill ? 0 : getMotionDistance('--motion-distance-md');
    const shrinkage = isStill ? 0 : leaving ? 0.1 : 0.12;
    return motionTransition(
      (t, u) => `opacity: ${t}; translate: 0 ${distance * u}px; scale: ${1 - shrinkage * u}`,
      leaving ? 'out' : 'in',
    );
  };
});
