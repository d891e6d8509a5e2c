/** The name of a month or a year gives way to the next one, the way the person goes. */
import { getMotionDistance } from '#lib/shell/motion/tokens.ts';
import { motionTransition } from '#lib/shell/motion/transitions.ts';

interface Turn {
  readonly axis: 'x' | 'y';
  readonly step: 1 | -1;
}

export const titleTurn = (
  _element: Element,
  { axis, step }: Turn,
  { direction }: { direction?: 'in' | 'out' | 'both' } = {},
) => {
  const side = direction === 'out' ? -step : step;
  const distance = side * getMotionDistance('--motion-distance-md');
  const place = (u: number) => (axis === 'x' ? `${distance * u}px 0` : `0 ${distance * u}px`);
  return motionTransition((t, u) => `opacity: ${t}; translate: ${place(u)}`, direction, {
    duration: '--dur-med',
  });
};
