/*
 * These tests pin down the order of the steps in both directions, the growth of the coloured field
 * and the start of the greeting's rings, all through plain functions that need no page.
 */
import { expect, test } from 'vitest';
import { ringDelay, ringStartScale } from '../look/welcomeOpening.ts';
import {
  nextStep,
  previousStep,
  restoreSetupSteps,
  setupSteps,
  stepGrowth,
  type SetupStep,
} from './steps.ts';

const walk = (list: readonly SetupStep[], from: SetupStep, step: typeof nextStep) => {
  const way = [from];
  // The walk ends when a step leads to itself, so it relies on nextStep and previousStep staying
  // put at the ends of the list.
  while (step(list, way.at(-1)!) !== way.at(-1)) way.push(step(list, way.at(-1)!));
  return way.join(' ');
};

test('a backup answers what it brings along, and the rest is still asked', () => {
  expect(walk(setupSteps(), 'welcome', nextStep)).toBe(
    'welcome name flag scales features lock permissions disguise done',
  );
  expect(walk(restoreSetupSteps(), 'welcome', nextStep)).toBe(
    'welcome restore lock permissions disguise done',
  );
  expect(walk(restoreSetupSteps(), 'disguise', previousStep)).toBe(
    'disguise permissions lock restore welcome',
  );
});

test('the field grows with every step of either way', () => {
  const growths = (list: readonly SetupStep[]) =>
    list.map((step) => Number(stepGrowth(list, step).toFixed(4)));
  expect(growths(setupSteps())).toEqual([
    ...[1.6, 0.4925, 0.565, 0.6375, 0.71, 0.7825, 0.855, 0.9275, 1],
  ]);
  // The restore list has six steps, so its second one gives 0.42 + 0.58 * 1 / 5 = 0.536.
  expect(growths(restoreSetupSteps())).toEqual([1.6, 0.536, 0.652, 0.768, 0.884, 1]);
});

test('each ring of the greeting grows out of the one inside it', () => {
  const diameters = [300, 200, 100];
  const rings = diameters.map((_, index) => [
    Number(ringStartScale(diameters, index).toFixed(3)),
    ringDelay(index, diameters.length),
  ]);
  // The outermost ring starts at 200 / 300 of its size and waits two staggers of 90 ms.
  expect(rings).toEqual([
    [0.667, 180],
    [0.5, 90],
    [0, 0],
  ]);
});
