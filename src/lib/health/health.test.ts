/*
 * Tests the rules for cycle tracking, for the entry after an appointment and for the answers noted
 * during one, mostly at their limits. Days and times are passed in, so the results don't depend on
 * the clock. The answers are state shared between calls: the last test writes, reads and writes
 * again in a fixed order, and then clears them through the session reset hooks.
 */
import { expect, test } from 'vitest';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import { runSessionResetHooks } from '#lib/data/journal/resetHooks.ts';
import { startOfDayTimestamp } from '#lib/data/rules/epochDay.ts';
import { isCycleTrackingOn } from './cycleTracking.ts';
import { buildDebriefRecordLines, isDebriefOffered } from './debrief.ts';
import {
  keepInTheRoomAnswers,
  readInTheRoomAnswers,
  readInTheRoomDraft,
} from './inTheRoomAnswers.ts';

const today = 20_500;

test('cycle tracking follows testosterone until the person chooses', () => {
  // The last moment of today, which shows that an episode still counts throughout its final day.
  const now = startOfDayTimestamp(today + 1) - 1;
  const isOn = (drug: string, endEpochDay: number | null, choice: boolean | null = null) => {
    const episode = { drug, startEpochDay: today - 9, endEpochDay } as RegimenEpisode;
    return isCycleTrackingOn([episode], now, choice);
  };
  expect([isOn('T gel', null), isOn('Testosteron', today)]).toEqual([true, true]);
  // One episode ended yesterday. The other drug contains the word testosterone but doesn't count
  // as it, so a plain text search wouldn't do.
  expect([isOn('T gel', today - 1), isOn('Methyltestosterone', null)]).toEqual([false, false]);
  // An explicit false has to win over a running episode, not be taken for a missing choice.
  expect([isOn('T gel', null, false), isOn('Estradiol', null, true)]).toEqual([false, true]);
});

test('an appointment can be written about once, for a week, if there were questions', () => {
  const asked = { appointmentId: 'a', itemCount: 1, dismissed: false, debriefEntryId: null };
  // The seventh day is still included: 7 <= 7 holds, 8 <= 7 doesn't.
  const offered = [0, 7, 8, 300].filter((ago) => isDebriefOffered(asked, today - ago, today));
  expect(offered).toEqual([0, 7]);
  const others = [
    { ...asked, itemCount: 0 },
    { ...asked, dismissed: true },
    { ...asked, debriefEntryId: 7 },
  ];
  // One day after the visit the period is open, so only the changed field can refuse.
  expect(others.filter((state) => isDebriefOffered(state, today - 1, today))).toEqual([]);
});

test('since the appointment: results and side effects by day, results first', () => {
  const lines = buildDebriefRecordLines(
    [
      { epochDay: today, analyte: 'Estradiol', value: 120.5, unit: 'pg/mL' },
      { epochDay: today, analyte: 'Ratio', value: 2, unit: '' },
    ],
    [
      { epochDay: today, name: 'Headache', severity: 3 },
      { epochDay: today - 1, name: 'Tiredness', severity: null },
    ],
  );
  // Three lines share a day and keep the order they were joined in, because sorting is stable. The
  // empty unit leaves no trailing space after "Ratio 2".
  expect(lines.map(({ text }) => text)).toEqual([
    'Tiredness',
    'Estradiol 120.5 pg/mL',
    'Ratio 2',
    'Headache (3/5)',
  ]);
});

test('what was said at an appointment is kept until the journal locks', () => {
  const items = [
    { id: '1', content: 'Dose?' },
    { id: '2', content: 'Next visit?' },
    { id: '3', content: 'Labs?' },
  ];
  const texts = { '3': ' in May ', '1': 'stays', '2': '  ' };
  keepInTheRoomAnswers('visit', items, texts);
  // Changing the object afterwards must not reach the answers already kept.
  texts['1'] = 'changed later';

  expect(readInTheRoomAnswers('visit')).toEqual([
    { question: 'Dose?', answer: 'stays' },
    { question: 'Labs?', answer: 'in May' },
  ]);
  // The draft returns the text with its spaces, unlike the trimmed answer above, and leaves out
  // the unknown id '4'.
  expect(readInTheRoomDraft('visit', ['3', '4'])).toEqual({ '3': ' in May ' });
  expect(readInTheRoomAnswers('another')).toEqual([]);

  // Asked, and taken off the list; another is worded anew.
  keepInTheRoomAnswers('visit', [{ id: '3', content: 'Next labs?' }], { '3': 'in June' });
  // The second call named only item 3, yet the answer to item 1 survives.
  expect(readInTheRoomAnswers('visit')).toEqual([
    { question: 'Dose?', answer: 'stays' },
    { question: 'Next labs?', answer: 'in June' },
  ]);

  runSessionResetHooks();
  expect([readInTheRoomAnswers('visit'), readInTheRoomDraft('visit', ['3'])]).toEqual([[], {}]);
});
