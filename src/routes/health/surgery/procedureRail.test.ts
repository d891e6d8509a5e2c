/*
 * Checks the span, the marks and the gap of the procedure rail, with days written as offsets from
 * today.
 */
import { expect, test } from 'vitest';
import { layoutProcedureRail } from './procedureRail.ts';

const today = 20_500;

// In the second row the line runs from -100 to 14 around today. The square roots are 10 and
// 3.7417, so today stands at 10 / 13.7417 = 0.7277.
test.each([
  [null, [], [-14, 14], 'today 0.5'],
  [null, [-100], [-100, 14], 'consult 0, today 0.7277'],
  [-3, [], [-17, 11], 'surgery 0.5, today 0.7315'],
  [-200, [], [-214, 0], 'surgery 0.2092, today 1'],
  [5, [35], [-9, 19], 'today 0.2012, surgery 0.5, consult 1 beyond'],
  [-3, [-403], [-368, 11], 'consult 0 beyond, surgery 0.8362, today 0.912'],
  [0, [0], [-14, 14], 'consult 0.5, surgery 0.5, today 0.5'],
])('surgery on day %j, consults on %j', (surgery, consults, span, expected) => {
  const { from, to, marks, gap } = layoutProcedureRail(
    {
      surgeryEpochDay: surgery === null ? null : today + surgery,
      consults: consults.map((day) => ({ id: `${day}`, epochDay: today + day })),
    },
    today,
  );
  const shown = marks.map(
    ({ kind, position, beyondSpan }) =>
      `${kind} ${Number(position.toFixed(4))}${beyondSpan ? ' beyond' : ''}`,
  );
  expect([[from - today, to - today], shown.join(', ')]).toEqual([span, expected]);

  // The marks come sorted by day, so these two are already the lower and the upper end.
  const ends = marks.filter(({ kind }) => kind !== 'consult').map(({ position }) => position);
  expect(gap).toEqual(surgery === null ? null : { from: ends[0], to: ends[1] });
});
