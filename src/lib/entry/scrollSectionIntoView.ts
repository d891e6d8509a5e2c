/** What unfolds at the screen's lower edge would stay unseen. */
import type { EntrySectionKey } from './entrySections.ts';

const MAX_MS = 1000;
/** Below the section, and above what must stay in view with it. */
const SPACE_BELOW = 20;
const SPACE_ABOVE = 8;
const HANDS_ON = ['wheel', 'touchstart', 'pointerdown'];

/**
 * Follows the section while it grows, until the person scrolls. `anchor` never leaves the screen at
 * its top: the chips, unless something inside the section matters more.
 */
export const scrollSectionIntoView = (
  key: EntrySectionKey,
  anchor: Element | null | undefined = document.querySelector('[data-editor-chips]'),
) => {
  const section = document.getElementById(`editor-section-${key}`);
  const region = section?.closest('[data-app-scroll-region]');
  if (!section || !region || !anchor) return;

  const start = performance.now();
  const handsOn = new AbortController();
  for (const event of HANDS_ON) {
    region.addEventListener(event, () => handsOn.abort(), { signal: handsOn.signal });
  }
  const follow = (frame: number) => {
    if (handsOn.signal.aborted || !section.isConnected) return handsOn.abort();
    const view = region.getBoundingClientRect();
    const hidden = section.getBoundingClientRect().bottom + SPACE_BELOW - view.bottom;
    const room = anchor.getBoundingClientRect().top - view.top - SPACE_ABOVE;
    const before = region.scrollTop;
    region.scrollTop += Math.max(0, Math.min(hidden, room));
    const isMoving = region.scrollTop !== before || isAnimated(section) || frame < 3;
    if (isMoving && performance.now() - start < MAX_MS) {
      requestAnimationFrame(() => follow(frame + 1));
    } else handsOn.abort();
  };
  requestAnimationFrame(() => follow(0));
};

/** By itself or by what it unfolds in. */
const isAnimated = (section: Element) => {
  const surface = section.closest('[data-editor-media-surface]') ?? section;
  return surface.getAnimations({ subtree: true }).length > 0;
};
