/*
 * Checks the rules behind the hair removal screen without drawing it: which typed minutes may be
 * saved, and how sessions are sorted into weeks and areas. Days are plain numbers counted back
 * from a fixed today, and the lists run from the earliest day to the latest, as the functions
 * expect.
 */
import { expect, test } from 'vitest';
import { canSaveSession, newSessionDraft, sessionFromDraft } from './sessionDraft.ts';
import { lastDayOfAreas, sessionsBetween, weeksSinceLastSession } from './sessionLog.ts';
import type { HairRemovalSession } from '#lib/data/body/hairRemoval.ts';
import type { HairRemovalArea } from '#lib/data/body/hairRemovalAreas.ts';

const TODAY = 20_000;
/**
 * Only the fields that the log functions read are filled in, which is why the cast is needed. A
 * negative number of days lies in the future, as a planned session does.
 */
const session = (daysAgo: number, area: HairRemovalArea = 'chin') =>
  ({ id: `${area} ${daysAgo}`, epochDay: TODAY - daysAgo, area }) as HairRemovalSession;

// Rows that can't be saved leave out the stored value, since such a draft is never turned into a
// session here.
test.each([
  ['', true, null],
  [' 60 ', true, 60],
  ['1440', true, 1440],
  ['0', false],
  ['1441', false],
  ['1,5', false],
  ['an hour', false],
])('minutes typed as "%s"', (minutes, canSave, stored?: number | null) => {
  const draft = { ...newSessionDraft(TODAY), minutes };
  expect(canSaveSession(draft)).toBe(canSave);
  if (canSave) expect(sessionFromDraft(draft).minutes).toBe(stored);
});

// Whole weeks count: 6 days ago is still week 0, 7 days is week 1. In the fourth row the planned
// session is passed over and 14 / 7 gives 2.
test.each([
  [[], 0],
  [[session(6)], 0],
  [[session(7)], 1],
  [[session(30), session(14), session(-3)], 2],
  [[session(-3)], 0],
])('sessions %# are first shown in the week that holds the last one', (sessions, weeks) => {
  expect(weeksSinceLastSession(sessions, TODAY)).toBe(weeks);
});

test('a planned session doesn’t count as the last one of its area', () => {
  const last = lastDayOfAreas([session(40), session(9), session(2, 'legs'), session(-5)], TODAY);
  expect([...last]).toEqual([
    ['chin', TODAY - 9],
    ['legs', TODAY - 2],
  ]);
});

test('a week lists its latest day first, and each day as it was written', () => {
  // The session of 7 days ago falls just outside the week, and the two of yesterday keep their
  // written order.
  const sessions = [session(7), session(6), session(1), session(1, 'legs'), session(0)];
  const shown = sessionsBetween(sessions, { start: TODAY - 6, end: TODAY });
  expect(shown.map(({ id }) => id)).toEqual(['chin 0', 'chin 1', 'legs 1', 'chin 6']);
});
