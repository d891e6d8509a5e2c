import { expect, test } from 'vitest';
import {
  areAllAreasHidden,
  isAreaQuiet,
  isKindHidden,
  NO_AREA_STATES,
} from '#lib/data/rules/areaVisibility.ts';
import type { RecordKind } from '#lib/data/rules/recordKinds.ts';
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
  expect(isAreaQuiet('wearSessions', { wearSessions: state }, 100)).toBe(true);
  expect(isAreaQuiet('wearSessions', { wearSessions: state }, 99)).toBe(false);
  expect(isAreaQuiet('wearSessions', NO_AREA_STATES, 100)).toBe(false);
  const hidden = { ...state, hidden: true };
  expect(areAllAreasHidden(['wearSessions'], { wearSessions: hidden })).toBe(true);
  expect(areAllAreasHidden(['cycleEvents'], { cycleEvents: hidden })).toBe(false);
  expect(areAllAreasHidden([], { wearSessions: hidden })).toBe(false);
});

test('a kind that only another release knows stays out of sight, since somebody may have hidden it', () => {
  expect(isKindHidden('milestone', NO_AREA_STATES)).toBe(false);
  expect(isKindHidden('of a later release' as RecordKind, NO_AREA_STATES)).toBe(true);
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
