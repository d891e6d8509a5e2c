/** What somebody looks at stays where it is while the page above it changes. */
import { getMotionDuration } from '#lib/shell/motion/tokens.ts';
import { scrollRegionAround } from '#lib/shell/overlay/scrollRegion.ts';

/** To be called before the change. */
export const holdInPlace = (element: HTMLElement | undefined) => {
  const region = scrollRegionAround(element);
  if (!element || !region) return;
  const top = () => element.getBoundingClientRect().top;
  const held = top();
  const follow = () => region.scrollBy({ top: top() - held, behavior: 'instant' });
  // It answers once at the start, after the change and before anything is painted.
  const observer = new ResizeObserver(follow);
  observer.observe(element.parentElement!);
  setTimeout(() => observer.disconnect(), getMotionDuration('--dur-slow') + 150);
};
