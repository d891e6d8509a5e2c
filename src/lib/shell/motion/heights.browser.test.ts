/*
 * Checks in a real browser how blocks follow their content's height, and how long entrances,
 * reveals and sheets take. Many tests run on real frames and timers, so they use loose bounds on
 * the way and exact numbers at rest; the arrival test replaces the clock. State on the root
 * element is shared: the motion setting is set anew before each test, but a test that overrides
 * durations there has to remove them itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { endArrival, replayAnimations, startArrival, arrivalDuration } from './arrival.ts';
import {
  animateFromHeight,
  animateHeightChanges,
  animateHeightOnUpdate,
} from './heightFollowing.ts';
import { revealHeight } from './heights.ts';
import { settleReturningAnimations } from './pageReturn.ts';
import { getCrossfadeDuration, getMotionDuration } from './tokens.ts';
import { fieldPartTransition, sheetTravelDistance, wipeReveal } from './transitions.ts';

const root = document.documentElement;
let host: HTMLElement;
const find = (selector: string) => host.querySelector<HTMLElement>(selector)!;
const heightOf = (element: Element) => element.getBoundingClientRect().height;
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
const nextFrame = () => new Promise(requestAnimationFrame);

beforeEach(() => {
  root.dataset.a11yMotion = 'normal';
  host = document.createElement('div');
  document.body.append(host);
});
afterEach(() => host.remove());

/**
 * Puts the markup in place and starts following. The height is first measured after a frame and a
 * timeout, hence the wait: a change made earlier would be taken for the starting height and not be
 * animated.
 */
const follow = async (html: string) => {
  host.innerHTML = html;
  const [block, content] = [find('.block'), find('.content')];
  const stop = animateHeightChanges(block);
  await nextFrame();
  await wait(40);
  const resize = (height: number) => {
    content.style.height = `${height}px`;
    return nextFrame();
  };
  return { block, stop, resize };
};
const BLOCK = '<div class="block"><div class="content" style="height: 100px"></div></div>';

test('a block follows its content, and goes on from where it is when that changes again', async () => {
  const { block, stop, resize } = await follow(BLOCK);
  await resize(200);
  // Size observers report after the frame's callbacks, so a movement set off by a resize shows
  // from the following frame on.
  await nextFrame();
  expect(heightOf(block)).toBeLessThan(190);
  await wait(80);
  const reached = heightOf(block);
  await resize(400);
  await nextFrame();
  // The second change starts from the height shown at that moment, not from 100 or 200.
  expect(heightOf(block)).toBeGreaterThanOrEqual(reached);
  expect(heightOf(block)).toBeLessThan(390);
  await expect.poll(() => heightOf(block)).toBe(400);
  expect(block.getAnimations()).toEqual([]);

  // A change of 0.6 px is under the threshold of 1 px and is taken over without a movement.
  await resize(400.6);
  expect(block.getAnimations()).toEqual([]);
  await resize(50);
  await nextFrame();
  // Stopping midway cancels the animation that holds the height, so the block is at its natural 50
  // px at once.
  stop?.();
  expect(heightOf(block)).toBe(50);
});

// Only the part inside the window is animated, so the movement ends at the window's edge. The full
// 3000 px stand as soon as the animation is removed.
test('a block that grows far beyond the window is there in time', async () => {
  const { block, resize } = await follow(BLOCK);
  await resize(3000);
  await wait(2 * getMotionDuration('--dur-med'));
  expect(heightOf(block)).toBe(3000);
});

test('what happens below the window isn’t shown, nor what a kept tab did meanwhile', async () => {
  // The block begins 3000 px down, so its visible part is 0 before and after, and there is nothing
  // to animate.
  const far = await follow(`<div style="height: 3000px"></div>${BLOCK}`);
  await far.resize(200);
  expect(far.block.getAnimations()).toEqual([]);
  far.stop?.();

  const kept = await follow(`<div data-retained-door>${BLOCK}</div>`);
  await kept.resize(200);
  // The tab becomes active here. The first change afterwards only brings the known height up to
  // date; the one to 200 is animated.
  find('[data-retained-door]').dataset.retainedActive = '';
  await kept.resize(300);
  expect(kept.block.getAnimations()).toEqual([]);
  await kept.resize(200);
  expect(kept.block.getAnimations()).toHaveLength(1);
  kept.stop?.();
});

test('a list keeps its place while something at its end shrinks', async () => {
  root.dataset.a11yMotion = 'slow';
  // With 20 s the movement hardly advances during the checks, so the scroll position can be read
  // in peace.
  root.style.setProperty('--dur-med', '20s');
  const { block, resize, stop } = await follow(
    `<div class="list" style="height: 200px; overflow: auto">
      <div style="height: 300px"></div>${BLOCK}
    </div>`,
  );
  // The very end of the list: 300 + 100 px of content in a height of 200.
  find('.list').scrollTop = 200;
  await nextFrame();
  await resize(40);
  await nextFrame();
  // The content is now 40 px high, which would allow only 140. The animated height still holds the
  // space, and the position the browser had cut is put back.
  expect(find('.list').scrollTop).toBeGreaterThan(190);
  block.getAnimations()[0].finish();
  // Once the movement is over the space is gone, and the list rests at its new end: 340 - 200 =
  // 140.
  await expect.poll(() => find('.list').scrollTop).toBe(140);
  stop?.();
  // The root outlives the host that is removed after each test, so the 20 s would slow down later
  // tests.
  root.removeAttribute('style');
});

test('two movements of one block leave no styles behind, and a signal ends them', async () => {
  host.innerHTML = '<div class="block" style="display: grid; overflow: auto">Text</div>';
  const block = find('.block');
  const style = block.getAttribute('style');
  const stop = new AbortController();
  // Would last a minute; only the signal can end it in time. The second one ends by itself and
  // must not take the first with it.
  const first = animateFromHeight(block, 0, 60_000, { signal: stop.signal });
  const second = animateFromHeight(block, 10, 20);
  expect(getComputedStyle(block).overflow).toBe('clip');
  await second;
  stop.abort();
  await first;
  // A signal that was aborted beforehand fires no event any more, so it has to be looked at
  // directly. Otherwise this would wait for a minute.
  await animateFromHeight(block, 0, 60_000, { signal: AbortSignal.abort() });
  expect(block.getAttribute('style')).toBe(style);
  expect(block.getAnimations()).toEqual([]);
});

test('a swapped text takes its new height from where the old one stood', async () => {
  host.innerHTML = '<p style="overflow: visible">One line</p>';
  const text = find('p');
  const line = heightOf(text);
  const { update } = animateHeightOnUpdate(text);
  for (const lines of ['One<br>Two<br>Three', 'One<br>Two']) {
    const before = heightOf(text);
    // Call it before the text changes: it notes the old height at once and measures the new one in
    // a microtask, when the text has been swapped.
    update();
    text.innerHTML = lines;
    await Promise.resolve();
    expect(heightOf(text)).toBeCloseTo(before, 0);
    // Shorter than the movement, so the second swap comes midway and must start from the height
    // then shown.
    await wait(60);
  }
  await expect.poll(() => getComputedStyle(text).overflow).toBe('visible');
  expect(heightOf(text)).toBe(2 * line);
});

test('a block grows from nothing to its full height, as far as it can be seen', () => {
  host.innerHTML = `<div class="block" style="height: ${2 * innerHeight}px; padding: 10px"></div>`;
  const heightAt = (t: number, params?: Parameters<typeof revealHeight>[1]) => {
    // Calls the transition's `css` by hand. The pattern wants white space before `height`, so a
    // property such as `min-height` isn't picked up.
    const css = revealHeight(find('.block'), params).css!(t, 1 - t);
    return parseFloat(/\sheight: ([\d.]+)px/.exec(css)![1]);
  };
  // Half of twice the window's height is one window. With `onScreen` only the visible part counts,
  // so halfway is at most about half a window, yet the end is the full height.
  expect(heightAt(0.5)).toBeCloseTo(innerHeight, 0);
  expect(heightAt(0.5, { onScreen: true })).toBeLessThan(innerHeight / 2 + 1);
  expect(heightAt(1, { onScreen: true })).toBe(2 * innerHeight);
  host.style.marginTop = '200vh';
  expect(revealHeight(find('.block'), { belowFold: true }).duration).toBe(0);
});

test('without motion nothing takes time but a fade', () => {
  root.dataset.a11yMotion = 'reduce';
  expect(getMotionDuration('--dur-slow')).toBe(0);
  // A crossfade moves nothing, so it keeps its 120 ms when motion is reduced.
  expect(getCrossfadeDuration()).toBe(120);
  expect(wipeReveal(host).duration).toBe(0);
  expect(revealHeight(host).duration).toBe(0);
  expect(revealHeight(host, { crossfade: true }).duration).toBe(120);
});

test('the style sheet sets the times, in whatever unit', () => {
  root.dataset.a11yMotion = 'other-units';
  // Seconds become milliseconds, a bare number is read as milliseconds, and a word that is no time
  // falls back to 260.
  for (const [token, time] of [
    ['fast', '.2s'],
    ['med', '90ms'],
    ['slow', '120'],
    ['press', 'soon'],
  ]) {
    root.style.setProperty(`--dur-${token}`, time);
  }
  const times = (['--dur-fast', '--dur-med', '--dur-slow', '--dur-press'] as const).map(
    getMotionDuration,
  );
  // Comes before the check, so that a failure doesn't leave these times on the root for other
  // tests.
  root.removeAttribute('style');
  expect(times).toEqual([200, 90, 120, 260]);
});

test('a sheet travels until it is out of sight', () => {
  const place = (height: number) => {
    host.innerHTML = `<div style="position: fixed; height: ${height}px; top: ${innerHeight - 200}px"></div>`;
    return sheetTravelDistance(find('div'));
  };
  // The window ends 200 px below the sheet's top. A sheet of 300 px travels its own height, one of
  // 100 px the 200 px to the window's edge.
  expect([place(300), place(100)]).toEqual([300, 200]);
});

test('a part that leaves half faded goes on from there', () => {
  host.style.opacity = '0.5';
  const { css } = fieldPartTransition(host, {}, { direction: 'out' });
  // When leaving, `t` runs from 1 to 0. The opacity is the lower of `t` and the 0.5 it had, so it
  // never brightens and begins to fall once `t` is below 0.5.
  expect([1, 0.5, 0.25, 0].map((t) => css!(t, 1 - t))).toEqual([
    'opacity: 0.5;',
    'opacity: 0.5;',
    'opacity: 0.25;',
    'opacity: 0;',
  ]);
  host.removeAttribute('style');
});

test('what starts late in a screen’s arrival is shortened to end with it', () => {
  const now = vi.spyOn(performance, 'now').mockReturnValue(1000);
  startArrival();
  now.mockReturnValue(1080);
  // 80 ms of the arrival have passed, so 380 - 80 = 300 are left.
  expect(arrivalDuration('--dur-slow')).toBe(300);
  now.mockReturnValue(1330);
  // After 330 ms only 50 would be left; the duration doesn't go below 150. Once the arrival has
  // ended, the full 380 apply again.
  expect(arrivalDuration('--dur-slow')).toBe(150);
  endArrival();
  expect(arrivalDuration('--dur-slow')).toBe(380);
  // The clock is shared with all other code on the page and would stand still for later tests.
  now.mockRestore();
});

test('entrances play again, but not in a tab that was left meanwhile', async () => {
  const replay = async () => {
    // Lasts a minute, so within the 80 ms it can't end by itself; `idle` means that it was
    // cancelled.
    const animation = host.animate({ opacity: [0, 1] }, 60_000);
    replayAnimations(host, [animation]);
    await wait(80);
    return animation.playState;
  };
  expect(await replay()).toBe('running');
  // Marks the host as a kept tab without making it the active one.
  host.dataset.retainedDoor = '';
  expect(await replay()).toBe('idle');
});

test('a page that the browser brings back doesn’t enter again', async () => {
  host.innerHTML = `<style>
      @keyframes come { from { opacity: 0 } }
      b { animation: come 60s } i { animation: come 60s infinite }
    </style>
    <b>Text</b><i>Sun</i><div role="dialog"><b>Question</b></div>`;
  const states = () => host.getAnimations({ subtree: true }).map(({ playState }) => playState);
  expect(states()).toHaveLength(3);
  const done = vi.fn();
  settleReturningAnimations(host, done);
  await nextFrame();
  await nextFrame();
  // One of the three has been settled and is no longer listed. An endless animation has no end to
  // jump to, and a question in a dialog is still to be seen coming.
  expect(states()).toEqual(['running', 'running']);
  expect(done).not.toHaveBeenCalled();
  // `done` is called later, after the frames checked above, and only once.
  await expect.poll(() => done.mock.calls.length).toBe(1);
});
