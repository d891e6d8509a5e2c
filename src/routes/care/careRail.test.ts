import { expect, test } from 'vitest';
import { placeMarks, railSpan, type CareMark } from './careRail.ts';

const TODAY = 20_000;

const marks = (days: Partial<Record<CareMark['kind'], number>>) =>
  Object.entries(days).map(([kind, offset]) => ({ kind, epochDay: TODAY + offset }) as CareMark);

const draw = (days: Parameters<typeof marks>[0], width: number) => {
  const all = marks(days);
  const span = railSpan([TODAY, ...all.map(({ epochDay }) => epochDay)], TODAY);
  return {
    span: [span.from - TODAY, span.to - TODAY],
    marks: placeMarks(all, span, width).map(({ kind, position, labelRow, beyondSpan }) => [
      kind,
      Number(position.toFixed(4)),
      labelRow,
      ...(beyondSpan ? ['beyond'] : []),
    ]),
  };
};

test('close days have the most room, and labels that would touch go to further rows', () => {
  expect(draw({ runOut: 30, nextDose: 4, today: 0, lastDose: -3, labDraw: -20 }, 600)).toEqual({
    span: [-20, 30],
    marks: [
      ['labDraw', 0, 0],
      ['lastDose', 0.3064, 0],
      ['today', 0.5, 0],
      ['nextDose', 0.6826, 0],
      ['runOut', 1, 0],
    ],
  });
  expect(draw({ lastDose: -1, nextDose: 2, runOut: 9 }, 300)).toEqual({
    span: [-14, 14],
    marks: [
      ['lastDose', 0.3664, 0],
      ['nextDose', 0.689, 1],
      ['runOut', 0.9009, 0],
    ],
  });
});

test('days out of reach stand at the ends; one day’s marks keep their order', () => {
  expect(draw({ lastDose: -200, nextDose: 100 }, 0)).toEqual({
    span: [-60, 100],
    marks: [
      ['lastDose', 0, 0, 'beyond'],
      ['nextDose', 1, 0],
    ],
  });
  expect(draw({ reorder: 0, nextDose: 0, lastDose: 0 }, 0).marks).toEqual([
    ['lastDose', 0.5, 0],
    ['nextDose', 0.5, 1],
    ['reorder', 0.5, 2],
  ]);
});
