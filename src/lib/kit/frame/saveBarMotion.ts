/** The bar with the save button slides up into place, and down again. */
import { EASE_OUT_CURVE, getMotionDuration, isMotionReduced } from '#lib/shell/motion/tokens.ts';

const SAVEBAR_LEAVING_ATTRIBUTE = 'data-savebar-leaving';

const canMove = (element: HTMLElement, skip: boolean) =>
  !skip && !isMotionReduced() && 'animate' in element && element.offsetHeight > 0;

const slide = (
  element: HTMLElement,
  from: number,
  to: number,
  options?: KeyframeAnimationOptions,
) =>
  element
    .animate([{ translate: `0 ${from}px` }, { translate: `0 ${to}px` }], {
      duration: getMotionDuration('--dur-slow'),
      easing: EASE_OUT_CURVE,
      ...options,
    })
    .finished.then(
      () => undefined,
      () => undefined,
    );

export const animateSaveBarEnter = async (element: HTMLElement, skip = false) => {
  if (!canMove(element, skip)) return;
  const height = element.offsetHeight;
  element.style.marginBottom = `${-height}px`;
  element.style.translate = '0';
  await slide(element, 0, -height);
  element.style.marginBottom = '';
  element.style.translate = '';
};

export const animateSaveBarLeave = async (element: HTMLElement, skip = false) => {
  element.setAttribute(SAVEBAR_LEAVING_ATTRIBUTE, '');
  if (!canMove(element, skip)) return;
  const height = element.offsetHeight;
  element.style.marginBottom = `${-height}px`;
  element.style.translate = `0 ${-height}px`;
  await slide(element, -height, 0, { fill: 'forwards' });
};

/** The screen grows when the bar goes, and a scroll that was under way then stops. */
export const whenSaveBarIsGone = async () => {
  const leaving = [...document.querySelectorAll(`[${SAVEBAR_LEAVING_ATTRIBUTE}]`)];
  await Promise.allSettled(
    leaving.flatMap((bar) => bar.getAnimations().map(({ finished }) => finished)),
  );
  await new Promise(requestAnimationFrame);
};
