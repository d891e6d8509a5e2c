/**
 * The phone's back gesture, as long as it lasts: the step before slides in under the finger, and
 * goes again when the gesture is given up.
 */
import { tick } from 'svelte';
import {
  getMotionDistance,
  getMotionDuration,
  getCrossfadeDuration,
  isMotionReduced,
  NEAR_ZERO_OPACITY,
} from '#lib/shell/motion/tokens.ts';
import { findScrollRegion } from '#lib/shell/overlay/scrollRegion.ts';
import type { StepBack } from '#lib/shell/navigation/stepBack.ts';
import type { EntryStepper } from './entryStepper.svelte.ts';

/** Both steps stand still until `progress`, and run on from there. */
const holdSteps = (leaving: Element, arriving: Element) => {
  const distance = isMotionReduced() ? 0 : getMotionDistance('--motion-distance-md');
  const duration = getMotionDuration('--dur-med') || getCrossfadeDuration();
  const timing = { duration, fill: 'both' } as const;
  const motions = [
    leaving.animate({ opacity: [1, 0], translate: ['0', `${distance}px`] }, timing),
    arriving.animate(
      { opacity: [NEAR_ZERO_OPACITY, 1], translate: [`${-distance}px`, '0'] },
      timing,
    ),
  ];
  motions.forEach((motion) => motion.pause());

  return {
    show: (share: number) =>
      motions.forEach(
        (motion) => (motion.currentTime = duration * Math.min(1, Math.max(0, share))),
      ),
    async settle(forwards: boolean) {
      // A finished movement would begin again.
      const unfinished = motions.filter(
        ({ currentTime }) => currentTime !== (forwards ? duration : 0),
      );
      for (const motion of unfinished) {
        motion.playbackRate = forwards ? 1 : -1;
        motion.play();
      }
      await Promise.allSettled(unfinished.map(({ finished }) => finished));
    },
    clear: () => motions.forEach((motion) => motion.cancel()),
  };
};

export const makeStepGesture = (stepper: EntryStepper): StepBack => {
  let running: { readonly motion: ReturnType<typeof holdSteps>; readonly top: number } | undefined;

  const end = async (isTaken: boolean) => {
    const { motion, top } = running!;
    running = undefined;
    findScrollRegion()?.scrollTo({ top: isTaken ? 0 : top });
    await motion.settle(isTaken);
    stepper.endPreview(isTaken);
    motion.clear();
    await tick();
    if (isTaken) stepper.focusHeading();
  };

  return {
    commit() {
      if (!running) return stepper.goBack();
      void end(true);
      return true;
    },
    preview: {
      begin() {
        const steps = stepper.beginPreview();
        if (!steps) return false;
        running = { motion: holdSteps(...steps), top: findScrollRegion()?.scrollTop ?? 0 };
        return true;
      },
      progress(share) {
        running?.motion.show(share);
        // A shorter step would lie above what is to be seen.
        if (running?.top) findScrollRegion()?.scrollTo({ top: running.top * (1 - share) });
      },
      cancel: () => void (running && end(false)),
    },
  };
};
