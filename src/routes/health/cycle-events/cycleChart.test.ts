/*
 * Checks the positions that layoutCycleChart works out, without drawing anything: which events and
 * regimens fall in the range, and where they are cut.
 */
import { expect, test } from 'vitest';
import { layoutCycleChart } from './cycleChart.ts';
import type { CycleEvent } from '#lib/data/health/cycleEvents.ts';

const event = (epochDay: number): CycleEvent => ({ id: `${epochDay}`, kind: 'spotting', epochDay });
const episode = (startEpochDay: number, endEpochDay: number | null) => ({
  startEpochDay,
  endEpochDay,
});

test('the chart holds what lies in its range, cut off at its ends', () => {
  const { bands, markers } = layoutCycleChart(
    { start: 100, end: 200 },
    [99, 100, 150, 200, 201].map(event),
    [episode(0, 99), episode(50, 125), episode(150, null), episode(160, 160), episode(201, null)],
    175,
  );
  expect(markers.map(({ x }) => x)).toEqual([4, 160, 316]);
  // Over 100 days and 312 units, day 125 lies at 82 and day 175 at 238, so both bands are 78 wide.
  // The open regimen ends at today, 175, and not at 200.
  expect(bands).toEqual([
    { x: 4, width: 78 },
    { x: 160, width: 78 },
    { x: expect.closeTo(191.2), width: 0 },
  ]);
});

test('a range of one day has its events at the left edge', () => {
  const { markers } = layoutCycleChart({ start: 100, end: 100 }, [event(100)], [], 100);
  expect(markers.map(({ x }) => x)).toEqual([4]);
});
