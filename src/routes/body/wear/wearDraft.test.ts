/*
 * Checks how a wear session becomes a draft and a draft becomes a session again. The form shows
 * rounded hours, so the main concern is that untouched fields give back the exact stored times,
 * while changed ones are taken from the draft. The time zone and the moment of saving are fixed,
 * since clock times and days depend on both.
 */
import { expect, test, vi } from 'vitest';
import {
  epochDayFromIsoDate,
  epochDayOfTimestamp,
  timestampOfDayAndTime,
} from '#lib/data/rules/epochDay.ts';
import { wearReminderAt } from '#lib/data/rules/wearing.ts';
import {
  canSaveWearDraft,
  newWearDraft,
  wearDraftOf,
  wearSessionFromDraft,
  type WearSaving,
} from './wearDraft.ts';

// Warsaw changes its clocks between the two dates used below, which the test about another day
// needs.
vi.stubEnv('TZ', 'Europe/Warsaw');

const HOUR_MS = 3_600_000;
const at = (date: string, time: string) => timestampOfDayAndTime(epochDayFromIsoDate(date)!, time);
/**
 * The odd milliseconds are there to get lost: any way through whole minutes or rounded hours would
 * drop them.
 */
const session = {
  id: 'session',
  kind: 'binder',
  startTimestamp: at('2026-03-20', '08:00') + 45_678,
  durationMs: 7 * HOUR_MS + 123_457,
  note: null,
};
/**
 * Set 2.25 hours after the start, at about 10:15. The reminder stores a day and a clock time, not
 * the hours, so those have to be worked out again for the draft.
 */
const reminder = {
  id: 'reminder',
  title: 'Binder check-in',
  enabled: true,
  autoSource: 'wear:session',
  drug: null,
  ...wearReminderAt(session.startTimestamp, 2.25),
  recurrence: null,
  interval: null,
  anchorEpochDay: null,
};
const save = (draft: ReturnType<typeof wearDraftOf>, onPhone = true) =>
  wearSessionFromDraft(draft, 'save', at('2026-04-10', '10:00'), onPhone);

test('a session that is only looked at keeps its times to the millisecond, and its reminder', () => {
  const draft = wearDraftOf(session, [reminder]);
  // 7 hours and 123,457 ms are 7.034 hours, shown as 7.03. The reminder shows as 2.2 hours, which
  // taken literally would be about 10:12, so saving must not recompute it from the rounded number.
  expect(draft).toMatchObject({ durationHours: 7.03, reminderHours: 2.2 });
  const saved = save(draft);
  expect(saved).toMatchObject({ ...session, note: '' });
  expect(wearReminderAt(saved.startTimestamp, saved.reminderHoursAfterStart!)).toEqual({
    epochDay: reminder.epochDay,
    time: reminder.time,
  });
});

// Summer time begins on 29 March 2026, so adding 13 or 14 times 24 hours to the start would be an
// hour off; the clock time has to be set anew on the new day.
test('on another day a session keeps its clock time, also across a clock change', () => {
  const moved = save({ ...wearDraftOf(session, []), day: '2026-04-02', durationHours: 6.5 });
  expect(moved.startTimestamp).toBe(at('2026-04-02', '08:00') + 45_678);
  // A changed duration replaces the old one entirely, without its odd milliseconds.
  expect(moved.durationMs).toBe(6.5 * HOUR_MS);
});

test('a session written down on a later day keeps its day in other time zones', () => {
  const day = epochDayFromIsoDate('2026-03-20')!;
  const draft = { ...newWearDraft('binder', day, 'backfill'), durationHours: 8 };
  const { startTimestamp } = save(draft);
  // On that day New York is 5 hours behind Warsaw and Tokyo 8 ahead, so the start has to lie
  // between 05:00 and 16:00 in Warsaw to stay on the same day in both.
  for (const zone of ['Europe/London', 'America/New_York', 'Asia/Tokyo']) {
    vi.stubEnv('TZ', zone);
    expect(epochDayOfTimestamp(startTimestamp)).toBe(day);
  }
  // The tests that follow count on Warsaw time again.
  vi.stubEnv('TZ', 'Europe/Warsaw');
});

// Three answers are told apart: undefined leaves the reminder as it is, null removes it, and a
// number sets it that many hours after the start. Off the phone, even a changed draft gives
// undefined.
test('the reminder is left alone, taken away or moved', () => {
  const draft = wearDraftOf(session, [reminder]);
  const hoursOf = (part: object, onPhone = true) =>
    save({ ...draft, ...part }, onPhone).reminderHoursAfterStart;
  expect(hoursOf({ reminderHours: 3 }, false)).toBeUndefined();
  expect(hoursOf({ reminderEnabled: false })).toBeNull();
  expect(hoursOf({ reminderHours: 3 })).toBe(3);
});

// The duration must be a positive number within reason. With the default step, a reminder that is
// switched on without hours doesn't stand in the way; with 'keep' it does.
test.each<{ part: object; step?: WearSaving; can: boolean }>([
  { part: { durationHours: 6.5 }, can: true },
  { part: { durationHours: 0 }, can: false },
  { part: { durationHours: -2 }, can: false },
  { part: { durationHours: null }, can: false },
  { part: { durationHours: Number.NaN }, can: false },
  { part: { durationHours: 9_999_999_999 }, can: false },
  // One that is over is reminded of no more.
  { part: { durationHours: 1, reminderEnabled: true }, can: true },
  { part: { reminderEnabled: true }, step: 'keep', can: false },
  { part: { reminderEnabled: true, reminderHours: -1 }, step: 'keep', can: true },
  { part: { reminderEnabled: true, reminderHours: 1e6 }, step: 'keep', can: false },
])('$part can be saved: $can', ({ part, step = 'save', can }) => {
  const draft = { ...newWearDraft('binder', 20_000, 'backfill'), ...part };
  expect(canSaveWearDraft(draft, step, true)).toBe(can);
});
