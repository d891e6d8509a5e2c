/** Moves a part of a screen from the room that was held for it into the room that it takes. */
import { arrivalDuration } from '#lib/shell/motion/arrival.ts';
import { animateFromHeight } from '#lib/shell/motion/heightFollowing.ts';
import { marginCollapsesThrough } from '#lib/shell/motion/margins.ts';
import { EASE_OUT_CURVE } from '#lib/shell/motion/tokens.ts';

export interface Place {
  readonly height: number;
  /** The distance from the element above. */
  readonly gap: number;
  readonly marginBottom: number;
}

const px = (value: string) => parseFloat(value) || 0;

export const measurePlace = (reserve: Element): Place => {
  const { top, height } = reserve.getBoundingClientRect();
  const above =
    reserve.previousElementSibling?.getBoundingClientRect().bottom ??
    reserve.parentElement?.getBoundingClientRect().top ??
    top;
  return { height, gap: top - above, marginBottom: px(getComputedStyle(reserve).marginBottom) };
};

/** `onSettled` runs when the height has come to rest; the result ends everything before that. */
export const settleFrom = (reserve: HTMLElement, from: Place, onSettled: () => void) => {
  const to = measurePlace(reserve);
  const duration = arrivalDuration('--dur-med');
  const heightChanges = Math.abs(to.height - from.height) >= 1;
  const animateMargin = (side: 'marginTop' | 'marginBottom', start: number, end: number) =>
    reserve.animate(
      { [side]: [`${start}px`, `${end}px`] },
      { duration, easing: EASE_OUT_CURVE, fill: 'both' },
    );
  const margins: Animation[] = [];
  // An empty part isn't drawn at all: it has to be until it has closed.
  reserve.dataset.settling = '';

  const hadRoom = from.height >= 1 && to.height >= 1;
  const shift = to.gap - from.gap;
  if (hadRoom && Math.abs(shift) >= 1) margins.push(animateMargin('marginTop', -shift, 0));

  const bottom = heightChanges
    ? Math.max(to.marginBottom, trailingMargin(reserve))
    : to.marginBottom;
  if (Math.abs(bottom - from.marginBottom) >= 1) {
    margins.push(animateMargin('marginBottom', from.marginBottom, bottom));
  }

  const stop = new AbortController();
  const ended = [...margins.map(({ finished }) => finished)] as Promise<unknown>[];
  if (heightChanges) {
    const room = roomBesideHeight(reserve, from, to);
    if (room > 0) {
      const [start, end] = from.height < 1 ? [-room, 0] : [0, -room];
      margins.push(animateMargin('marginTop', start, end));
    }
    const moved = animateFromHeight(reserve, from.height, duration, stop);
    ended.push(moved.then(() => stop.signal.aborted || onSettled()));
  } else {
    onSettled();
  }

  const finish = () => {
    margins.forEach((margin) => margin.cancel());
    delete reserve.dataset.settling;
  };
  void Promise.allSettled(ended).then(() => stop.signal.aborted || finish());
  return () => {
    stop.abort();
    finish();
  };
};

/** A part that comes from nothing, or goes, brings or takes the space around it, too. */
const roomBesideHeight = (reserve: Element, from: Place, to: Place) => {
  if (from.height >= 1 && to.height >= 1) return 0;
  const parent = reserve.parentElement;
  const gap = parent && parent.childElementCount > 1 ? px(getComputedStyle(parent).rowGap) : 0;
  return (from.height < 1 ? from : to).marginBottom + gap;
};

/** Margins of the last elements inside stick out below. */
const trailingMargin = (reserve: Element) => {
  let largest = 0;
  let last = reserve.querySelector(':scope > [data-read-reserve-body]');
  while (last) {
    largest = Math.max(largest, px(getComputedStyle(last).marginBottom));
    last = marginCollapsesThrough(last, 'next') ? last.lastElementChild : null;
  }
  return largest;
};
