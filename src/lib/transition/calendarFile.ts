/** One day of the journal as a calendar file (RFC 5545), for the person's own calendar. */
import {
  epochDayOfDate,
  isoDateOfEpochDay,
  timestampOfDayAndTime,
  type EpochDay,
  twoDigits,
} from '#lib/data/rules/epochDay.ts';

export type CalendarHandoffKind = 'appointment' | 'surgery' | 'letterUnlock';

export interface CalendarHandoffEvent {
  readonly kind: CalendarHandoffKind;
  readonly epochDay: EpochDay;
  readonly title: string;
  /** "HH:MM". Without it the event takes the whole day. */
  readonly time?: string;
  readonly nowEpochMs: number;
}

const NEW_LINE = '\r\n';
const LINE_OCTETS = 75;

const octets = new TextEncoder();

export const escapeIcsText = (text: string): string =>
  text.replace(/[\\;,]/g, '\\$&').replace(/\r\n|\r|\n/g, '\\n');

/** Lines are cut by octets, but never inside a character. */
export const foldIcsLine = (line: string): string => {
  let folded = '';
  let length = 0;
  for (const character of line) {
    const size = octets.encode(character).length;
    if (length + size > LINE_OCTETS) {
      folded += `${NEW_LINE} `;
      length = 1;
    }
    folded += character;
    length += size;
  }
  return folded;
};

const icsDate = (day: EpochDay) => isoDateOfEpochDay(day).replaceAll('-', '');

const icsInstant = (ms: number) => new Date(ms).toISOString().replace(/[-:]|\.\d+/g, '');

/** As the clock on the wall shows it, wherever the calendar is read. */
const icsLocalTime = (ms: number) => {
  const date = new Date(ms);
  const time = [date.getHours(), date.getMinutes()].map(twoDigits);
  return `${icsDate(epochDayOfDate(date))}T${time.join('')}00`;
};

export const writeCalendarHandoffIcs = ({
  kind,
  epochDay,
  title,
  time,
  nowEpochMs,
}: CalendarHandoffEvent): string => {
  const start = time
    ? [`DTSTART:${icsLocalTime(timestampOfDayAndTime(epochDay, time))}`, 'DURATION:PT1H']
    : [`DTSTART;VALUE=DATE:${icsDate(epochDay)}`];
  const lines = [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//tavelind//Calendar handoff//EN',
    'BEGIN:VEVENT',
    `UID:${kind}-${epochDay}-${nowEpochMs}@tavelind.invalid`,
    `DTSTAMP:${icsInstant(nowEpochMs)}`,
    ...start,
    `SUMMARY:${escapeIcsText(title)}`,
    'END:VEVENT',
    'END:VCALENDAR',
  ];
  return lines.map((line) => foldIcsLine(line) + NEW_LINE).join('');
};
