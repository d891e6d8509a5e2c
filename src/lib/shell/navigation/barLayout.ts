/** Long words or large type: the bar then takes two rows, and puts icons beside their words. */

export type BarLayout = 'one' | 'two-inline' | 'two';

const px = (value: string) => parseFloat(value) || 0;

const widthOfText = (element: Element) => {
  const range = document.createRange();
  range.selectNodeContents(element);
  return range.getBoundingClientRect().width;
};

/** The chosen one is drawn bolder: measured with it, the bar would change its height with the tab. */
const widestQuietLabel = (labels: readonly Element[]) => {
  const quiet = labels.find((label) => !label.closest('.is-active'));
  const pen = document.createElement('canvas').getContext('2d');
  if (!quiet || !pen) return 0;
  const { fontWeight, fontSize, fontFamily } = getComputedStyle(quiet);
  pen.font = `${fontWeight} ${fontSize} ${fontFamily}`;
  return Math.max(...labels.map(({ textContent }) => pen.measureText(textContent.trim()).width));
};

const chooseLayout = (bar: HTMLElement): BarLayout => {
  const style = getComputedStyle(bar);
  const token = (name: string) => px(style.getPropertyValue(name));
  const content = bar.clientWidth - px(style.paddingLeft) - px(style.paddingRight);
  const addWidth = bar.querySelector<HTMLElement>('[data-nav-fab]')?.offsetWidth ?? 0;
  const half = (content - addWidth - 2 * token('--nav-bar-pad')) / 2;
  const labels = [...bar.querySelectorAll('[data-nav-label]')];
  const label = Math.max(0, ...labels.map(widthOfText));
  const iconWidth = bar.querySelector<HTMLElement>('.nav-icon')?.offsetWidth ?? 0;
  const inline = iconWidth + token('--space-2') + label + 2 * token('--space-1');
  // Two words that nearly touch would read as one name, the sooner the larger they are.
  const apart = px(getComputedStyle(document.documentElement).fontSize) / 2;
  if (widestQuietLabel(labels) + apart <= content / 5 + 0.5) return 'one';
  return inline <= half ? 'two-inline' : 'two';
};

/** Also tells the app how much room to keep free above the bar. */
export const measureBarLayout = (bar: HTMLElement): BarLayout | undefined => {
  if (!bar.offsetWidth) return undefined;
  requestAnimationFrame(() => {
    if (!bar.offsetHeight) return;
    bar
      .closest<HTMLElement>('.app')
      ?.style.setProperty('--nav-bar-height', `${bar.offsetHeight}px`);
  });
  return chooseLayout(bar);
};
