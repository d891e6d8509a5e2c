/** A section that unfolds at the lower edge of the screen would stay unseen: the screen follows it. */
import { waitForCalmFrames } from '#lib/shell/motion/calmFrames.ts';
import { getScrollBehavior } from '#lib/shell/motion/tokens.ts';
import { scrollRegionAround } from '#lib/shell/overlay/scrollRegion.ts';

const FOLLOWING_MS = 1000;
const FEWEST_FRAMES = 3;
const ROOM_BELOW_PX = 20;
const ROOM_ABOVE_PX = 8;
const MOVING_SCREEN_MS = 2000;

const isMoving = ({ playState, effect }: Animation) =>
  playState === 'running' && effect?.getComputedTiming().endTime !== Infinity;

/** `anchor` stays in sight above the section: it is what closes it again. */
export const scrollSectionIntoView = (section: Element, anchor: Element) => {
  const region = scrollRegionAround(section);
  if (!region) return;
  const start = performance.now();
  const taken = new AbortController();
  for (const type of ['wheel', 'touchstart', 'pointerdown']) {
    const options = { passive: true, once: true, signal: taken.signal };
    region.addEventListener(type, () => taken.abort(), options);
  }

  const growing = section.closest('[data-editor-media-surface]') ?? section;
  let frames = 0;
  const follow = () => {
    if (taken.signal.aborted || !section.isConnected || !region.isConnected) return taken.abort();
    frames += 1;
    const { top, bottom } = region.getBoundingClientRect();
    const hidden = section.getBoundingClientRect().bottom + ROOM_BELOW_PX - bottom;
    const headroom = anchor.getBoundingClientRect().top - top - ROOM_ABOVE_PX;
    const before = region.scrollTop;
    region.scrollTop += Math.max(0, Math.min(hidden, headroom));

    const goesOn =
      region.scrollTop !== before ||
      frames < FEWEST_FRAMES ||
      growing.getAnimations({ subtree: true }).some(isMoving);
    if (goesOn && performance.now() - start < FOLLOWING_MS) requestAnimationFrame(follow);
    else taken.abort();
  };
  requestAnimationFrame(follow);
};

/** For a section that is open when its screen comes: first the screen arrives. The result cancels it. */
export const scrollToOpenSection = (section: Element): (() => void) =>
  waitForCalmFrames(
    window,
    () => {
      const region = scrollRegionAround(section);
      if (!region) return;
      const hidden = section.getBoundingClientRect().bottom - region.getBoundingClientRect().bottom;
      if (hidden > 0) region.scrollBy({ top: hidden, behavior: getScrollBehavior() });
    },
    { count: 2, capMs: MOVING_SCREEN_MS, busy: () => document.getAnimations().some(isMoving) },
  );
