/*
 * Checks what the era sheet says before saving: the conflict with other eras, the days an open end
 * covers, and the milestone suggested for a bound.
 */
import { expect, test } from 'vitest';
import { epochDayFromIsoDate } from '#lib/data/rules/epochDay.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { describeEraConflict, describeEraCoverage, nearestMilestone } from './eraDraft.ts';
import { eraTexts } from './eraTexts.ts';

const day = (text: string) => epochDayFromIsoDate(text)!;
const firstYear = {
  id: 'first',
  name: 'First year',
  startEpochDay: day('2025-01-01'),
  endEpochDay: day('2025-12-31'),
};
const before = {
  id: 'before',
  name: 'Before',
  startEpochDay: null,
  endEpochDay: day('2024-06-30'),
};
const after = { id: 'after', name: 'Now', startEpochDay: day('2026-09-01'), endEpochDay: null };

/**
 * The default name is padded on purpose: it must be trimmed and still count as a name.
 */
const draft = (start: string, end: string, name = ' Moved ') => ({ name, start, end });

const { overlap, openStart, openEnd } = eraTexts;

// End days are inclusive: First year ends on 31 December, so a start that day overlaps and 1
// January is free. A blank name skips the check altogether, and an era with the same id is not
// held against itself.
test.each([
  ['sharing a day with another', draft('2025-12-31', '2026-02-01'), overlap('First year')],
  ['beginning on the next day', draft('2026-01-01', '2026-02-01'), ''],
  ['without a start beside another', draft('', '2024-12-01'), openStart('Before')],
  ['without an end beside another', draft('2026-01-01', ''), openEnd('Now')],
  ['turned round', draft('2025-12-31', '2025-01-01'), kitMessages.endBeforeStart],
  ['turned round, but without a name yet', draft('2025-12-31', '2025-01-01', ' '), ''],
  ['in its own place', { ...draft('2025-02-01', '2025-12-31'), id: 'first' }, ''],
])('an era %s', (_, given, problem) => {
  expect(describeEraConflict(given, [before, firstYear, after])).toBe(problem);
});

test('an open end reaches as far as the journal does', () => {
  const until = (last: string) => ({
    firstEpochDay: day('2025-05-05'),
    lastEpochDay: day(last),
  });
  const open = draft('2026-03-01', '');
  expect(describeEraCoverage(open, until('2026-03-20'))).toBe(
    'Covers entries from 1 Mar 2026 to 20 Mar 2026.',
  );
  // The era would begin after the journal's last day, so there is no span to describe.
  expect(describeEraCoverage(open, until('2026-02-28'))).toBe('');
  expect(describeEraCoverage(open, null)).toBe('');
  // Both ends are set, so nothing is open that would need explaining.
  expect(describeEraCoverage(draft('2026-03-01', '2026-03-02'), until('2026-03-20'))).toBe('');
});

test('of two milestones equally near, the later one is taken', () => {
  const milestones = ['2026-03-20', '2026-03-13', '2026-03-07'].map((id) => ({
    id,
    epochDay: day(id),
  }));
  // 13 and 7 March both lie three days from the 10th. The earlier item in the list is kept on a
  // tie, so the later day wins only because the list runs newest first.
  expect(nearestMilestone('2026-03-10', milestones)?.id).toBe('2026-03-13');
  expect(nearestMilestone('2026-03-08', milestones)?.id).toBe('2026-03-07');
  // An empty bound counts as Infinity, which makes all distances equal and leaves the first,
  // newest milestone.
  expect(nearestMilestone('', milestones)?.id).toBe('2026-03-20');
});
