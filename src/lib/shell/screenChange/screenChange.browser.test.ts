/*
 * Runs whole screen changes in the browser and measures the pictures while they move. `beforeEach`
 * builds a small app whose field is 300 px high, and the tests replace its screen through `show`.
 * Most start a change without awaiting it, hold the pictures at a chosen moment with `holdAt`,
 * look, and await the change at the end, because the changes share attributes of the root element
 * and module state.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { timeSecondTaps } from '../../../../test/doubleTap.ts';
import { chromeState } from '../chromeState.svelte.ts';
import { takeCapturedOpenState } from '../motion/openState.ts';
import { reachThroughPictures } from '../pictureTaps.ts';
import { refuseSecondTaps } from '../secondTap.ts';
import { runOpenTransition } from './openTransition.ts';
import { readPicture } from './pictures.ts';
import { moveToRoute } from './routeChange.ts';
import { changeScreen, endChangeForLock, endChangeForOverlay } from './screenChange.ts';

const root = document.documentElement;
const onclick = vi.fn((event: Event) => event.preventDefault());
let app: HTMLElement;

/** A screen whose field is that high. */
const screen = (height: number) => `
  <section class="screen">
    <div data-screen-field style="height: ${height}px">
      <i data-field-blind style="background: red"></i><h1 data-field-part>Title</h1>
    </div>
    <button type="button">${height}</button>
  </section>`;
/**
 * Gives back a function, so that it can be handed over as `show`. It builds new elements: a button
 * found before is gone afterwards, with its listeners.
 */
const show = (height: number) => () => {
  app.querySelector('main')!.innerHTML = screen(height);
};
const button = () => app.querySelector('button')!;

const pictures = () =>
  document
    .getAnimations()
    .filter(({ effect }) =>
      (effect as KeyframeEffect).pseudoElement?.startsWith('::view-transition'),
    );

/** Holds the movement still, so that a busy machine doesn't skip the moment. */
const holdAt = async (time: number) => {
  // The pictures run only once the browser has taken them, so this waits for the first that moves.
  // `currentTime` includes the delay, so at 80 a delayed picture may not have begun.
  const isMoving = () => pictures().some(({ playState }) => playState === 'running');
  await expect.poll(isMoving).toBe(true);
  for (const picture of pictures()) {
    picture.pause();
    picture.currentTime = time;
  }
};
const letGo = () => pictures().forEach((picture) => picture.finish());
const edge = () => Math.round(parseFloat(readPicture('group(field)').height));

beforeEach(() => {
  root.dataset.a11yMotion = 'normal';
  app = document.createElement('div');
  app.innerHTML = `
    <div data-app-column><main data-app-scroll-region>${screen(300)}</main></div>
    <nav data-app-nav style="position: fixed; bottom: 0"><a href="/calendar">Calendar</a></nav>`;
  document.body.append(app);
  onclick.mockClear();
  app.querySelector('a')!.addEventListener('click', onclick);
});
afterEach(() => {
  vi.unstubAllGlobals();
  // Takes away only what a test has laid over the browser's own method, which then shows again.
  Reflect.deleteProperty(document, 'startViewTransition');
  app.remove();
});

test('a second change goes on from where the first one was, and only it cleans up', async () => {
  const first = changeScreen({ motion: 'fade-through', show: show(100) });
  await holdAt(0);
  expect(edge()).toBe(300);
  pictures().forEach((picture) => (picture.currentTime = 80));
  const reached = edge();
  expect(reached).toBeGreaterThan(100);
  expect(reached).toBeLessThan(300);

  // The edge is read as this change is called, while the first still has its pictures, so the new
  // sheet starts at `reached`. The first then ends but is no longer the newest, and leaves the
  // attribute and `screenMoving` alone.
  const second = changeScreen({ motion: 'shared-axis', show: show(200) });
  await first;
  await holdAt(0);
  expect(edge()).toBe(reached);
  expect([root.dataset.nav, chromeState.screenMoving]).toEqual(['shared-axis', true]);

  letGo();
  await second;
  expect([root.dataset.nav, chromeState.screenMoving]).toEqual([undefined, false]);
  expect(app.querySelector('[style*="view-transition"]')).toBeNull();
  expect(button().textContent).toBe('200');
});

const place = (path: string) => ({ url: new URL(path, location.href), route: { id: path } });
const goTo = (path: string) => {
  const step = { from: place('/'), to: place(path), type: 'link', complete: Promise.resolve() };
  return moveToRoute(step, false);
};

test('who turns back on the way ends on the screen that was asked for last', async () => {
  const put: string[] = [];
  const go = async (path: string) => {
    await goTo(path);
    put.push(path);
  };
  // The second move waits for the first and one timer turn more, in which the first pushes its
  // path. So the order holds although both start together.
  await Promise.all([go('/calendar'), go('/')]);
  expect(put).toEqual(['/calendar', '/']);
});

test('between Today and the settings the rings of the flag stay', async () => {
  for (const [path, stay] of [
    ['/settings', true],
    ['/stats', false],
  ] as const) {
    // Comes back when the change calls `show`, not when the movement ends, so the attribute is
    // read on the way.
    await goTo(path);
    expect(root.hasAttribute('data-holds-sun'), path).toBe(stay);
  }
  await expect.poll(() => root.dataset.nav).toBeUndefined();
  expect(root.hasAttribute('data-holds-sun')).toBe(false);
});

test('a lock takes every picture away at once, and the lock screen goes on from there', async () => {
  const opening = runOpenTransition(show(100));
  await holdAt(80);
  // Has to be read first: the lock captures the edge and then skips the change, and no picture is
  // left to measure.
  const reached = edge();
  endChangeForLock();
  expect(edge()).toBeNaN();
  expect(Math.round(takeCapturedOpenState()!.edge!)).toBe(reached);
  await opening;
});

test('a sheet that opens on the way lies above every picture, one that came along keeps them', async () => {
  const change = changeScreen({
    motion: 'shared-axis',
    show() {
      show(100)();
      // It is on the page before the picture of the new screen is taken.
      endChangeForOverlay();
    },
  });
  await holdAt(0);
  expect(edge()).toBe(300);
  // By now the pictures cover the page, so this call skips the change. The one inside `show` came
  // before they were ready and did nothing.
  endChangeForOverlay();
  await change;
  expect(pictures()).toEqual([]);
  expect([root.dataset.nav, button().textContent]).toEqual([undefined, '100']);
});

test('with reduced motion screens only fade', async () => {
  root.dataset.a11yMotion = 'reduce';
  const change = changeScreen({ motion: 'shared-axis', show: show(100) });
  await holdAt(0);
  const moved = pictures().flatMap(({ effect }) =>
    effect instanceof KeyframeEffect && effect.pseudoElement?.match(/(old|new)\(screen\)/)
      ? effect.getKeyframes().flatMap((frame) => Object.keys(frame))
      : [],
  );
  expect(moved).toContain('opacity');
  expect(moved).not.toContain('translate');
  expect(moved).not.toContain('transform');
  // With reduced motion the field gets no name of its own, so its group has no height in pixels.
  expect(readPicture('group(field)').height).toBe('auto');
  letGo();
  await change;
});

test('a press on the way ends it, and reaches what lies there once', async () => {
  const stops = [reachThroughPictures(), refuseSecondTaps()];
  const change = changeScreen({ motion: 'fade-through', show: show(100) });
  await holdAt(80);
  button().addEventListener('click', onclick);
  await userEvent.click(button(), { force: true });
  await change;
  expect(onclick).toHaveBeenCalledTimes(1);
  expect(document.activeElement).toBe(button());
  stops.forEach((stop) => stop());
});

test('the second tap of a double tap does nothing on the new screen', async () => {
  const taps = timeSecondTaps(200);
  const stops = [reachThroughPictures(), refuseSecondTaps(), taps.stop];
  let change: Promise<void> | undefined;
  button().addEventListener('click', () => {
    // As high as the screen before, so the new button stands where the first tap fell and the
    // second would hit it.
    change = changeScreen({ motion: 'fade-through', show: show(300) });
  });
  await userEvent.click(button());
  await holdAt(80);
  button().addEventListener('click', onclick);
  await taps.tapAgain(button(), { force: true });
  await change;
  expect(onclick).not.toHaveBeenCalled();
  stops.forEach((stop) => stop());
});

test('where the browser takes no pictures, the journal just opens', async () => {
  // Hides the method, so that `canMoveScreens` says no and `commit` runs without a change.
  // `configurable` lets `afterEach` delete it.
  Object.defineProperty(document, 'startViewTransition', { value: undefined, configurable: true });
  await runOpenTransition(show(100));
  expect(button().textContent).toBe('100');
});

test('what fails while the journal opens is told', async () => {
  const opening = runOpenTransition(() => Promise.reject(new Error('no journal')));
  await expect(opening).rejects.toThrow('no journal');
  // `changeScreen` cleans up before it passes the error on, so the attribute is gone when the
  // rejection arrives.
  expect(root.dataset.nav).toBeUndefined();
});
