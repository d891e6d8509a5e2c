import { expect, test } from 'vitest';
import { areAllAreasHidden, isAreaQuiet, NO_AREA_STATES } from '#lib/data/rules/areaVisibility.ts';
import { iconMarkup } from '#lib/shell/icons/iconMarkup.ts';
import { finishHoldMs, progressFraction, toPercent } from '../progress/progressRules.ts';

test('an icon draws what it knows, in a size and with classes that are safe to write', () => {
  expect(iconMarkup('no-such-icon')).toBe(iconMarkup('info'));
  expect(iconMarkup('toString')).toBe(iconMarkup('info'));
  expect(iconMarkup('home', '20')).toContain('width="20" height="20"');
  for (const size of [0, -4, 'wide']) expect(iconMarkup('home', size)).toContain('width="24"');
  expect(iconMarkup('home', 24, 'a" onload="b <c')).toContain('class="icon a onloadb c"');
});

test('an area is quiet from the day it ends', () => {
  const state = { hidden: false, finishedEpochDay: 100, suspendedEpochDay: null };
  expect(isAreaQuiet('care', { care: state }, 100)).toBe(true);
  expect(isAreaQuiet('care', { care: state }, 99)).toBe(false);
  expect(isAreaQuiet('care', NO_AREA_STATES, 100)).toBe(false);
  const hidden = { ...state, hidden: true };
  expect(areAllAreasHidden(['care'], { care: hidden })).toBe(true);
  expect(areAllAreasHidden(['cycleEvents'], { cycleEvents: hidden })).toBe(false);
  expect(areAllAreasHidden([], { care: hidden })).toBe(false);
});

test('progress stays within its bar, which stays long enough to be seen', () => {
  expect([progressFraction(5, 0), progressFraction(7, 5), progressFraction(-1, 5)]).toEqual([
    undefined,
    1,
    0,
  ]);
  expect(toPercent(0.456)).toBe(46);
  expect(finishHoldMs(100, 380, 240)).toBe(620);
  expect(finishHoldMs(100, 0, 0)).toBe(200);
  expect(finishHoldMs(1000, 0, 0)).toBe(0);
});
