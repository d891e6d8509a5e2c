/*
 * Checks in a real browser that a field's paint, question and answer follow one moving edge, and
 * that a screen can take over from a view transition that was cut off. The tracker writes its
 * variables on the field's parent, here `host`, so the movement is found among the host's own
 * animations. Tests hold that movement still and set its time by hand instead of racing the clock.
 * The motion setting on the root element outlives a test and is set anew before each.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { trackFieldBlind } from './fieldBlind.ts';
import {
  animateFromCapturedState,
  captureOpenTransition,
  takeCapturedOpenState,
} from './openState.ts';

const root = document.documentElement;
let host: HTMLElement;
const find = (selector: string) => host.querySelector<HTMLElement>(selector)!;
const bottom = (selector: string) => Math.round(find(selector).getBoundingClientRect().bottom);
const nextFrame = () => new Promise(requestAnimationFrame);

/** Answers with the edge's next movement, held still: a busy machine would skip its frames. */
const transitionStart = async () => {
  // Call this before the change that sets off the movement, and await it afterwards; otherwise the
  // event may be missed.
  await new Promise((begun) => host.addEventListener('transitionrun', begun, { once: true }));
  const [movement] = host.getAnimations();
  movement.pause();
  return movement;
};

beforeEach(() => {
  root.dataset.a11yMotion = 'normal';
  host = document.createElement('div');
  host.style.cssText = 'position: fixed; inset: 0';
  host.innerHTML = `
    <div class="step-field" style="position: relative; display: grid; align-items: end">
      <div class="step-field-paint" data-flag-sun style="position: absolute"><i></i><i></i></div>
      <p class="step-field-ask" style="height: 100px">Question</p>
    </div>
    <p class="step-field-below" style="height: 10px">Answer</p>`;
  document.body.append(host);
});
afterEach(() => host.remove());

test('paint, question and answer share one moving edge', async () => {
  const stop = trackFieldBlind()(find('.step-field'));
  // The answer is 10 px high, so its bottom less 10 is its upper side, which should lie on the
  // edge.
  const edges = () => [
    bottom('.step-field-paint'),
    bottom('.step-field-ask'),
    bottom('.step-field-below') - 10,
  ];
  // Gives the observer time to report the first height, which is placed without gliding.
  await nextFrame();
  await nextFrame();
  expect(edges()).toEqual([100, 100, 100]);

  const started = transitionStart();
  find('.step-field-ask').style.height = '200px';
  const movement = await started;
  const end = Number(movement.effect!.getComputedTiming().endTime);
  // Goes through the movement in steps of 5 %, from its start to 95 %. A set of size 1 means that
  // all three edges agree at that moment.
  const seen = Array.from({ length: 20 }, (_, step) => {
    movement.currentTime = (end * step) / 20;
    expect(new Set(edges()).size).toBe(1);
    return edges()[0];
  });
  // Starts at the old height and doesn't jump: after 5 % of the time the edge is still short of
  // 190.
  expect([seen[0], seen[1] < 190]).toEqual([100, true]);
  // It runs a little past its end.
  expect(Math.max(...seen)).toBeGreaterThan(200);
  movement.finish();
  expect(edges()).toEqual([200, 200, 200]);

  stop();
  // Only the host's own style is left. The browser has written it anew, hence `0px` and the last
  // semicolon.
  expect(host.getAttribute('style')).toBe('position: fixed; inset: 0px;');
});

// The field is 100 px high, but its edge is first placed at 300 and glides from there.
test('a field can come from another height, and stands at once without motion', async () => {
  const started = transitionStart();
  trackFieldBlind({ from: 300 })(find('.step-field'));
  const movement = await started;
  movement.currentTime = 0;
  expect(bottom('.step-field-paint')).toBe(300);
  movement.play();
  await expect.poll(() => bottom('.step-field-paint')).toBe(100);

  root.dataset.a11yMotion = 'reduce';
  find('.step-field-ask').style.height = '50px';
  const seen = new Set<number>();
  // Collects what each frame shows until the new height turns up. Apart from the old 100, nothing
  // but 50 may have been seen, so there was no step between.
  while (!seen.has(50)) {
    await nextFrame();
    seen.add(bottom('.step-field-paint'));
  }
  expect([...seen].filter((edge) => edge !== 100)).toEqual([50]);
});

test('a lock on the way into the app goes on from what was to be seen, once', async () => {
  captureOpenTransition();
  // With no opening under way, there is nothing to take.
  expect(takeCapturedOpenState()).toBeUndefined();

  find('.step-field').style.viewTransitionName = 'field';
  find('i').style.cssText =
    'display: block; width: 9px; height: 9px; view-transition-name: sun-a-0';
  // Stops the browser's own animations and pins a ring at a quarter of its size and the field at
  // 80 px, so the captured numbers are known beforehand.
  const style = document.createElement('style');
  style.textContent = `::view-transition-old(sun-a-0) { animation: none; scale: 0.25 }
    ::view-transition-group(field) { animation: none; height: 80px }`;
  document.head.append(style);
  const transition = document.startViewTransition(() => {});
  // The pseudo-elements that are measured exist only once the transition is ready.
  await transition.ready;
  root.dataset.nav = 'open';
  // Must come before `skipTransition`, which removes the pseudo-elements and what could be read
  // from them.
  captureOpenTransition();
  delete root.dataset.nav;
  transition.skipTransition();
  style.remove();

  const state = takeCapturedOpenState()!;
  // The edge is the pinned height, and ring 0 has the pinned scale.
  expect(state).toEqual({ edge: 80, page: 1, rings: new Map([[0, 0.25]]) });
  // Taking the state uses it up, so a second screen can't start from it again.
  expect(takeCapturedOpenState()).toBeUndefined();
  // The page is set to half, because a fade that starts at 1 couldn't be told from none. Both
  // styles are read at once, while the animations are still at their start.
  animateFromCapturedState(host, { ...state, page: 0.5 });
  expect(getComputedStyle(find('i')).scale).toBe('0.25');
  expect(getComputedStyle(find('.step-field-below')).opacity).toBe('0.5');
});
