import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openJournal } from '../../../../test/openJournal.ts';
import { journal } from '#lib/data/journal.ts';
import { epochDayOfYmd, timestampOfDayAndTime } from '#lib/data/rules/epochDay.ts';
import { buildDosePanel, readDoseFacts } from './dosePanel.ts';
import type { DoseAmount } from '#lib/data/care/doses/doseSchedule.ts';
import type { DoseUpsert } from '#lib/data/care/doses/writeDose.ts';

const today = epochDayOfYmd(2026, 3, 15)!;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: timestampOfDayAndTime(today, '12:00') });
  return openJournal();
});
afterEach(() => void vi.useRealTimers());

const panel = async () => {
  const tile = buildDosePanel(await readDoseFacts(journal, today));
  return tile && `${tile.tier}: ${tile.value}, ${tile.note}`;
};

interface Prescription {
  readonly start?: number;
  readonly everyNDays?: number;
  readonly dose?: number;
  readonly dosesPerDay?: number;
  readonly doseAmounts?: readonly DoseAmount[] | null;
  readonly times?: readonly string[];
  readonly logsItself?: boolean;
}

const prescribe = async (
  drug: string,
  {
    start = today,
    everyNDays,
    dose = 4,
    dosesPerDay = 1,
    doseAmounts = null,
    times,
    logsItself,
  }: Prescription = {},
) => {
  const episodeId = await journal.regimen.upsertEpisode({
    drug,
    ester: null,
    dose,
    doseUnit: 'mg',
    route: 'IM',
    interval: '',
    startEpochDay: start,
    endEpochDay: null,
    endReason: null,
  });
  if (everyNDays) {
    await journal.doses.upsertSchedule({
      episodeId,
      recurrence: { kind: 'everyNDays', everyNDays },
      dosesPerDay,
      doseAmounts,
      autoLogFromEpochDay: logsItself ? start : null,
      reminderTimes: times,
    });
  }
  return episodeId;
};
const log = (drug: string, time: string, more: Partial<DoseUpsert> = {}) =>
  journal.doses.upsertDose({
    timestamp: timestampOfDayAndTime(today, time),
    route: 'im',
    dose: 4,
    doseUnit: 'mg',
    drug,
    ...more,
  });

test('the next dose is told: today, on a later day, or none where no schedule names it', async () => {
  expect(await panel()).toBeUndefined();
  await prescribe('Estradiol', { start: today - 40 });
  expect(await panel()).toBe('moment: Estradiol, undefined');
  await prescribe('Progesterone', { start: today + 2, everyNDays: 3 });
  expect(await panel()).toBe('moment: Progesterone, Next Tuesday 17 March');
  await prescribe('Testosterone', { everyNDays: 7 });
  expect(await panel()).toBe('today: Testosterone, A dose today · 4 mg · Intramuscular');
  await log('Testosterone', '08:00');
  expect(await panel()).toBe('today: Testosterone, Logged at 8:00');
  await prescribe('Lupron', { everyNDays: 7 });
  await prescribe('Nebido', { everyNDays: 84 });
  expect(await panel()).toMatch(/^today: Lupron, A dose today .* · also Nebido$/);
});

test('of two doses a day, the tile tells which one is due, beside those of other drugs', async () => {
  const schedule = { everyNDays: 1 };
  await prescribe('Estradiol', { ...schedule, dosesPerDay: 2, times: ['08:00', '20:00'] });
  expect(await panel()).toBe('today: Estradiol, Dose 1 of 2 today · 4 mg · Intramuscular');
  await log('Estradiol', '08:00');
  expect(await panel()).toBe('today: Estradiol, Dose 2 of 2 today · 4 mg · Intramuscular');

  await prescribe('Progesterone', { ...schedule, times: ['22:30'] });
  expect(await panel()).toMatch(/: Estradiol, Dose 2 of 2 today .* · also Progesterone$/);
  await prescribe('Spironolactone', schedule);
  expect(await panel()).toMatch(
    /: Spironolactone, A dose today .* · also Estradiol \(dose 2 of 2\), Progesterone$/,
  );
  await log('Spironolactone', '08:05');
  await log('Estradiol', '20:00');
  expect(await panel()).toMatch(/: Progesterone, A dose today/);
  await log('Progesterone', '22:30');
  expect(await panel()).toMatch(/: Progesterone, Logged at 22:30 · also/);
});

test('with a regimen for the morning and one for the evening, one dose leaves the other open', async () => {
  await prescribe('Estradiol', { everyNDays: 1 });
  await prescribe('Estradiol', { everyNDays: 1, dose: 1 });
  const id = await log('Estradiol', '08:00');
  expect(await panel()).toBe('today: Estradiol, A dose today · 1 mg · Intramuscular');
  await log('Estradiol', '08:00', { id, dose: 1 });
  expect(await panel()).toBe('today: Estradiol, A dose today · 4 mg · Intramuscular');
  await log('Estradiol', '20:00');
  expect(await panel()).toMatch(/Logged at/);
});

test.each([
  // Whoever has forgotten the morning's tablet mustn't take another one at night.
  { logged: ['20:02'], told: 'Logged at 20:02' },
  { logged: ['12:00'], told: 'Dose 2 of 2' },
  { logged: ['18:30'], told: 'Logged at 18:30' },
  // In the afternoon it was the morning's, and the evening's is still to come.
  { logged: ['16:30'], told: 'Dose 2 of 2' },
  { logged: ['16:30', '21:00'], told: 'Logged at 21:00' },
  { dosesPerDay: 3, logged: ['14:10'], told: 'Dose 3 of 3' },
  { dosesPerDay: 3, logged: ['08:00', '20:00'], told: 'Logged at 20:00' },
  { dosesPerDay: 3, logged: ['13:10', '18:00'], told: 'Dose 3 of 3' },
  // Patches are changed together.
  { everyNDays: 3, logged: ['21:00'], told: 'Dose 2 of 2' },
])('a tablet that was left out is over ($dosesPerDay, $logged)', async (plain) => {
  const { everyNDays = 1, dosesPerDay = 2, logged, told } = plain;
  await prescribe('Estradiol', { everyNDays, dosesPerDay });
  for (const time of logged) await log('Estradiol', time);
  expect(await panel()).toContain(told);
});

test.each([
  ['16:30', 'Dose 1 of 2 today · 4 mg · Intramuscular'],
  ['17:30', 'Dose 2 of 2 today · 2 mg · Intramuscular'],
])('at %s, nothing logged yet, the tile tells what to take now', async (time, told) => {
  vi.setSystemTime(timestampOfDayAndTime(today, time));
  const doseAmounts = [4, 2].map((dose) => ({ dose, doseUnit: 'mg' }));
  await prescribe('Estradiol', { everyNDays: 1, dosesPerDay: 2, doseAmounts });
  expect(await panel()).toBe(`today: Estradiol, ${told}`);
});

test('beside a drug for some days, a daily one is told while the person has to take it', async () => {
  const hrefOf = async () => buildDosePanel(await readDoseFacts(journal, today))?.action?.href;
  await prescribe('Cyproterone', { start: today - 1, everyNDays: 2 });
  await log('Cyproterone', '08:00', { timestamp: timestampOfDayAndTime(today - 1, '08:00') });
  await prescribe('Spironolactone', { everyNDays: 1, logsItself: true });
  expect(await panel()).toBe('moment: Cyproterone, Next Monday 16 March');
  expect(await hrefOf()).toBe('/care/doses?add=1');
  const id = await prescribe('Estradiol', { everyNDays: 1 });
  expect(await panel()).toBe('today: Estradiol, A dose today · 4 mg · Intramuscular');
  expect(await hrefOf()).toBe(`/care/doses?add=1&episode=${id}`);
  await log('Estradiol', '08:00');
  expect(await panel()).toBe('moment: Cyproterone, Next Monday 16 March');

  await prescribe('Progesterone', { everyNDays: 1, times: ['06:00'] });
  await prescribe('Testosterone', { everyNDays: 7 });
  expect(await panel()).toMatch(/^today: Testosterone, A dose today .* · also Progesterone$/);
  await log('Testosterone', '08:00');
  const late = await prescribe('Triptorelin', { start: today - 1, everyNDays: 28 });
  expect(await panel()).toBe('today: Triptorelin, No dose logged yet for Saturday 14 March');
  expect(await hrefOf()).toContain(`${late}&date=`);
});

test('an injection can be logged a day early from its tile', async () => {
  const id = await prescribe('Estradiol', { start: today - 9, everyNDays: 10 });
  await log('Estradiol', '08:00', { timestamp: timestampOfDayAndTime(today - 9, '08:00') });
  const tile = buildDosePanel(await readDoseFacts(journal, today));
  expect(tile?.note).toBe('Next Monday 16 March');
  expect(tile?.action?.href).toBe(`/care/doses?add=1&episode=${id}`);
});

test('once one of the tablets that log themselves is logged by hand, none is asked for', async () => {
  const daily = { start: today - 1, everyNDays: 1, dosesPerDay: 2, logsItself: true };
  const episodeId = await prescribe('Estradiol', daily);
  await log('Estradiol', '20:00', {
    timestamp: timestampOfDayAndTime(today - 1, '20:00'),
    source: 'schedule',
    autoLogSlot: { episodeId, epochDay: today - 1, indexInDay: 1 },
  });
  expect(await panel()).toBe("today: Estradiol, Yesterday's dose was logged for you");
  await log('Estradiol', '08:05');
  expect(await panel()).toBe('today: Estradiol, Logged at 8:05');
});

test.each([
  { due: 3, told: 'moment: Estradiol, Next Sunday 29 March' },
  { due: 1, told: 'moment: Estradiol, Next Sunday 29 March' },
  { due: 1, told: 'moment: Estradiol, Next Sunday 29 March', skipped: 'Progesterone' },
  { due: 1, told: 'today: Estradiol, A dose today · 5 mg · Intramuscular', skipped: 'Estradiol' },
  // Whoever ends a regimen on the day of an injection may have left that one out.
  { due: 1, told: 'today: Estradiol, A dose today · 5 mg · Intramuscular', endedOn: today - 1 },
])('a raise asks for no injection right after one that will log itself (%o)', async (old) => {
  vi.setSystemTime(timestampOfDayAndTime(old.endedOn ?? today, '12:00'));
  const start = today - 14 - old.due;
  const id = await prescribe('Estradiol', { start, everyNDays: 14, logsItself: true });
  const timestamp = timestampOfDayAndTime(today - old.due, '12:00');
  if (old.skipped) await log(old.skipped, '12:00', { timestamp, status: 'skipped' });
  await journal.regimen.endEpisode(id, today - 1);
  vi.setSystemTime(timestampOfDayAndTime(today, '12:00'));
  await prescribe('Estradiol', { dose: 5, everyNDays: 14, logsItself: true });
  expect(await panel()).toBe(old.told);
});

test('the first dose of a raise isn’t a late one of the day before', async () => {
  const id = await prescribe('Estradiol', { start: today - 8, everyNDays: 7 });
  await log('Estradiol', '08:30');
  await journal.regimen.endEpisode(id, today);
  await prescribe('Estradiol', { dose: 5, everyNDays: 7 });
  expect(await panel()).toBe('today: Estradiol, Logged at 8:30');
});

test('a skipped dose isn’t told as one that was logged', async () => {
  const episodeId = await prescribe('Estradiol', { start: today - 1, everyNDays: 1 });
  const logYesterdays = (more: Partial<DoseUpsert> = {}) =>
    log('Estradiol', '12:00', {
      timestamp: timestampOfDayAndTime(today - 1, '12:00'),
      source: 'schedule',
      autoLogSlot: { episodeId, epochDay: today - 1, indexInDay: 0 },
      ...more,
    });
  const id = await logYesterdays();
  expect(await panel()).toBe("today: Estradiol, Yesterday's dose was logged for you");
  await logYesterdays({ id, status: 'skipped' });
  expect(await panel()).toMatch(/A dose today/);
  await log('Estradiol', '08:00', { status: 'skipped' });
  expect(await panel()).toBe('moment: Estradiol, Next Monday 16 March');
});

test('a dose that was logged for the person hides none that is due', async () => {
  const prescribeLogged = async (drug: string) => {
    const episodeId = await prescribe(drug, { start: today - 21, everyNDays: 2 });
    await log(drug, '12:00', {
      timestamp: timestampOfDayAndTime(today - 1, '12:00'),
      source: 'schedule',
      autoLogSlot: { episodeId, epochDay: today - 1, indexInDay: 0 },
    });
  };
  await prescribeLogged('Cyproterone');
  await prescribeLogged('Finasteride');
  const forYou = "Yesterday's dose was logged for you · also Finasteride";
  expect(await panel()).toBe(`moment: Cyproterone, ${forYou}`);
  await prescribe('Estradiol', { start: today - 6, everyNDays: 7 });
  const next = 'Next Monday 16 March · also Cyproterone, Finasteride';
  expect(await panel()).toBe(`moment: Estradiol, ${next}`);
});

test('beside the next dose, only drugs of the same day are named', async () => {
  await prescribe('Estradiol', { start: today - 9, everyNDays: 7 });
  await log('Estradiol', '08:00', { timestamp: timestampOfDayAndTime(today - 2, '08:00') });
  await prescribe('Triptorelin', { start: today - 50, everyNDays: 84 });
  expect(await panel()).toBe('moment: Estradiol, Next Friday 20 March');
  await prescribe('Progesterone', { start: today - 9, everyNDays: 14 });
  expect(await panel()).toBe('moment: Estradiol, Next Friday 20 March · also Progesterone');
});

test('a paused dose isn’t asked for, and a planned change of dose is no second drug', async () => {
  const episodeId = await prescribe('Estradiol', { everyNDays: 7 });
  await prescribe('estradiol', { start: today + 10, everyNDays: 7 });
  await journal.doses.upsertPause({
    episodeId,
    startEpochDay: today,
    endEpochDay: today + 3,
    reason: '',
  });
  expect(await panel()).toBe('moment: Estradiol, Next Sunday 22 March');
});

test('a pause without an end is told, and an ended regimen asks for nothing more today', async () => {
  const episodeId = await prescribe('Estradiol', { start: today - 9, everyNDays: 1 });
  const pause = { episodeId, startEpochDay: today - 1, endEpochDay: null, reason: '' };
  const id = await journal.doses.upsertPause(pause);
  expect(await panel()).toBe('moment: Estradiol, Paused since 14 March 2026');
  await journal.doses.deletePause(id);
  expect(await panel()).toMatch(/A dose today/);
  await journal.regimen.endEpisode(episodeId, today);
  expect(await panel()).toBeUndefined();
  expect(await journal.doses.getNextUncoveredSlot(today, today)).toBeNull();
  // Tonight's dose comes before a raise that begins tomorrow.
  const next = await prescribe('estradiol', { start: today + 1, everyNDays: 1, dose: 5 });
  expect(await panel()).toBe('today: Estradiol, A dose today · 4 mg · Intramuscular');
  await journal.regimen.setEpisodeHidden(next, true);
  expect(await panel()).toBeUndefined();
  // A last day that was set ahead is a day like any other.
  await journal.regimen.endEpisode(episodeId, today + 1);
  vi.setSystemTime(timestampOfDayAndTime(today + 1, '12:00'));
  expect(await journal.doses.getNextUncoveredSlot(today + 1, today + 1)).not.toBeNull();
});

test('of several daily drugs, one that is due leads and names the others that are', async () => {
  for (const drug of ['Estradiol', 'Spironolactone', 'Finasteride']) {
    await prescribe(drug, { everyNDays: 1 });
  }
  expect(await panel()).toMatch(/^today: Estradiol, A dose .* · also Spironolactone, Finasteride$/);
  await log('Estradiol', '08:10');
  expect(await panel()).toMatch(/^today: Spironolactone, A dose today .* · also Finasteride$/);
  await log('Spironolactone', '08:11');
  await log('Finasteride', '08:12');
  expect(await panel()).toBe('today: Finasteride, Logged at 8:12 · also Spironolactone, Estradiol');
});

test('a dose that nobody has logged is told, and logged for its day', async () => {
  const id = await prescribe('Testosterone', { start: today - 15, everyNDays: 14 });
  await log('Testosterone', '08:00', { timestamp: timestampOfDayAndTime(today - 15, '08:00') });
  expect(await panel()).toBe('today: Testosterone, No dose logged yet for Saturday 14 March');
  const hrefOf = async () => buildDosePanel(await readDoseFacts(journal, today))?.action?.href;
  expect(await hrefOf()).toBe(`/care/doses?add=1&episode=${id}&date=${today - 1}`);

  // Today's can still be taken in time.
  const other = await prescribe('Progesterone', { everyNDays: 7 });
  expect(await panel()).toMatch(/^today: Progesterone, A dose today · 4 mg · Intramuscular$/);
  expect(await hrefOf()).toBe(`/care/doses?add=1&episode=${other}`);
  await log('Progesterone', '09:00');
  expect(await panel()).toMatch(/^today: Testosterone, No dose logged yet/);
  await log('Testosterone', '09:00');
  expect(await panel()).toBe('today: Progesterone, Logged at 9:00');
});

test('while one daily drug is paused, the panel tells of the other', async () => {
  const episodeId = await prescribe('Cyproterone', { everyNDays: 1 });
  const pause = { episodeId, startEpochDay: today, endEpochDay: today + 9, reason: '' };
  await journal.doses.upsertPause(pause);
  expect(await panel()).toBe('moment: Cyproterone, Next Wednesday 25 March');
  await prescribe('Estradiol', { everyNDays: 1 });
  expect(await panel()).toMatch(/^today: Estradiol, A dose today/);
});

test.each([
  { day: today - 1, time: '23:40', told: 'Logged at 23:40' },
  { day: today, time: '00:30', told: 'Logged at 0:30' },
])('after midnight, none is asked for once the evening’s dose is logged ($time)', async (last) => {
  vi.setSystemTime(timestampOfDayAndTime(today, '00:30'));
  await prescribe('Estradiol', { start: today - 1, everyNDays: 1 });
  expect(await panel()).toMatch(/A dose today/);
  await log('Estradiol', last.time, { timestamp: timestampOfDayAndTime(last.day, last.time) });
  expect(await panel()).toBe(`today: Estradiol, ${last.told}`);
  vi.setSystemTime(timestampOfDayAndTime(today, '08:00'));
  expect(await panel()).toMatch(/A dose today/);

  // On a night shift, the morning's comes early.
  vi.setSystemTime(timestampOfDayAndTime(today, '03:30'));
  await log('Estradiol', '03:30');
  expect(await panel()).toBe('today: Estradiol, Logged at 3:30');
});

test.each([
  { due: '00:00', logged: '00:11' },
  // The last night was long.
  { due: '09:00', logged: '02:31' },
])('a dose that is due at night isn’t hidden by the night before ($due, $logged)', async (last) => {
  vi.setSystemTime(timestampOfDayAndTime(today, '02:40'));
  await prescribe('Estradiol', { start: today - 2, everyNDays: 1, times: [last.due] });
  await log('Estradiol', last.logged, {
    timestamp: timestampOfDayAndTime(today - 1, last.logged),
  });
  expect(await panel()).toMatch(/A dose today/);
});

test('until the schedule logs the evening’s dose at four, nobody is asked for one', async () => {
  vi.setSystemTime(timestampOfDayAndTime(today - 2, '12:00'));
  const doseAmounts = [{ dose: 4, doseUnit: 'mg' }];
  await prescribe('Estradiol', { start: today - 2, everyNDays: 1, doseAmounts, logsItself: true });
  vi.setSystemTime(timestampOfDayAndTime(today, '00:30'));
  await journal.doses.autoLogDueDoses(today);
  expect(await panel()).toBe("today: Estradiol, Yesterday's dose was logged for you");
});
