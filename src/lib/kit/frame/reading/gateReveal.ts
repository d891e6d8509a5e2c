/** What was waited for fades in, in the place of its placeholder. */
import {
  arrivalDuration,
  fitAnimationsToArrival,
  replayAnimations,
} from '#lib/shell/motion/arrival.ts';
import { EASE_OUT_CURVE, isMotionReduced, NEAR_ZERO_OPACITY } from '#lib/shell/motion/tokens.ts';

export const fadeIn = (element: Element, duration: number) =>
  element.animate([{ opacity: NEAR_ZERO_OPACITY }, { opacity: 1 }], {
    duration,
    easing: EASE_OUT_CURVE,
    fill: 'both',
  });

export const makeGateReveal = () => {
  let reveals = 0;
  return {
    /** Before the content is drawn. */
    prepare(gate: HTMLElement) {
      reveals += 1;
      if (!isMotionReduced()) gate.dataset.gateRevealing = '';
    },

    /** Once it is there. */
    play(gate: HTMLElement) {
      const reveal = reveals;
      fitAnimationsToArrival(gate);
      const duration = arrivalDuration('--dur-fast');
      const content = [...gate.children].filter((child) => !child.matches('[data-gate-skeleton]'));
      const fades = duration > 0 ? content.map((child) => fadeIn(child, duration)) : [];
      const finish = () => {
        if (reveal === reveals) delete gate.dataset.gateRevealing;
        fades.forEach((fade) => fade.cancel());
      };
      if (fades.length === 0) return finish();
      replayAnimations(gate, fades, { fitArrival: true });
      void Promise.allSettled(fades.map(({ finished }) => finished)).then(finish);
    },
  };
};
