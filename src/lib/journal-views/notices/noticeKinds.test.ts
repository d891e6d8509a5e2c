/*
 * Checks how switched surfaces are remembered, when an area quiets its notices, and that the hint
 * after switching something off names the right settings screen. The first two tests work on plain
 * values, the last on a stubbed global.
 */
import { expect, test, vi } from 'vitest';
import { isKindQuiet, type AreaState } from '#lib/data/rules/areaVisibility.ts';
import { isSurfaceOn, withSurfaceOverride, type SurfaceOverrides } from './noticeKinds.ts';
import { msgNoticesSettingsName, msgSurfaceTurnedOff } from './texts.ts';

test('only what differs from the default is remembered', () => {
  const off = withSurfaceOverride({ wrapped: false }, 'ready-letter', false);
  expect(off).toEqual({ wrapped: false, 'ready-letter': false });
  expect([isSurfaceOn(off, 'ready-letter'), isSurfaceOn(off, 'dose-panel')]).toEqual([false, true]);
  // Back at its default, the key is dropped rather than stored as true.
  expect(withSurfaceOverride(off, 'ready-letter', true)).toEqual({ wrapped: false });
  // A stored value that isn't a boolean counts as no choice.
  expect(isSurfaceOn({ wrapped: 'no' } as unknown as SurfaceOverrides, 'wrapped')).toBe(true);
});

test('a notice about an area rests with it, and not a day before', () => {
  const finished: AreaState = { hidden: false, finishedEpochDay: 21, suspendedEpochDay: null };
  const isQuiet = (day: number) => isKindQuiet('wear-elapsed', { wearSessions: finished }, day);
  expect([isQuiet(20), isQuiet(21)]).toEqual([false, true]);
  expect(isKindQuiet('dose-panel', { wearSessions: finished }, 21)).toBe(false);
});

test('the way to the switches is named as the settings name it there', () => {
  expect(msgSurfaceTurnedOff()).toContain(msgNoticesSettingsName());
  // The platform is asked at each call, so stubbing after the import is enough.
  vi.stubGlobal('phoneShell', {});
  expect(msgNoticesSettingsName()).toBe('Notices and notifications');
  expect(msgSurfaceTurnedOff()).toContain(msgNoticesSettingsName());
  vi.unstubAllGlobals();
});
