/** Moves a month track with a finger, a mouse or a trackpad. */
import { on } from 'svelte/events';
import type { SwipeSample } from './monthSwipe.ts';
import type { MonthTrack } from './monthTrack.svelte.ts';

/** How far a pointer goes before it is clear whether it scrolls the page or turns the month. */
const AXIS_DISTANCE = 4;
/**
 * After so long without a wheel event the gesture is over.
 */
const WHEEL_IDLE_MS = 120;
const WHEEL_COOLDOWN_MS = 160;
const WHEEL_LINE_PX = 16;

/**
 * The base is the track's offset at the press. The axis stays unset until the pointer has gone
 * AXIS_DISTANCE, and then holds until the end.
 */
interface Drag {
  readonly pointer: number;
  readonly x: number;
  readonly y: number;
  readonly base: number;
  axis?: 'x' | 'y';
  readonly samples: SwipeSample[];
}

export const followGestures = (
  viewport: HTMLElement,
  track: MonthTrack,
  isBlocked: () => boolean,
): (() => void) => {
  const stops = [
    ...followDrags(viewport, track, isBlocked),
    followWheel(viewport, track, isBlocked),
  ];
  return () => stops.forEach((stop) => stop());
};

const followDrags = (viewport: HTMLElement, track: MonthTrack, isBlocked: () => boolean) => {
  let drag: Drag | undefined;
  let swallowsClick = false;

  const begin = (event: PointerEvent) => {
    // One pointer at a time: a second finger is ignored until the first has gone.
    if (drag || isBlocked() || (event.pointerType === 'mouse' && event.button !== 0)) return;
    swallowsClick = false;
    // Has to come before the offset is read: a slide that is caught leaves the track between two
    // months, and the drag goes on from there.
    track.interrupt();
    const { pointerId: pointer, clientX: x, clientY: y } = event;
    drag = { pointer, x, y, base: track.offset, samples: [] };
  };

  const move = (event: PointerEvent) => {
    if (event.pointerId !== drag?.pointer) return;
    const [dx, dy] = [event.clientX - drag.x, event.clientY - drag.y];
    if (!drag.axis) {
      if (Math.max(Math.abs(dx), Math.abs(dy)) < AXIS_DISTANCE) return;
      // 3 px across are still undecided, 5 across and 2 down turn the month. An exact diagonal
      // counts as vertical.
      drag.axis = Math.abs(dx) > Math.abs(dy) ? 'x' : 'y';
      if (drag.axis === 'x') viewport.setPointerCapture(event.pointerId);
    }
    if (drag.axis !== 'x') return;
    // A sheet around it would begin to follow, too.
    event.stopPropagation();
    track.drag(drag.base + dx);
    // The offset as shown, with its limits and resistance, not the way of the pointer.
    drag.samples.push({ time: event.timeStamp, offset: track.offset });
  };

  const end = (event: PointerEvent) => {
    if (event.pointerId !== drag?.pointer) return;
    const { axis, samples } = drag;
    drag = undefined;
    swallowsClick = axis === 'x';
    // A cancelled drag settles on the shown month. So does a mere press, which may have caught a
    // slide halfway.
    if (axis === 'x' && event.type === 'pointerup') track.release(samples);
    else track.settle(0);
  };

  const keepPage = (event: TouchEvent) => {
    if (drag?.axis === 'x') event.preventDefault();
  };

  // The click after a drag would pick the day under the pointer, so it is stopped in the capture
  // phase, before the day gets it. A click by the keyboard has detail 0 and passes.
  const swallowClick = (event: MouseEvent) => {
    const isByKeyboard = event.detail === 0;
    if (!swallowsClick || isByKeyboard) return;
    swallowsClick = false;
    event.preventDefault();
    event.stopPropagation();
  };

  return [
    on(viewport, 'pointerdown', begin),
    on(viewport, 'pointermove', move),
    on(viewport, 'pointerup', end),
    on(viewport, 'pointercancel', end),
    on(viewport, 'touchmove', keepPage, { passive: false }),
    on(viewport, 'click', swallowClick, { capture: true }),
  ];
};

/** A trackpad goes on sending long after the fingers have left it: that must not turn a month more. */
const followWheel = (viewport: HTMLElement, track: MonthTrack, isBlocked: () => boolean) => {
  // The distance is the full way rolled, while the track's own offset is limited.
  let gesture: { distance: number; readonly samples: SwipeSample[] } | undefined;
  let restsUntil = 0;
  let idle: ReturnType<typeof setTimeout> | undefined;

  const finish = () => {
    const { samples } = gesture!;
    gesture = undefined;
    restsUntil = performance.now() + WHEEL_COOLDOWN_MS;
    track.release(samples);
  };

  const turn = (event: WheelEvent) => {
    const isInLines = event.deltaMode === WheelEvent.DOM_DELTA_LINE;
    const delta = event.deltaX * (isInLines ? WHEEL_LINE_PX : 1);
    if (isBlocked() || Math.abs(event.deltaX) <= Math.abs(event.deltaY)) return;
    event.preventDefault();
    // Each late event prolongs the rest: a gesture that ends at 1000 ms rests until 1160, and an
    // event at 1100 moves that to 1260.
    if (event.timeStamp < restsUntil) {
      restsUntil = event.timeStamp + WHEEL_COOLDOWN_MS;
      return;
    }
    if (!gesture) {
      track.interrupt();
      gesture = { distance: track.offset, samples: [] };
    }
    // Rolling to the right gives a positive delta and moves the pages to the left, which is
    // forward.
    gesture.distance -= delta;
    track.drag(gesture.distance);
    gesture.samples.push({ time: event.timeStamp, offset: track.offset });
    clearTimeout(idle);
    idle = setTimeout(finish, WHEEL_IDLE_MS);
  };

  const stop = on(viewport, 'wheel', turn, { passive: false });
  // A timer left running would still release the track after the listener is gone.
  return () => {
    stop();
    clearTimeout(idle);
  };
};
