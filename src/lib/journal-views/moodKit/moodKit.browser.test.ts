/*
 * Tries the mood faces by keyboard, then the resting and waking of the breathing rings. The ring
 * tests share `root` and `stop`, which are set up anew before each test, and drive the idle time
 * by hand. A state that hangs on the door's attribute is waited for, because a MutationObserver
 * reports only after the current code has run.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { createCover } from '#lib/shell/overlay/covers.ts';
import { findBreatheAnimations, pauseAmbientWhenIdle } from './ambientMotion.ts';
import MoodKit from './MoodKit.svelte';

test('arrows look around, Space and Enter choose, and the checked face reports no mood', async () => {
  const onPick = vi.fn();
  const { container } = await render(MoodKit, { value: 4, onPick });
  const focused = () => (document.activeElement as HTMLElement).dataset.mood;
  const face = (mood: number) => container.querySelector<HTMLElement>(`[data-mood="${mood}"]`)!;

  await userEvent.tab();
  expect(focused()).toBe('4');
  await userEvent.keyboard('{ArrowRight}{ArrowRight}');
  expect(focused()).toBe('1');
  expect(onPick).not.toHaveBeenCalled();

  await userEvent.keyboard(' ');
  expect(onPick.mock.calls).toEqual([[1]]);
  // The mock feeds nothing back, so 4 stays the checked face: Space on it reports nothing, while
  // Enter takes the mood back as null.
  face(4).focus();
  await userEvent.keyboard(' ');
  expect(onPick).toHaveBeenCalledTimes(1);
  await userEvent.keyboard('{Enter}');
  expect(onPick).toHaveBeenLastCalledWith(null);
});

/** A breath as long as the app's, but rings that finish theirs within the test. */
const BREATH_MS = 7000;
const RING_MS = 40;

let root: HTMLElement;
let stop: () => void;

beforeEach(() => {
  // CSS animations aren't faked and run in real time, so the idle time can jump by seconds while
  // the rings really finish.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const door = document.createElement('div');
  door.dataset.retainedDoor = '';
  door.dataset.retainedActive = '';
  door.innerHTML = `
    <style>@keyframes breathe { 50% { scale: 1.1 } }</style>
    <div data-home-ambient="running"><div data-flag-sun>
      <i style="animation: breathe ${RING_MS}ms 10ms infinite"></i>
      <i style="animation: breathe ${RING_MS}ms 30ms infinite"></i>
    </div></div>`;
  document.body.append(door);
  root = door.querySelector('[data-home-ambient]')!;
  stop = pauseAmbientWhenIdle(root);
});
// The attachment listens on the document, so without `stop` it would still hear the touches of the
// next test.
afterEach(() => {
  stop();
  root.parentElement!.remove();
  vi.useRealTimers();
});

const state = () => root.dataset.homeAmbient;
const touch = () => document.dispatchEvent(new Event('pointerdown'));

test('the rings end their breath when nobody is there, and start together again', async () => {
  const rings = findBreatheAnimations(root);
  expect(rings).toHaveLength(2);
  // The timer set at 0 fires at 7000, finds the touch of 6000 and waits another 6000. The screen
  // therefore still runs at 12999 and rests at 13000.
  vi.advanceTimersByTime(BREATH_MS - 1000);
  touch();
  vi.advanceTimersByTime(BREATH_MS - 1);
  expect(state()).toBe('running');

  vi.advanceTimersByTime(1);
  expect(state()).toBe('still');
  // An endless animation never finishes, so this resolves only because the rings were cut to the
  // breath they were in.
  await Promise.all(rings.map(({ finished }) => finished));

  touch();
  expect(state()).toBe('running');
  expect(rings.map(({ playState }) => playState)).toEqual(['running', 'running']);
  // Their delays are 10 and 30 ms; both restart at the smaller one, 10.
  expect(rings[0].currentTime).toBe(rings[1].currentTime);
});

test('a tab that is put away rests at once, and a covered one is left as it is', async () => {
  const door = root.parentElement!;
  door.removeAttribute('data-retained-active');
  await vi.waitFor(() => expect(state()).toBe('still'));
  touch();
  expect(state()).toBe('still');
  door.dataset.retainedActive = '';
  await vi.waitFor(() => expect(state()).toBe('running'));

  const cover = createCover([door]);
  cover.cover();
  // Covering stopped the idle timer, so even two breaths change nothing. Uncovering counts as
  // activity and starts a full breath again.
  vi.advanceTimersByTime(2 * BREATH_MS);
  expect(state()).toBe('running');
  cover.uncover();
  vi.advanceTimersByTime(BREATH_MS);
  expect(state()).toBe('still');
});
