/*
 * Mounts a face in a real browser, hands its container to the manager and watches the play state
 * and clock of its CSS animations. The manager adopts them a frame later, so the tests poll for
 * the first pause before they go on. Each test calls the returned stop function, which ends the
 * observers and timers.
 */
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { createCover } from '#lib/shell/overlay/covers.ts';
import MoodFace from './MoodFace.svelte';
import { manageMoodFaceAnimations } from './moodFaceAnimations.ts';

beforeEach(() => {
  document.documentElement.dataset.a11yMotion = 'normal';
});

/**
 * Looks the animations up before the manager starts. Step 2 has the second rhythm of
 * MOOD_FACE_CYCLES: 14.1 / 3 = 4.7 s for a blink, after a delay of 5.2 s.
 */
const setUp = async (properties: { gaze?: number } = {}) => {
  const screen = await render(MoodFace, { step: 2, alive: true, ...properties });
  const { container } = screen;
  const find = (name: string) =>
    container
      .getAnimations({ subtree: true })
      .find((animation) => (animation as CSSAnimation).animationName === name)!;
  const [glance, blink] = [find('face-glance'), find('face-blink')];
  return { ...screen, glance, blink, stop: manageMoodFaceAnimations(container) };
};
const seconds = (animation: Animation) => Number(animation.currentTime) / 1000;
const soon = { timeout: 1000, interval: 5 };

test('a face stands still until something in it changes, then keeps its own rhythm', async () => {
  const { blink, stop } = await setUp();
  await expect.poll(() => blink.playState, soon).toBe('paused');
  stop();

  // The first blink begins at 92 % of its 4.7 s, after a delay of 5.2 s.
  const begins = 5200 + 0.92 * 4700;
  const { blink: next, stop: stopNext } = await setUp();
  // Moves the clock to 9224 ms, 300 ms before the blink at 9524 ms. This must happen before the
  // adoption, which takes the start time over as origin.
  next.startTime = Number(document.timeline.currentTime) - (begins - 300);
  await expect.poll(() => next.playState, soon).toBe('paused');
  await expect.poll(() => next.playState, soon).toBe('running');
  // The window opens 40 ms before the blink; 5 ms more are slack. The upper bound leaves room for
  // late timers and polls.
  expect(seconds(next)).toBeGreaterThan((begins - 45) / 1000);
  expect(seconds(next)).toBeLessThan((begins + 200) / 1000);
  stopNext();
});

test('under a cover a face stops, and goes on from there', async () => {
  const { container, glance, blink, stop } = await setUp();
  await expect.poll(() => blink.playState, soon).toBe('paused');
  const cover = createCover([container]);
  cover.cover();
  const stoodAt = [seconds(glance), seconds(blink)];
  await new Promise((resolve) => setTimeout(resolve, 150));
  expect([seconds(glance), seconds(blink)]).toEqual(stoodAt);
  cover.uncover();
  // One decimal allows a difference below 50 ms, so the 150 ms under the cover would show.
  expect(seconds(glance)).toBeCloseTo(stoodAt[0], 1);
  stop();
});

test('on a still Today screen a face comes to rest, until the screen lives again', async () => {
  const { container, blink, stop } = await setUp();
  // Comes before the first discovery frame, so this manager has adopted nothing. The attribute
  // must be set before the next one starts, because each face looks for its host once, when its
  // manager is made.
  stop();
  container.dataset.homeAmbient = 'still';
  const stopResting = manageMoodFaceAnimations(container);
  await expect.poll(() => blink.playState, soon).toBe('paused');
  const restedAt = seconds(blink);
  await new Promise((resolve) => setTimeout(resolve, 200));
  container.dataset.homeAmbient = 'running';
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(seconds(blink)).toBeCloseTo(restedAt, 1);
  stopResting();
});
