/*
 * Opens a sheet from a button on a test stage and works it as a person would, with keys, the Back
 * button, clicks and made-up pointer events. The tests look at the page from outside: where the
 * focus is, whether `main` or the sheet is inert, what the history entry holds and how far the
 * sheet has been moved. A sheet stays in the document while it leaves, so `inert` tells a leaving
 * sheet from an open one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import OverlayStage from './OverlayStage.test.svelte';

const root = document.documentElement;
const find = <Found extends HTMLElement>(selector: string) =>
  document.querySelector<Found>(selector);
const sheet = () => find('[data-sheet]');
const focused = () => document.activeElement;
/**
 * A number while a sheet has its own history entry, undefined otherwise.
 */
const overlayEntry = () => history.state?.['tavelind:overlay'] as number | undefined;

beforeEach(() => {
  // One test below turns motion off on the same root element, so it is set anew each time.
  root.dataset.a11yMotion = 'normal';
  // Pointers made up by a test can't be captured.
  vi.spyOn(Element.prototype, 'setPointerCapture').mockReturnValue();
});

const openSheet = async (props = {}) => {
  const screen = await render(OverlayStage, props);
  await screen.getByRole('button', { name: 'Open' }).click();
  // Keys pressed before the focus is inside would go to the page behind.
  await expect.poll(() => sheet()?.contains(focused())).toBe(true);
  return screen;
};

const type = async (text: string) => {
  await userEvent.fill(find('[data-sheet] input')!, text);
};

test('the sheet takes the focus without the keyboard, keeps it, and gives it back', async () => {
  await openSheet();
  // The sheet itself has the focus and not its text field, which would bring up a keyboard on a
  // touch screen.
  expect(focused()).toBe(sheet());
  expect(find('main')!.inert).toBe(true);
  expect(find('main')!.style.overflow).toBe('hidden');

  const stops = [];
  for (let step = 0; step < 4; step += 1) {
    await userEvent.keyboard('{Tab}');
    stops.push(focused()!.tagName + (focused() as HTMLInputElement).type);
  }
  // Three stops, and the fourth Tab is back at the first: the focus goes round inside the sheet.
  expect(stops).toEqual(['INPUTtext', 'INPUTcheckbox', 'BUTTONsubmit', 'INPUTtext']);
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(focused()!.textContent).toBe('Save');

  await userEvent.keyboard('{Escape}');
  // The focus returns only once the sheet has gone, so this poll also waits for the closing.
  await expect.poll(() => focused()?.textContent).toBe('Open');
  expect(sheet()).toBeNull();
  expect(find('main')!.inert).toBe(false);
  expect(find('main')!.style.overflow).toBe('auto');
});

test('Back closes the sheet, and leaves no step of its own behind', async () => {
  const { href } = location;
  await openSheet();
  expect(overlayEntry()).toBeGreaterThan(0);
  history.back();
  await expect.poll(sheet).toBeNull();
  await expect.poll(overlayEntry).toBeUndefined();
  // The entry for the sheet has the same address, so going back over it doesn't change the page.
  expect(location.href).toBe(href);
});

test('what nobody has changed closes at once, and typed text only after a question', async () => {
  const onClose = vi.fn();
  await openSheet({ onClose });
  await type('3');
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => find('[data-keep-editing]')).not.toBeNull();
  await userEvent.click(find('[data-keep-editing]')!);
  await expect.poll(() => find('[data-keep-editing]')).toBeNull();
  expect(onClose).not.toHaveBeenCalled();

  // The typed text is still there after the first answer, so Back has to ask again.
  history.back();
  await expect.poll(() => find('[data-discard-record]')).not.toBeNull();
  await userEvent.click(find('[data-discard-record]')!);
  await expect.poll(sheet).toBeNull();
  // Once for the whole test so far: the attempt that ended in further editing didn't count.
  expect(onClose).toHaveBeenCalledOnce();
  await expect.poll(() => focused()?.textContent).toBe('Open');

  await userEvent.click(focused()!);
  await expect.poll(() => sheet()?.contains(focused())).toBe(true);
  await type('3');
  // `fill` replaces the text, so the field ends on 2 and not 32. The sheet then closes without a
  // question: having typed is not enough to be asked.
  await type('2');
  await userEvent.keyboard('{Escape}');
  await expect.poll(sheet).toBeNull();
});

test('text selected past the edge of the sheet leaves it open, and a click there closes it', async () => {
  await openSheet();
  const beside = { x: 5, y: 5 };
  const scrim = find('[data-sheet-scrim]')!;
  // The press starts in the field and ends on the scrim, as when a selection is drawn too far.
  await userEvent.dragAndDrop(find('[data-sheet] input')!, scrim, { targetPosition: beside });
  // Finding the sheet would prove little, as it is still found while it leaves; not being inert
  // shows that it stays.
  expect(sheet()!.inert).toBe(false);
  await userEvent.click(scrim, { position: beside });
  await expect.poll(sheet).toBeNull();
});

test('a busy sheet stays and can’t be used; its owner may decide instead', async () => {
  const onRequestClose = vi.fn();
  const screen = await openSheet({ onRequestClose });
  await userEvent.keyboard('{Escape}');
  // The owner was asked and did nothing, so the sheet is still open for the next step.
  expect(onRequestClose).toHaveBeenCalledOnce();
  await screen.rerender({ busy: true });
  expect(find('[data-sheet] input')!.closest('[inert]')).not.toBeNull();
  await userEvent.keyboard('{Escape}');
  // Still once: while busy, Escape doesn't even reach the owner.
  expect(onRequestClose).toHaveBeenCalledOnce();
  expect(sheet()).not.toBeNull();
});

/**
 * The same `pointerId` throughout, so that the events belong to one gesture.
 */
const send = (target: Element, kind: string, clientY: number, button = 0) =>
  target.dispatchEvent(
    new PointerEvent(`pointer${kind}`, { bubbles: true, pointerId: 7, clientY, button }),
  );

/**
 * Half the way comes at once and the other half after `ms`, which sets the speed before release:
 * 95 px in 250 ms ends at about 0.2 px per ms, 40 px in 10 ms at about 2.
 */
const drag = async (target: Element, distance: number, ms: number, button?: number) => {
  send(target, 'down', 100, button);
  send(target, 'move', 100 + distance / 2);
  await new Promise((resolve) => setTimeout(resolve, ms));
  send(target, 'move', 100 + distance);
  const offset = find('[data-sheet-drag]')!.style.translate;
  send(target, 'up', 100 + distance);
  return offset;
};

// The two slow drags of 95 and 97 px hold the distance limit between them. The flick of 40 px is
// far below it and closes by speed alone. The other rows go far and fast, so only where they
// start, or the button, can keep the sheet open.
test.each([
  { name: 'slowly and not far', from: '[data-sheet]', distance: 95, ms: 250, closes: false },
  { name: 'far enough', from: '[data-sheet]', distance: 97, ms: 250, closes: true },
  { name: 'with a flick', from: '[data-sheet]', distance: 40, ms: 10, closes: true },
  { name: 'from a text field', from: '[data-sheet] input', distance: 200, ms: 10, closes: false },
  { name: 'from a slider', from: '[role="slider"]', distance: 200, ms: 10, closes: false },
  { name: 'from a chart', from: '[data-sheet-no-drag]', distance: 200, ms: 10, closes: false },
  {
    name: 'after the right button has opened a menu',
    from: '[data-sheet]',
    distance: 200,
    ms: 10,
    button: 2,
    closes: false,
  },
])('dragging $name', async ({ from, distance, ms, button, closes }) => {
  await openSheet();
  await drag(find(from)!, distance, ms, button);
  if (closes) await expect.poll(sheet).toBeNull();
  else {
    // An empty `translate` means that the sheet is back in its place.
    await expect.poll(() => find('[data-sheet-drag]')!.style.translate).toBe('');
    expect(sheet()!.inert).toBe(false);
  }
});

test.each([
  ['a call takes the finger away', (hold: Element) => send(hold, 'cancel', 300)],
  [
    'a second finger comes to enlarge a photo',
    (hold: Element) => {
      const touches = [1, 2].map((identifier) => new Touch({ identifier, target: hold }));
      hold.dispatchEvent(new TouchEvent('touchstart', { bubbles: true, touches }));
      // Released 200 px down, far enough to close, had the second finger not ended the drag.
      send(hold, 'up', 300);
    },
  ],
])('a sheet springs back when %s', async (_, interrupt) => {
  await openSheet();
  const held = sheet()!;
  send(held, 'down', 100);
  send(held, 'move', 300);
  // From 100 to 300 makes 200 px. The poll makes sure that the sheet has moved before the gesture
  // is interrupted.
  await expect.poll(() => find('[data-sheet-drag]')!.style.translate).toBe('0px 200px');
  interrupt(held);
  await expect.poll(() => find('[data-sheet-drag]')!.style.translate).toBe('');
  expect(held.inert).toBe(false);
});

test('a sheet called back while it leaves can be used again', async () => {
  const screen = await openSheet();
  await userEvent.keyboard('{Escape}');
  // Inert as soon as it starts to leave, so reopening has to undo this as well.
  expect(sheet()!.inert).toBe(true);
  await screen.rerender({ open: true });
  // If the sheet had been removed, this would give undefined and never 0.
  await expect.poll(() => sheet()?.getAnimations({ subtree: true }).length).toBe(0);
  expect(sheet()!.inert).toBe(false);
});

test('without motion the sheet fades in its place', async () => {
  root.dataset.a11yMotion = 'reduce';
  const screen = await render(OverlayStage);
  await screen.getByRole('button', { name: 'Open' }).click();
  const places = new Set<number>();
  while (sheet()!.getAnimations().length > 0) {
    places.add(sheet()!.getBoundingClientRect().top);
    await new Promise(requestAnimationFrame);
  }
  // One position over all frames means no sliding. It can't be zero positions either, so some
  // animation did run.
  expect(places.size).toBe(1);
});
