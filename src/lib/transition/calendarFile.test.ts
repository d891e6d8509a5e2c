/*
 * Pins the exact text of the calendar file, then escaping and folding on their own.
 */
import { expect, test } from 'vitest';
import { epochDayFromIsoDate } from '#lib/data/rules/epochDay.ts';
import {
  escapeIcsText,
  foldIcsLine,
  writeCalendarHandoffIcs,
  type CalendarHandoffEvent,
} from './calendarFile.ts';

/**
 * Months count from 0 in `Date.UTC`, so this instant is 2 January, 03:04:05. It is written in UTC
 * with a Z, while 09:30 stays local and has none.
 */
const visit: CalendarHandoffEvent = {
  kind: 'appointment',
  epochDay: epochDayFromIsoDate('2026-03-14')!,
  title: 'Endo check, room 4; bring results',
  time: '09:30',
  nowEpochMs: Date.UTC(2026, 0, 2, 3, 4, 5),
};

test('an event with a time lasts an hour of the clock on the wall', () => {
  expect(writeCalendarHandoffIcs(visit).split('\r\n')).toEqual([
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//tavelind//Calendar handoff//EN',
    'BEGIN:VEVENT',
    `UID:appointment-${visit.epochDay}-${visit.nowEpochMs}@tavelind.invalid`,
    'DTSTAMP:20260102T030405Z',
    'DTSTART:20260314T093000',
    'DURATION:PT1H',
    'SUMMARY:Endo check\\, room 4\\; bring results',
    'END:VEVENT',
    'END:VCALENDAR',
    '',
  ]);
});

test('an event without a time takes the whole day', () => {
  // An empty time counts as no time.
  const file = writeCalendarHandoffIcs({ ...visit, time: '' });
  expect(file).toContain('\r\nDTSTART;VALUE=DATE:20260314\r\nSUMMARY:');
});

test('a title can neither end its line nor its value', () => {
  // CR LF is matched as a pair first, so it gives one escaped break, not two.
  expect(escapeIcsText('a\\b: "c"\r\nd\re\nf')).toBe('a\\\\b: "c"\\nd\\ne\\nf');
});

// A continuation's leading space counts towards its 75 octets: 108 octets split into 75 and 33 + 1
// = 34.
test.each([
  ['plain letters', `SUMMARY:${'a'.repeat(100)}`, [75, 34]],
  ['a letter of two octets on the edge', `${'a'.repeat(74)}łb`, [74, 4]],
  ['a letter of two halves on the edge', `${'a'.repeat(73)}🌱`, [73, 5]],
  ['a full line', 'a'.repeat(75), [75]],
])('%s are folded between characters', (_, line, lengths) => {
  const folded = foldIcsLine(line);
  expect(folded.split('\r\n').map((part) => new TextEncoder().encode(part).length)).toEqual(
    lengths,
  );
  expect(folded.replaceAll('\r\n ', '')).toBe(line);
});
