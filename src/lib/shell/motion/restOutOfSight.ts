/** For the parts of a long list: what is out of sight is neither styled nor laid out. */
import { afterNextPaint } from './calmFrames.ts';

/**
 * An attachment. The part is drawn once before it rests, so that it keeps the height it really has
 * and nothing in the list moves. It clips what sticks out of it.
 */
export const restOutOfSight = (part: HTMLElement) => {
  part.style.setProperty('contain-intrinsic-height', 'auto 10rem');
  // Beginning to rest must not move the list to which the person comes back.
  part.style.setProperty('overflow-anchor', 'none');
  return afterNextPaint(() => {
    part.style.setProperty('content-visibility', 'auto');
    afterNextPaint(() => part.style.removeProperty('overflow-anchor'));
  });
};
