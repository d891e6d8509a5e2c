/*
 * Checks how a dilation schedule and its logged sessions are read together: the mark on each day,
 * the rows of a day, the session a tap opens and the earliest day in reach. It then covers the
 * form, which turns a schedule into text fields and back. Nearly all tests share one schedule and
 * count days from its start.
 */
import { expect, test } from 'vitest';
import { isoDateOfEpochDay } from '#lib/data/rules/epochDay.ts';
import { describeStage, readDilationLog } from './dilationLog.ts';
import { draftOfSchedule, stagesOfDraft, type StageDraft } from './scheduleDraft.ts';
import type { Taper } from '#lib/data/health/taper.ts';

/**
 * Day number 20,000 is 4 October 2024, so day 2 of the schedule reads "6 October 2024" below.
 */
const START = 20_000;
/**
 * The stages follow each other without gaps: days 0 to 6, 7 to 12, 13 to 17 and 18 to 26. An
 * interval of 0 means a stage without sessions, and day 27 is past the end.
 */
const taper: Taper = {
  id: 'taper',
  procedureId: 'surgery',
  startEpochDay: START,
  stages: [
    { everyNDays: 1, timesPerDay: 3, days: 7 },
    { everyNDays: 2, days: 6 },
    { everyNDays: 0, days: 5 },
    { everyNDays: 3, days: 9 },
  ],
};
/**
 * Makes one session per note, with an id of day and position: the third session on day 2 is "2-2".
 * An empty note still counts as a session.
 */
const done = (day: number, ...notes: string[]) =>
  notes.map((note, index) => ({ id: `${day}-${index}`, epochDay: START + day, note }));
const range = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => from + index);

test('a schedule marks the days on which sessions are due, and says what holds today', () => {
  const log = readDilationLog(taper, done(8, ''), START + 40);
  const marked = (mark: string) => range(-3, 40).filter((day) => log.markOf(START + day) === mark);
  // Each stage counts its interval from its own first day, hence 7, 9, 11 and then 18, 21, 24. Day
  // 8 is marked as logged although nothing was due on it.
  expect(marked('expected')).toEqual([...range(0, 6), 7, 9, 11, 18, 21, 24]);
  expect(marked('logged')).toEqual([8]);
  expect([2, 9, 15, 19, 27, -1].map((day) => describeStage(taper, START + day))).toEqual([
    '3 times a day',
    'Every 2 days',
    'No sessions in this stage',
    'Every 3 days',
    null,
    null,
  ]);
});

test('a day has a row for each session that is due or done', () => {
  const rows = (sessions: ReturnType<typeof done>, day: number, today = day) =>
    readDilationLog(taper, sessions, START + today)
      .rowsOn(START + day)
      .map(({ title, subtitle, state }) => [title, subtitle.filter(Boolean).join(), state]);
  const [second, third] = ['Session 2 of 3', 'Session 3 of 3'];

  expect(rows(done(2, 'sore'), 2)).toEqual([
    ['Today', 'Session 1 of 3,sore', undefined],
    [second, '', 'Nothing logged'],
    [third, '', 'Nothing logged'],
  ]);
  // Four sessions were logged where three were due, so the fourth has no number. A note takes the
  // place of the word "Logged".
  expect(rows(done(2, '', 'better', '', 'extra'), 2, 3)).toEqual([
    ['6 October 2024', 'Session 1 of 3', 'Logged'],
    [second, 'better', undefined],
    [third, '', 'Logged'],
    ['6 October 2024', 'extra', undefined],
  ]);
  expect([rows([], 7), rows([], 8), rows(done(8, 'easy'), 8)]).toEqual([
    [['Today', '11 October 2024', 'Nothing logged']],
    [['Today', '12 October 2024', 'Nothing expected']],
    [['Today', 'easy', undefined]],
  ]);
});

test('a tap on a day logs what is still due, then opens the last session', () => {
  const opened = (day: number, ...notes: string[]) =>
    readDilationLog(taper, done(day, ...notes), START + 30).sessionToOpen(START + day)?.id;
  // On day 2 three sessions are due: after two a tap starts another, after three it opens the
  // last. Day 8 has none due, so one logged session would be enough to be opened.
  expect([opened(2, '', ''), opened(2, '', '', ''), opened(8), opened(8, '', '')]).toEqual([
    undefined,
    '2-2',
    undefined,
    '8-1',
  ]);
});

test('sessions stay in reach when their schedule is begun anew', () => {
  const ahead = { ...taper, startEpochDay: START + 60 };
  const read = (sessions: ReturnType<typeof done>) => {
    const { isEmpty, earliest } = readDilationLog(ahead, sessions, START + 40);
    return [isEmpty, earliest - START];
  };
  // Without sessions the log begins at the new start, day 60; a session from day 2 pulls it back
  // to there.
  expect([read([]), read(done(2, ''))]).toEqual([
    [true, 60],
    [false, 2],
  ]);
});

test('the form takes up a schedule as it is, and refuses one that can’t be followed', () => {
  const draft = draftOfSchedule(taper, [], START + 9);
  expect(stagesOfDraft(draft.stages)).toEqual(taper.stages);
  expect(draft.startDay).toBe(isoDateOfEpochDay(START));
  const chosen = (...ids: string[]) =>
    draftOfSchedule(
      null,
      ids.map((id) => ({ id })),
      START,
    ).procedureId;
  // A single procedure is chosen in advance, but with two the choice is left to the person.
  expect([chosen('a'), chosen('a', 'b')]).toEqual(['a', '']);

  const isRefused = (...stages: StageDraft[]) => stagesOfDraft(stages) === null;
  const every = (frequency: string, days = '7'): StageDraft => ({ kind: 'every', frequency, days });
  const perDay = (frequency: string): StageDraft => ({ kind: 'perDay', frequency, days: '7' });
  expect(isRefused(every('0'), perDay('10'))).toBe(false);
  expect(isRefused()).toBe(true);
  for (const wrong of [perDay('11'), perDay('2.5'), every('-1'), every(''), every('1', '0.5')]) {
    // The wrong stage follows a valid one, so a single bad stage is enough to refuse the whole
    // schedule.
    expect(isRefused(every('1'), wrong)).toBe(true);
  }
});
