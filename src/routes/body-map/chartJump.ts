/** From the figure down to the charts, and back to the same place with the browser's Back. */
import { getScrollBehavior } from '#lib/shell/motion/tokens.ts';
import { findScrollRegion } from '#lib/shell/overlay/scrollRegion.ts';

/** In px: whoever still sees the screen's header has come back from the charts already. */
const HEADER = 100;

/** `leave` is the step back that follows when the person has scrolled up again by themselves. */
export const createChartJump = (leave: () => void) => {
  let leftAt: number | undefined;

  return {
    remember() {
      leftAt = findScrollRegion()?.scrollTop;
    },
    comeBack() {
      const region = findScrollRegion();
      if (leftAt === undefined || !region || location.hash) return;
      if (region.scrollTop < leftAt + HEADER) leave();
      else region.scrollTo({ top: leftAt, behavior: getScrollBehavior() });
      leftAt = undefined;
    },
  };
};
