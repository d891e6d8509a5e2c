import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { timeSecondTaps } from '../../../test/doubleTap.ts';
import { DOUBLE_TAP_MS } from './calm.ts';
import { iconMarkup } from './icons/iconMarkup.ts';
import { guardNewcomer, guardNextPress, refuseSecondTaps } from './secondTap.ts';

let heard: string[];
let leave: () => void;
let stop: () => void;

const addButton = (parent: Element, name: string, top: number) => {
  const button = document.createElement('button');
  button.textContent = name;
  button.style.cssText = `position: fixed; left: 0; top: ${top}px; width: 40px; height: 40px`;
  for (const type of ['pointerdown', 'click']) {
    button.addEventListener(type, () => heard.push(`${type} ${name}`));
  }
  parent.append(button);
  return button;
};

/** A press opens a layer with a button in the same place, a key of the PIN pad, and one far off. */
const openLayer = async () => {
  const layer = document.createElement('div');
  const opener = addButton(document.body, 'open', 100);
  opener.addEventListener('click', () => {
    document.body.append(layer);
    leave = guardNewcomer(layer);
  });
  const same = addButton(layer, 'delete', 100);
  const far = addButton(layer, 'keep', 160);
  const pad = document.createElement('div');
  pad.dataset.pinPad = '';
  layer.append(pad);
  const digit = addButton(pad, 'digit', 60);
  const movement = layer.animate([{ opacity: 0.9 }, { opacity: 1 }], 600_000);
  await userEvent.click(opener);
  heard = [];
  return { same, far, digit, movement };
};

beforeEach(() => {
  document.body.replaceChildren();
  heard = [];
  stop = refuseSecondTaps();
});
afterEach(() => {
  leave();
  stop();
});

test('a second tap does nothing to what the first has brought, and takes no focus', async () => {
  const { same, movement } = await openLayer();
  await userEvent.click(same);
  expect(heard).toEqual([]);
  expect(document.activeElement).not.toBe(same);

  movement.finish();
  for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame);
  await new Promise((calm) => setTimeout(calm, 700));
  await userEvent.click(same);
  expect(heard).toEqual(['pointerdown delete', 'click delete']);
});

const RESTED_AT = 1_000_000_000;
/** As if the layer had come to rest some time before the press. */
const pressAfterRest = async (pressed: Element, calm: number) => {
  const clock = vi.spyOn(performance, 'now').mockReturnValue(RESTED_AT);
  for (let frame = 0; frame < 4; frame += 1) await new Promise(requestAnimationFrame);
  clock.mockRestore();
  const tell = (event: Event) =>
    Object.defineProperty(event, 'timeStamp', { value: RESTED_AT + calm });
  // On the document's way in, ahead of the guard.
  stop();
  for (const type of ['pointerdown', 'mousedown', 'click']) {
    addEventListener(type, tell, { capture: true, once: true });
  }
  stop = refuseSecondTaps();
  await userEvent.click(pressed);
};

test.each([
  { what: 'a second tap', className: '', icon: '', calm: 250, counts: false },
  { what: 'a brisk press', className: '', icon: '', calm: 350, counts: true },
  {
    what: 'a brisk press that deletes',
    className: 'btn-danger',
    icon: '',
    calm: 650,
    counts: false,
  },
  { what: 'a brisk press on a bin', className: '', icon: 'trash', calm: 650, counts: false },
  { what: 'a press that deletes', className: 'btn-danger', icon: 'trash', calm: 750, counts: true },
])('$what $calm ms after rest counts: $counts', async ({ className, icon, calm, counts }) => {
  const { same, movement } = await openLayer();
  same.className = className;
  if (icon) same.innerHTML = iconMarkup(icon);
  movement.finish();
  await pressAfterRest(same, calm);
  expect(heard).toEqual(counts ? ['pointerdown delete', 'click delete'] : []);
});

test('a second tap does nothing where all stood still at once', async () => {
  stop();
  const taps = timeSecondTaps();
  stop = refuseSecondTaps();
  const { same, movement } = await openLayer();
  movement.finish();
  await new Promise((later) => setTimeout(later, 700));
  await taps.tapAgain(same);
  expect(heard).toEqual([]);
  taps.stop();
});

test('presses elsewhere, digits, keys and scripts count at once', async () => {
  const { same, far, digit } = await openLayer();
  await userEvent.click(far);
  await userEvent.click(digit);
  same.focus();
  await userEvent.keyboard('{Enter}');
  same.click();
  expect(heard).toEqual([
    'pointerdown keep',
    'click keep',
    'pointerdown digit',
    'click digit',
    'click delete',
    'click delete',
  ]);
});

test('a screen reader’s presses in Firefox count, though no pointer goes down before them', async () => {
  const { same } = await openLayer();
  stop();
  const swallow = (event: Event) => event.stopImmediatePropagation();
  addEventListener('pointerdown', swallow, { capture: true });
  stop = refuseSecondTaps();
  await userEvent.click(same);
  await userEvent.click(same);
  removeEventListener('pointerdown', swallow, { capture: true });
  expect(heard).toEqual(['click delete', 'click delete']);
});

test('after a press elsewhere, one in the old place is meant', async () => {
  const { same, far } = await openLayer();
  await userEvent.click(same);
  await userEvent.click(far);
  await userEvent.click(same);
  expect(heard).toEqual(['pointerdown keep', 'click keep', 'pointerdown delete', 'click delete']);
});

test('what keys have brought takes a press at once', async () => {
  const { same } = await openLayer();
  await userEvent.keyboard('a');
  leave = guardNewcomer(same.parentElement!);
  await userEvent.click(same);
  expect(heard).toContain('click delete');
});

test('after a drag nothing waits, nor another item of the navigation', async () => {
  const { far } = await openLayer();
  const near = addButton(document.body, 'add', 70);
  const release = () => (leave = guardNewcomer(far.parentElement!));
  addEventListener('pointerup', release, { once: true });
  await userEvent.dragAndDrop(near, far);
  heard = [];
  await userEvent.click(near);
  expect(heard).toEqual(['pointerdown add', 'click add']);

  const bar = document.createElement('nav');
  bar.dataset.appNav = '';
  document.body.append(bar);
  const [journal, add] = [addButton(bar, 'journal', 300), addButton(bar, 'add', 340)];
  await userEvent.click(journal);
  leave = guardNewcomer(far.parentElement!);
  heard = [];
  await userEvent.click(journal);
  await userEvent.click(add);
  expect(heard).toEqual(['pointerdown add', 'click add']);
});

test('whoever clears a list steadily is heard, also while it is read anew', async () => {
  const bin = addButton(document.body, 'bin', 100);
  bin.innerHTML = iconMarkup('trash');
  const readAnew = () => (leave = guardNextPress(document.body));
  bin.addEventListener('pointerdown', readAnew);
  await userEvent.click(bin);
  await new Promise((passed) => setTimeout(passed, DOUBLE_TAP_MS + 50));
  readAnew();
  await userEvent.click(bin);
  expect(heard).toEqual(['pointerdown bin', 'click bin', 'pointerdown bin', 'click bin']);
});

test('a mood is corrected at once', async () => {
  const faces = document.createElement('div');
  document.body.append(faces);
  const [bad, meh] = [addButton(faces, 'bad', 100), addButton(faces, 'meh', 140)];
  for (const face of [bad, meh]) face.dataset.mood = '';
  await userEvent.click(bad);
  leave = guardNextPress(faces);
  await userEvent.click(meh);
  expect(heard).toContain('click meh');
});

test('a sheet closes, and a second tap does nothing to what lay below', async () => {
  const below = addButton(document.body, 'add', 100);
  const scrim = document.createElement('div');
  scrim.dataset.sheetScrim = '';
  document.body.append(scrim);
  const cancel = addButton(scrim, 'cancel', 100);
  const stays = addButton(document.body, 'stays', 140);
  cancel.addEventListener('click', () => scrim.remove());
  await userEvent.click(cancel);
  heard = [];
  await userEvent.click(below);
  expect(heard).toEqual([]);

  await new Promise((passed) => setTimeout(passed, DOUBLE_TAP_MS + 50));
  await userEvent.click(below);
  await userEvent.click(stays);
  expect(heard).toEqual(['pointerdown add', 'click add', 'pointerdown stays', 'click stays']);
});

test('whoever presses “continue” steadily is heard, though the next step still moves', async () => {
  const { movement, far } = await openLayer();
  const goOn = addButton(document.body, 'continue', 220);
  goOn.addEventListener('click', () => (leave = guardNewcomer(far.parentElement!)));
  await userEvent.click(goOn);
  heard = [];
  await userEvent.click(goOn);
  expect(heard).toEqual([]);
  await new Promise((passed) => setTimeout(passed, DOUBLE_TAP_MS + 50));
  await userEvent.click(goOn);
  expect(movement.playState).toBe('running');
  expect(heard).toEqual(['pointerdown continue', 'click continue']);
});
