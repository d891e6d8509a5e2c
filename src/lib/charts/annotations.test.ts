import { expect, test } from 'vitest';
import { toChartAnnotations, type AnnotationSource } from '#lib/data/rules/chartAnnotations.ts';
import { epochDayFromIsoDate } from '#lib/data/rules/epochDay.ts';
import {
  findAnnotationsAtPoint,
  layoutChartAnnotations,
  plotXOfDay,
  pointSlotDays,
} from './annotationLayout.ts';
import { describeAnnotation, summarizeAnnotations, toAnnotationLine } from './annotationTexts.ts';

const FIRST = epochDayFromIsoDate('2026-03-02')!;

/** Days are counted from the first one of the chart. */
const annotate = (...sources: (Partial<AnnotationSource> & { days: readonly number[] })[]) =>
  toChartAnnotations(
    sources.map(({ days: [start, end], ...source }, index) => ({
      id: `${index}`,
      kind: 'milestone' as const,
      name: null,
      startEpochDay: FIRST + start,
      endEpochDay: end === undefined ? null : FIRST + end,
      ...source,
    })),
    { from: FIRST, to: FIRST + 100, today: FIRST + 100 },
  );
const pointsAt = (...days: number[]) => days.map((day) => ({ x: FIRST + day }));
const ids = (annotations: readonly { id: string }[]) => annotations.map(({ id }) => id).join();

test('a day takes its place between two points, however far apart these are', () => {
  const points = pointsAt(0, 7, 37);
  const places = [-3, 0, 3.5, 7, 22, 37, 50];
  expect(places.map((day) => plotXOfDay(points, FIRST + day, 100))).toEqual([
    0, 0, 25, 50, 75, 100, 100,
  ]);
});

test('moments closer than 5 px become one mark in their middle, also in a chain', () => {
  const marksOf = (...days: number[]) =>
    layoutChartAnnotations(annotate(...days.map((day) => ({ days: [day] }))), pointsAt(0, 100), 100)
      .marks;
  expect(marksOf(10, 15).map(({ x }) => x)).toEqual([10, 15]);
  expect(marksOf(0, 4, 8)).toMatchObject([{ key: '0', x: 4 }]);
});

test('times that touch become one band, with an edge where one began on the chart', () => {
  const regimen = { kind: 'regimen' as const };
  const annotations = annotate(
    { ...regimen, days: [-20, 30] },
    { ...regimen, days: [30, 40] },
    { ...regimen, days: [41] },
  );
  const { bands } = layoutChartAnnotations(annotations, pointsAt(0, 100), 100);
  expect(bands.map(({ x1, x2, edges }) => [x1, x2, edges.map(({ x }) => x)])).toEqual([
    [0, 40, [30]],
    [41, 100, [41]],
  ]);
  expect(layoutChartAnnotations(annotations, pointsAt(0), 100).bands).toEqual([]);
});

test('a point stands for the days until the next one', () => {
  const weekly = pointsAt(0, 7, 14);
  const annotations = annotate(
    { days: [-5, 7], kind: 'tryout' },
    { days: [6] },
    { days: [13] },
    { days: [20] },
  );
  const found = [0, 1, 2, 3].map((index) =>
    ids(findAnnotationsAtPoint(annotations, weekly, index)),
  );
  expect(found).toEqual(['1,0', '2,0', '3', '']);
  expect([pointSlotDays(pointsAt(0), 0), pointSlotDays([], 0)]).toEqual([1, 1]);
});

test('what stands on the chart is told whole to those who hear it', () => {
  const regimen = { kind: 'regimen' as const, name: 'Estradiol', endReason: 'pausedForNow' };
  const annotations = annotate(
    { ...regimen, days: [-5, 8] },
    { ...regimen, days: [1] },
    { days: [2], kind: 'finishedArea', name: 'voice' },
    { days: [3], kind: 'appointment', name: ' ' },
  );
  expect(annotations.map(describeAnnotation)).toEqual([
    'Estradiol, regimen, 2 Mar to 10 Mar, Paused for now',
    'Estradiol, regimen, 3 Mar to 10 Jun',
    expect.stringMatching(/^Voice.*, finished, 4 Mar$/),
    'appointment, 5 Mar',
  ]);
});

test('lines show notes, dated where the chart does not tell the day', () => {
  const note = { detail: { type: 'note', text: 'At last' } } as const;
  const annotations = annotate(
    { days: [0], name: 'Name change', ...note },
    { days: [1], kind: 'era', name: 'Student' },
    { days: [2], kind: 'era' },
  );
  expect(annotations.map((annotation) => toAnnotationLine(annotation, true))).toEqual([
    { id: '0', label: 'Name change, milestone', note: '2 Mar: At last' },
    { id: '1', note: '3 Mar: Student era started' },
    { id: '2', label: 'era' },
  ]);
  expect(summarizeAnnotations(annotations, false)).toMatchObject({
    entries: [{ note: 'At last' }, { note: 'Student era started' }],
    rest: 1,
  });
});
