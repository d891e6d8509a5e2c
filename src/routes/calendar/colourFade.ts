/** Lets the squares of a month change their colours softly where style transitions rest. */
import { getCrossfadeDuration } from '#lib/shell/motion/tokens.ts';

const COLOURED = '[data-cal-colour]';

export const readColours = (area: Element) =>
  [...area.querySelectorAll<HTMLElement>(COLOURED)].map((element) => {
    const { backgroundColor, opacity } = getComputedStyle(element);
    return { element, before: { backgroundColor, opacity } };
  });

export const crossfadeColours = (colours: ReturnType<typeof readColours>) => {
  for (const { element, before } of colours) {
    if (element.isConnected) element.animate([before, {}], getCrossfadeDuration());
  }
};
