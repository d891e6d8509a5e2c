/*
 * Checks that a tap which meets the picture of an animated page is made again on what lies below,
 * and no other. Tests show one element, whose clicks a shared mock counts, and start the listening
 * before they tap. Two of them click through `userEvent`; the others send pointer events straight
 * to the root element, which stands for the picture, so they need no animation.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { replayTapAfterGesture } from './replayTap.ts';

const onclick = vi.fn();

afterEach(() => {
  onclick.mockReset();
  document.body.replaceChildren();
  document.head.querySelector('[data-test]')?.remove();
});

const show = (html: string) => {
  document.body.innerHTML = html;
  document.body.firstElementChild!.addEventListener('click', onclick);
  return document.body.firstElementChild as HTMLElement;
};

/** The page stands still as a picture until the result is called. */
const animatePage = async () => {
  const style = document.createElement('style');
  style.dataset.test = '';
  style.textContent = '::view-transition-group(root) { animation-duration: 60s }';
  document.head.append(style);
  const transition = document.startViewTransition();
  await transition.ready;
  return async () => {
    transition.skipTransition();
    await transition.finished;
  };
};

test('a tap on the moving page reaches its button once, when the page is back', async () => {
  const button = show('<button>Dark</button>');
  const end = await animatePage();
  const taps = replayTapAfterGesture();
  // `force` lets the click go ahead although the picture covers the button.
  await userEvent.click(button, { force: true });
  expect(onclick).not.toHaveBeenCalled();
  await end();
  taps.finish();
  expect(onclick).toHaveBeenCalledTimes(1);
  expect(document.activeElement).toBe(button);
});

test('a tap that came through is not made again', async () => {
  const button = show('<button>Dark</button>');
  const taps = replayTapAfterGesture();
  // The press has the button as its target, not the root element, so nothing is kept for `finish`
  // to repeat.
  await userEvent.click(button);
  taps.finish();
  expect(onclick).toHaveBeenCalledTimes(1);
});

const point = (type: string, x: number) =>
  document.documentElement.dispatchEvent(
    new PointerEvent(type, { bubbles: true, isPrimary: true, clientX: x, clientY: 10 }),
  );

// More than 10 px is a drag: from 20 to 20 gives one click, from 20 to 31 is 11 px and gives none.
// `finish` comes while the finger is down, so the tap or the drag completes the work.
test.each([
  ['a finger that is still down is waited for', 20, 1],
  ['a drag is no tap', 31, 0],
])('%s', (_, to, clicks) => {
  const text = show('<p style="height: 40px">Only words</p>');
  const taps = replayTapAfterGesture();
  point('pointerdown', 20);
  taps.finish();
  expect(onclick).not.toHaveBeenCalled();
  point('pointermove', to);
  point('pointerup', to);
  expect(onclick).toHaveBeenCalledTimes(clicks);
  // It listens no longer.
  point('pointerdown', 20);
  point('pointerup', 20);
  expect(onclick).toHaveBeenCalledTimes(clicks);
  expect(text.isConnected).toBe(true);
});

test('on another page the tap is forgotten', () => {
  show('<p style="height: 40px">Only words</p>');
  const address = location.href;
  const taps = replayTapAfterGesture();
  point('pointerdown', 20);
  point('pointerup', 20);
  history.replaceState(history.state, '', '#elsewhere');
  taps.finish();
  // Put back before the check, so that a failure can't leave the changed address behind.
  history.replaceState(history.state, '', address);
  expect(onclick).not.toHaveBeenCalled();
});
