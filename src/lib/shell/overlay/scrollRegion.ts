/** The part of the app that scrolls, with the screen in it. */
export const SCROLL_REGION = '[data-app-scroll-region]';

export const findScrollRegion = () => document.querySelector<HTMLElement>(SCROLL_REGION);

export const scrollRegionAround = (element: Element | null | undefined) =>
  element?.closest<HTMLElement>(SCROLL_REGION);
