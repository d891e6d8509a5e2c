import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { timeSecondTaps } from '../../../test/doubleTap.ts';
import { iconMarkup } from './icons/iconMarkup.ts';
import { forgetPresses, refuseSecondTaps } from './secondTap.ts';

let heard: string[];
let stop = () => {};

/** Each press is told by the name that the control had when it was pressed. */
const put = (html: string, top = 100) => {
  const holder = document.createElement('div');
  holder.innerHTML = html;
  const control = holder.querySelector<HTMLElement>('button, input')!;
  control.style.cssText = `position: fixed; left: 0; top: ${top}px; width: 44px; height: 44px`;
  for (const type of ['pointerdown', 'click']) {
    control.addEventListener(type, () => heard.push(`${type} ${control.title}`));
  }
  document.body.append(holder);
  return control;
};

const watchAfter = (wait: number, busy?: number) => {
  const taps = timeSecondTaps(wait, busy);
  const stopRefusing = refuseSecondTaps();
  stop = () => {
    taps.stop();
    stopRefusing();
  };
  return taps;
};

beforeEach(() => {
  forgetPresses();
  document.body.replaceChildren();
  heard = [];
});
afterEach(() => stop());

const plain = '<button title="next"></button>';
const save = '<button title="next" class="btn-primary"></button>';
const bin = `<button title="next">${iconMarkup('trash')}</button>`;

test.each([
  { what: 'another control', html: plain, wait: 200, counts: false },
  { what: 'another control, once it was seen', html: plain, wait: 260, counts: true },
  { what: 'another control that came meanwhile', html: plain, wait: 300, busy: 100, counts: false },
  { what: 'a button that saves', html: save, wait: 500, counts: false },
  { what: 'a button that saves, once it was read', html: save, wait: 710, counts: true },
  { what: 'a bin', html: bin, wait: 500, counts: false },
  { what: 'what a saved form gives way to', first: save, html: plain, wait: 500, counts: false },
  { what: 'a text field', html: '<input title="next">', wait: 100, counts: true },
  {
    what: 'a digit',
    html: '<div data-pin-pad><button title="next"></button></div>',
    wait: 100,
    counts: true,
  },
])('$what in the same place counts after $wait ms: $counts', async (newcomer) => {
  const taps = watchAfter(newcomer.wait, newcomer.busy);
  const first = put(newcomer.first ?? '<button title="first"></button>');
  first.addEventListener('click', () => {
    first.remove();
    put(newcomer.html);
  });
  await userEvent.click(first);
  heard = [];
  const next = document.querySelector<HTMLElement>('[title="next"]')!;
  await taps.tapAgain(next);
  expect(heard).toEqual(newcomer.counts ? ['pointerdown next', 'click next'] : []);
  expect(document.activeElement === next).toBe(newcomer.counts);
});

test.each([
  { what: '“continue”', html: plain, counts: true },
  {
    what: 'what acts only once',
    html: '<button title="next" data-acts-once></button>',
    counts: false,
  },
  { what: 'a choice, which would be taken back', html: plain, changes: true, counts: false },
])('$what pressed twice acts twice: $counts', async ({ html, changes, counts }) => {
  const taps = watchAfter(200);
  const control = put(html);
  if (changes) control.addEventListener('click', () => (control.ariaPressed = 'true'));
  await userEvent.click(control);
  await taps.tapAgain(control);
  expect(heard.filter((press) => press.startsWith('click'))).toHaveLength(counts ? 2 : 1);
});

test('a neighbour that stood there is meant, and one that has moved up is not', async () => {
  const taps = watchAfter(100);
  const [first, second, third] = [100, 144, 188].map((top, index) =>
    put(`<button title="${index}"></button>`, top),
  );
  first!.addEventListener('click', () => {
    first!.remove();
    third!.style.top = '100px';
  });
  await userEvent.click(first!);
  heard = [];
  await taps.tapAgain(third!);
  expect(heard).toEqual([]);
  await taps.tapAgain(second!, { position: { x: 22, y: 2 } });
  expect(heard).toEqual(['pointerdown 1', 'click 1']);
});

test('a button that a finger meets only with its edge is judged as what it presses', async () => {
  const taps = watchAfter(500);
  const first = put(plain);
  await userEvent.click(first);
  first.remove();
  const next = put(save);
  heard = [];
  const below = vi.spyOn(document, 'elementFromPoint').mockReturnValue(document.body);
  await taps.tapAgain(next, { force: true });
  below.mockRestore();
  expect(heard).toEqual([]);
});

test('keys, scripts and screen readers are heard at once', async () => {
  watchAfter(0);
  const first = put('<button title="first"></button>');
  let next!: HTMLElement;
  first.addEventListener('click', () => {
    first.remove();
    next = put(save);
  });
  await userEvent.click(first);
  heard = [];
  next.focus();
  await userEvent.keyboard('{Enter}');
  next.click();
  // In Firefox a screen reader's press is a mouse's, but no pointer goes down before it.
  stop();
  const swallow = (event: Event) => event.stopImmediatePropagation();
  addEventListener('pointerdown', swallow, { capture: true });
  watchAfter(0);
  await userEvent.click(next);
  removeEventListener('pointerdown', swallow, { capture: true });
  expect(heard).toEqual(['click next', 'click next', 'click next']);
});

test('a key is heard after a press that led to no click', async () => {
  watchAfter(0);
  const first = put(plain);
  await userEvent.click(first, { button: 'right' });
  first.remove();
  put(save).focus();
  await userEvent.keyboard('{Enter}');
  expect(heard).toContain('click next');
});
