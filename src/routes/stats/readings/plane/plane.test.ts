/*
 * Covers the plane from data to drawing: which pair of scales is chosen, how readings become
 * shares of their scales, which of them form the trail, and where labels find room. All of it is
 * pure calculation on made-up points, so no page is needed.
 */
import { expect, test } from 'vitest';
import { choosePlanePair, NO_PAIR, normalizeReadings, pairableScales } from './planePairs.ts';
import { distanceSegmentToBox, placePointLabels, type Ink } from './pointLabels.ts';
import { buildTrail } from './trail.ts';

/**
 * Not in alphabetical order, so a result that follows the person's order can be told from one that
 * follows the pair's own.
 */
const ACTIVE = ['c', 'a', 'b'];
const pair = (a: string, b: string, count: number) => ({ a, b, count });

// A choice holds only while its scales were set together. With a and c chosen but a set only with
// b, x stays and y becomes b; if a has no partner at all, the most frequent pair takes over.
test.each([
  [
    'the pair set most often, in the person’s order',
    [pair('a', 'b', 3), pair('b', 'c', 8)],
    NO_PAIR,
    'c b',
  ],
  ['the first of two that are even', [pair('a', 'b', 5), pair('a', 'c', 5)], NO_PAIR, 'a b'],
  ['what was chosen', [pair('a', 'b', 1), pair('b', 'c', 8)], { x: 'b', y: 'a' }, 'b a'],
  ['another partner', [pair('a', 'b', 1), pair('b', 'c', 8)], { x: 'a', y: 'c' }, 'a b'],
  ['another pair', [pair('b', 'c', 8)], { x: 'a', y: 'b' }, 'c b'],
  ['nothing of a scale that isn’t followed', [pair('a', 'hidden', 9)], NO_PAIR, undefined],
])('the plane shows %s', (_, pairs, chosen, expected) => {
  const found = choosePlanePair(pairs, ACTIVE, chosen);
  expect(found && `${found.x} ${found.y}`).toBe(expected);
});

test('a scale is offered beside those it was set with', () => {
  // The pair of a and c has a count of 0, so it doesn't make them partners: beside a, only b is
  // offered.
  const pairs = [pair('a', 'b', 1), pair('b', 'c', 8), pair('a', 'c', 0)];
  expect(pairableScales(pairs, ACTIVE)).toEqual(['c', 'a', 'b']);
  expect(pairableScales(pairs, ACTIVE, 'a')).toEqual(['b']);
});

const readings = Array.from({ length: 200 }, (_, index) => ({
  id: String(index),
  day: index,
  x: index,
  y: 50,
  presentationId: null,
}));
/**
 * The second range has no width, as its ends are both 50; the places on it must come out as 0, not
 * NaN.
 */
const points = normalizeReadings(readings, { min: 0, max: 100 }, { min: 50, max: 50 });

test('the trail holds the latest points, which fade as they get older', () => {
  expect([points[25].x, points[150].x, points[0].y]).toEqual([0.25, 1, 0]);
  // A head of 500 is held to the last index, 199. With 120 points the trail starts at 80, and the
  // slot of 199 is 199 % 120 = 79.
  const trail = buildTrail(points, 500);
  expect([trail.length, trail[0].id, trail[0].slot, trail.at(-1)!.slot]).toEqual([
    120,
    '80',
    80,
    79,
  ]);
  // The part above the floor of 0.25 halves every 12 points: 0.25 + 0.75, then 0.25 + 0.375, then
  // 0.25 + 0.1875.
  expect([0, 12, 24].map((age) => trail.at(-1 - age)!.weight)).toEqual([1, 0.625, 0.4375]);
  expect(buildTrail(points, 50).map(({ id }) => id)).toEqual(
    readings.slice(0, 51).map(({ id }) => id),
  );
  expect(buildTrail([], 0)).toEqual([]);
});

// In turn: a line through the box, one inside it, one that ends short of it, a single point off a
// corner (3 and 4 away, so 5), and a slanted line whose nearest part lies between its ends.
test.each([
  [{ px: 0, py: 15 }, { px: 40, py: 15 }, 0],
  [{ px: 15, py: 15 }, { px: 16, py: 15 }, 0],
  [{ px: 0, py: 10 }, { px: 4, py: 10 }, 6],
  [{ px: 23, py: 24 }, { px: 23, py: 24 }, 5],
  [{ px: 0, py: 30 }, { px: 30, py: 60 }, Math.hypot(10, 10) / 2 + Math.hypot(5, 5)],
])('from %o to %o, a line is %f away from the box', (from, to, distance) => {
  const box = { left: 10, top: 10, right: 20, bottom: 20 };
  expect(distanceSegmentToBox({ from, to }, box)).toBeCloseTo(distance);
});

test('labels keep to the square, off the ink, and apart from each other', () => {
  const spot = (slot: number, px: number, py: number, weight = 1 / (slot + 1)) => ({
    slot,
    px,
    py,
    weight,
  });
  const place = (spots: ReturnType<typeof spot>[], ink: readonly Ink[] = []) =>
    Object.fromEntries(
      [
        ...placePointLabels(spots, {
          side: 200,
          minGap: 48,
          ink: [...ink, ...spots.map((dot) => ({ from: dot, to: dot, reach: 4 }))],
          keepOut: { left: 150, top: 0, right: 200, bottom: 30 },
          measure: () => ({ width: 30, ascent: 8, descent: 2 }),
        }),
      ].map(([slot, { x, y, anchor }]) => [slot, [x, y, anchor]]),
    );
  // The box is 30 by 10 and sits above the point: its left is 100 + 6, its top 100 - 2 - 10 = 88,
  // and the baseline 88 + 8 = 96.
  expect(place([spot(0, 100, 100)])).toEqual({ 0: [106, 96, 'start'] });
  // To the right it would end at 226, beyond the side of 200, so it flips to the left.
  expect(place([spot(0, 190, 100)])).toEqual({ 0: [184, 96, 'end'] });
  // Both places above touch the kept-out corner, so the label goes below, with its top at 37 and
  // its baseline at 45.
  expect(place([spot(0, 160, 35)])).toEqual({ 0: [166, 45, 'start'] });
  // The points are 40 apart, less than the gap of 48, so only the heavier one, slot 0, is
  // labelled.
  expect(place([spot(1, 100, 100), spot(0, 140, 100)])).toEqual({ 0: [146, 96, 'start'] });
  const line = { from: { px: 110, py: 0 }, to: { px: 110, py: 200 }, reach: 0.5 };
  expect(place([spot(0, 100, 100)], [line])).toEqual({ 0: [94, 96, 'end'] });
});
