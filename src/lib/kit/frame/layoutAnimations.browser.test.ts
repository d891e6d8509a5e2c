import { afterEach, beforeEach, expect, test } from 'vitest';
import {
  animateFollowers,
  animateKeyedMoves,
  diffLayouts,
  measureFollowers,
  measureKeyedBoxes,
} from './layoutAnimations.ts';

const KEY = 'data-photo-key';
const root = document.documentElement;
let list: HTMLElement;
const item = (key: string) => list.querySelector<HTMLElement>(`[${KEY}="${key}"]`)!;
const shiftOf = (element: Element) =>
  element
    .getAnimations()
    .flatMap(({ effect }) => (effect as KeyframeEffect).getKeyframes()[0].transform);

beforeEach(() => {
  root.dataset.a11yMotion = 'normal';
  list = document.createElement('div');
  list.innerHTML = ['a', 'b', 'c']
    .map((key) => `<div ${KEY}="${key}" style="height: 40px"></div>`)
    .join('');
  document.body.replaceChildren(list);
});
afterEach(() => document.body.replaceChildren());

test('items slide from where they were', () => {
  const before = measureKeyedBoxes(list, KEY);
  item('a').remove();
  animateKeyedMoves(before, list, KEY);
  expect(shiftOf(item('b'))).toEqual(['translate(0px, 40px)']);

  root.dataset.a11yMotion = 'reduce';
  item('b').remove();
  animateKeyedMoves(before, list, KEY);
  expect(item('c').getAnimations()).toHaveLength(1);
});

test('what stays, is hidden or is new has no way to go', () => {
  const box = (key: string, change = {}) => ({
    ...{ key, left: 0, top: 0, width: 100, height: 100 },
    ...change,
  });
  const before = [box('still'), box('grown'), box('hidden', { width: 0 })];
  const after = [
    box('still', { left: 0.5 }),
    box('grown', { left: 0.5, width: 102 }),
    box('hidden'),
    box('new'),
  ];
  expect(diffLayouts(before, after).map(({ key }) => key)).toEqual(['grown']);
});

test('what lies below follows, from the edge of the window at most', () => {
  const below = document.createElement('p');
  below.dataset.narrowFollow = '';
  list.append(below);
  item('a').style.height = `${2 * innerHeight}px`;
  const before = measureFollowers(list);
  item('b').style.height = '80px';
  animateFollowers(before);
  expect(below.getAnimations()).toEqual([]);

  item('a').style.height = '40px';
  animateFollowers(before);
  const { top } = list.getBoundingClientRect();
  expect(shiftOf(below)[0]).toContain(`${Math.round(innerHeight - top - 160)}`);
});
