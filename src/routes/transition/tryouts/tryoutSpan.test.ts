/*
 * Runs readTryoutSpan with today fixed at day 110 and compares the span and its marks with each
 * row. In the first row the end becomes 110, giving 11 days and placing day 105 at 0.5. Its
 * ratings come newest first, so the expected marks also prove the sorting.
 */
import { expect, test } from 'vitest';
import { readTryoutSpan } from './tryoutSpan.ts';

const felt = (epochDay: number, mood = 3) => ({ id: `${epochDay}`, epochDay, mood, note: null });

test.each([
  {
    name: 'runs until today',
    days: [100, null],
    ratings: [felt(105, 5), felt(100, 1)],
    span: { running: true, dayCount: 11 },
    marks: [
      [0, 0, false],
      [0.5, 1, false],
    ],
  },
  {
    name: 'begins only later',
    days: [120, null],
    ratings: [felt(110), felt(120)],
    span: { running: true, toEpochDay: 120, dayCount: 1 },
    marks: [
      [0, 0.5, true],
      [1, 0.5, false],
    ],
  },
  {
    name: 'has an end ahead',
    days: [101, 121],
    ratings: [felt(111), felt(130)],
    span: { running: false, dayCount: 21 },
    marks: [
      [0.5, 0.5, false],
      [1, 0.5, true],
    ],
  },
  {
    name: 'was never felt',
    days: [110, null],
    ratings: [],
    span: { dayCount: 1, latest: undefined },
    marks: [],
  },
])('a tryout that $name', ({ days: [startEpochDay, endEpochDay], ratings, span, marks }) => {
  // The rows' days are typed as numbers or null, hence the assertion; each row starts with a
  // number.
  const found = readTryoutSpan({ startEpochDay: startEpochDay!, endEpochDay }, ratings, 110);
  // Fields a row leaves out go unchecked.
  expect(found).toMatchObject(span);
  expect(
    found.marks.map(({ position, level, beyondSpan }) => [position, level, beyondSpan]),
  ).toEqual(marks);
});
