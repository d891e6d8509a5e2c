import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ScheduleRecurrence } from '#lib/data/care/doses/doseSchedule.ts';
import { journal } from '#lib/data/journal.ts';
import {
  epochDayFromIsoDate,
  timestampOfDayAndTime,
  todayEpochDay,
  weekdayOfEpochDay,
} from '#lib/data/rules/epochDay.ts';
import { dailyReminderRule, singleReminderId } from '#lib/data/rules/reminderRules.ts';
import { toasts } from '#lib/shell/toasts/toasts.svelte.ts';
import { openJournal } from '../../../test/openJournal.ts';
import {
  applyPendingDoseAction,
  confirmDoseAction,
  outcomesToTell,
  resolveDoseReminderRoute,
  type PendingDoseAction,
} from './doseActions.ts';

const DAY = epochDayFromIsoDate('2026-06-01')!;
const at = (time: string, day = 0) => timestampOfDayAndTime(DAY + day, time);

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: at('07:00') });
  await openJournal();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

interface Plan {
  readonly drug?: string;
  readonly route?: string;
  readonly amounts?: readonly number[];
  readonly times?: readonly string[];
  readonly dosesPerDay?: number;
  readonly recurrence?: ScheduleRecurrence;
  readonly start?: number;
}

const startRegimen = ({ drug = 'Estradiol', route = 'oral', start = DAY }: Plan = {}) =>
  journal.regimen.upsertEpisode({
    drug,
    route,
    ester: null,
    dose: 3,
    doseUnit: 'mg',
    interval: '',
    startEpochDay: start,
    endEpochDay: null,
    endReason: null,
  });

const startSchedule = async (plan: Plan = {}) => {
  const { amounts = [2, 4], times = ['08:00', '20:00'], dosesPerDay = times.length } = plan;
  const episodeId = await startRegimen(plan);
  await journal.doses.upsertSchedule({
    episodeId,
    recurrence: plan.recurrence ?? { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay,
    doseAmounts: amounts.map((dose) => ({ dose, doseUnit: 'mg' })),
    autoLogFromEpochDay: DAY,
    reminderTimes: times,
  });
  return episodeId;
};

let taps = 0;

/** On the notification of `reminder`, which the phone posted at its time. */
const tap = async (
  action: PendingDoseAction['action'],
  reminder: string,
  tappedAt = at(reminder) + 60_000,
): Promise<PendingDoseAction> => {
  const reminders = await journal.reminders.getReminders();
  taps += 1;
  return {
    id: `tap-${taps}`,
    reminderId: reminders.find(({ time }) => time === reminder)?.id ?? 'gone',
    rule: dailyReminderRule(reminder),
    slotEpochDay: DAY,
    postedAt: at(reminder),
    at: tappedAt,
    drug: 'Estradiol',
    action,
  };
};

/** Ten minutes after the reminder, by the clocks of where the person is. */
const tapOnDay = async (day: number, reminder: string): Promise<PendingDoseAction> => {
  const postedAt = at(reminder, day);
  const answer = await tap('taken', reminder, postedAt + 600_000);
  return { ...answer, slotEpochDay: DAY + day, postedAt };
};

const apply = async (one: PendingDoseAction) => (await applyPendingDoseAction(journal, one)).result;

const listDoses = async (day = 0) =>
  (await journal.doses.getDoses(DAY + day, DAY + day)).map(
    ({ timestamp, dose, status, source }) => {
      const time = new Date(timestamp).toTimeString().slice(0, 5);
      return `${time} ${dose} ${status}${source === 'schedule' ? ' by schedule' : ''}`;
    },
  );

test("the evening's reminder stores the evening's amount, once, though the morning is missing", async () => {
  await startSchedule();
  const evening = await tap('taken', '20:00');
  expect([await apply(evening), await apply(evening)]).toEqual(['logged', 'already']);
  expect(await listDoses()).toEqual(['20:01 4 taken']);
});

test('a regimen without an amount logs its doses, with the amount left open', async () => {
  await startSchedule({ amounts: [0], times: ['08:00'] });
  expect(await apply(await tap('taken', '08:00'))).toBe('logged');
  expect(await listDoses()).toEqual(['08:01 0 taken']);
});

test('a notification with the old name of a drug still logs its dose', async () => {
  await startSchedule({ drug: 'Estradoil', times: ['08:00'] });
  const answer = { ...(await tap('taken', '08:00')), drug: 'Estradoil' };
  const [episode] = await journal.regimen.getEpisodes();
  await journal.regimen.upsertEpisode({ ...episode, drug: 'Estradiol' });
  expect(await apply(answer)).toBe('logged');
  expect(await journal.doses.getDoses(DAY, DAY)).toMatchObject([{ drug: 'Estradiol' }]);
});

test('of equal doses each reminder answers its own, however late and in whatever order', async () => {
  await startSchedule({ amounts: [2] });
  const morning = await tap('taken', '08:00', at('15:30'));
  const evening = await tap('taken', '20:00');
  expect([await apply(morning), await apply(evening)]).toEqual(['logged', 'logged']);
  expect([await apply(evening), await apply(morning)]).toEqual(['already', 'already']);
  expect(await listDoses()).toEqual(['15:30 2 taken', '20:01 2 taken']);
});

test('a dose that the person logged by hand is not logged again', async () => {
  await startSchedule({ amounts: [2] });
  const byHand = { route: 'oral', dose: 2, doseUnit: 'mg', drug: 'Estradiol' };
  await journal.doses.upsertDose({ ...byHand, timestamp: at('19:50') });
  expect(await apply(await tap('taken', '20:00'))).toBe('already');
  expect(await apply(await tap('taken', '08:00', at('20:10')))).toBe('logged');
  expect(await listDoses()).toHaveLength(2);

  // Late by some hours, it is the morning's all the same.
  await journal.doses.upsertDose({ ...byHand, timestamp: at('13:20', 2) });
  const evening = { ...(await tap('taken', '20:00', at('20:10', 2))), slotEpochDay: DAY + 2 };
  expect(await apply(evening)).toBe('logged');

  // Of the evening before.
  await journal.doses.upsertDose({ ...byHand, timestamp: at('00:30', 1) });
  const nextMorning = await tap('taken', '08:00', at('08:10', 1));
  expect(await apply({ ...nextMorning, slotEpochDay: DAY + 1 })).toBe('logged');
});

test('nor is it where only reminders of the person tell of it, and no schedule', async () => {
  await startRegimen();
  for (const time of ['08:00', '20:00']) {
    const rule = dailyReminderRule(time);
    const title = 'Estradiol';
    await journal.reminders.upsertReminder({ ...rule, title, drug: title, enabled: true });
  }
  const byHand = { route: 'oral', dose: 3, doseUnit: 'mg', drug: null };
  await journal.doses.upsertDose({ ...byHand, timestamp: at('20:10') });
  expect(await apply(await tap('taken', '20:00', at('20:20')))).toBe('already');
  // The notification of the morning still stood beside it.
  expect(await apply(await tap('taken', '08:00', at('20:21')))).toBe('logged');
  expect(await listDoses()).toEqual(['20:10 3 taken', '20:21 3 taken']);

  for (const reminder of ['08:00', '20:00']) {
    const late = await tap('taken', reminder, at('20:30', 1));
    const next = { slotEpochDay: DAY + 1, postedAt: at(reminder, 1), at: late.at + taps };
    expect(await apply({ ...late, ...next })).toBe('logged');
  }

  // The morning's may be ticked in the evening's entry, and an injection wait for the next day.
  const weekly = { recurrence: 'EVERY_N_DAYS', interval: 7, anchorEpochDay: DAY } as const;
  const rules = [
    { drug: 'Progesterone', rule: dailyReminderRule('09:00'), loggedAt: at('21:30') },
    {
      drug: 'Testosterone',
      rule: { ...dailyReminderRule('09:30'), ...weekly },
      loggedAt: at('18:00', 1),
    },
  ];
  for (const { drug, rule, loggedAt } of rules) {
    await startRegimen({ drug });
    await journal.reminders.upsertReminder({ ...rule, title: drug, drug, enabled: true });
    await journal.doses.upsertDose({ ...byHand, drug, timestamp: loggedAt });
    const answer = await tap('taken', rule.time, loggedAt + 300_000);
    expect(await apply({ ...answer, drug })).toBe('already');
  }
});

test("the morning's dose, logged before the evening's reminder, is not taken for the evening's", async () => {
  await startSchedule({ amounts: [2] });
  const byHand = { route: 'oral', dose: 2, doseUnit: 'mg', drug: 'Estradiol' };
  await journal.doses.upsertDose({ ...byHand, timestamp: at('18:30') });
  // The morning's notification may still stand.
  expect(await apply(await tap('taken', '08:00', at('18:35')))).toBe('already');
  expect(await apply(await tap('taken', '20:00'))).toBe('logged');
  expect(await apply(await tap('taken', '08:00', at('20:05')))).toBe('already');
  expect(await listDoses()).toEqual(['18:30 2 taken', '20:01 2 taken']);
});

test("an evening's dose logged by hand after midnight is not logged again by a late tap", async () => {
  const episode = await startSchedule({ amounts: [2], times: ['21:00'] });
  const byHand = { route: 'oral', dose: 2, doseUnit: 'mg', drug: 'Estradiol' };
  await journal.doses.upsertDose({ ...byHand, timestamp: at('00:30', 1) });
  const evening = await tap('taken', '21:00', at('07:40', 1));
  expect(await apply(evening)).toBe('already');

  // Nor is the next evening's, which comes second on its day.
  await journal.doses.upsertDose({ ...byHand, timestamp: at('21:30', 1) });
  const next = { ...evening, slotEpochDay: DAY + 1, postedAt: at('21:00', 1), at: at('22:00', 1) };
  expect(await apply(next)).toBe('already');

  // Reminders go with the regimen, and with them the knowledge of when it was taken.
  await journal.regimen.endEpisode(episode, DAY + 1);
  expect([await apply(evening), await apply(next)]).toEqual(['already', 'already']);
  expect(await listDoses()).toEqual([]);
  expect(await listDoses(1)).toHaveLength(2);
});

test('"Skip" marks the dose that the schedule logged for its reminder, and no other', async () => {
  await startSchedule();
  const skip = await tap('skipped', '20:00');
  vi.setSystemTime(at('09:00', 1));
  await journal.doses.autoLogDueDoses(DAY + 1);
  const first = await applyPendingDoseAction(journal, skip);
  expect(first.result).toBe('logged');
  expect(await apply(skip)).toBe('already');
  expect(await listDoses()).toEqual(['12:00 2 taken by schedule', '20:00 4 skipped by schedule']);
  expect((await journal.doses.getDoseById(first.doseId!))?.autoLogSlot?.indexInDay).toBe(1);
});

test('a late "Skip" finds the missing dose of equal ones', async () => {
  await startSchedule({ amounts: [2] });
  const evening = await tap('taken', '20:00');
  const morning = await tap('skipped', '08:00', at('09:00', 1));
  expect(await apply(evening)).toBe('logged');
  vi.setSystemTime(at('09:00', 1));
  await journal.doses.autoLogDueDoses(DAY + 1);
  expect([await apply(morning), await apply(morning)]).toEqual(['logged', 'already']);
  expect((await listDoses()).sort()).toEqual(['12:00 2 skipped by schedule', '20:01 2 taken']);
});

test('an answer and the automatic log never both write a dose, also after a journey', async () => {
  const logDue = () => journal.doses.autoLogDueDoses(todayEpochDay());
  vi.stubEnv('TZ', 'Europe/Warsaw');
  await startSchedule({ amounts: [2], times: ['08:00'] });
  await logDue();
  const skip = await tap('skipped', '08:00');
  vi.stubEnv('TZ', 'America/New_York');
  vi.setSystemTime(at('07:00', 1));
  expect(await apply(skip)).toBe('logged');
  await logDue();
  expect((await listDoses()).map((dose) => dose.slice(6))).toEqual(['2 skipped']);

  // Both begin when the journal opens, whichever gets ahead.
  for (let day = 1; day <= 12; day += 1) {
    vi.setSystemTime(at('07:00', day + 1));
    const times = { slotEpochDay: DAY + day, postedAt: at('08:00', day), at: at('08:10', day) };
    const answered = apply({ ...skip, ...times, action: 'taken' });
    for (let step = 1; step < day; step += 1) await journal.doses.getDoseById(`${step}`);
    await Promise.all([answered, logDue()]);
    expect(await listDoses(day)).toHaveLength(1);
  }
});

test.each([
  ['Europe/Warsaw', 'Europe/London'],
  ['Europe/Warsaw', 'Asia/Tokyo'],
  ['Europe/Warsaw', 'America/New_York'],
  ['America/Los_Angeles', 'Pacific/Auckland'],
  ['Pacific/Auckland', 'Europe/Warsaw'],
])('answers wait from %s to %s, and keep their moments and days', async (from, to) => {
  vi.stubEnv('TZ', from);
  vi.setSystemTime(at('07:00'));
  await startSchedule();
  const answers = [
    await tapOnDay(0, '08:00'),
    await tapOnDay(0, '20:00'),
    await tapOnDay(1, '08:00'),
  ];
  vi.stubEnv('TZ', to);
  answers.push(await tapOnDay(2, '20:00'), await tapOnDay(3, '08:00'));
  vi.setSystemTime(at('21:00', 4));
  for (const answer of answers) expect(await apply(answer)).toBe('logged');
  for (let start = 0; start < 2; start += 1) {
    await journal.doses.autoLogDueDoses(todayEpochDay());
  }
  for (const answer of answers) expect(await apply(answer)).toBe('already');

  const doses = await journal.doses.getDoses(DAY - 1, DAY + 5);
  const byPerson = doses.filter(({ source }) => source === 'person');
  expect(byPerson.map(({ timestamp, dose }) => [timestamp, dose])).toEqual(
    answers.map((answer) => [answer.at, answer.rule!.time === '08:00' ? 2 : 4]),
  );
  const slots = doses.flatMap(({ autoLogSlot }) => autoLogSlot ?? []);
  expect(slots.map(({ epochDay, indexInDay }) => [epochDay - DAY, indexInDay])).toEqual([
    [1, 1],
    [2, 0],
    [3, 1],
  ]);
  const span = { fromEpochDay: DAY, toEpochDay: DAY + 3 };
  const compared = await journal.doses.getComparison(span);
  const { rows, unmatched } = compared.reason === null ? compared.comparison : {};
  expect([rows?.filter(({ dose }) => dose), unmatched]).toEqual([rows, []]);
  expect(rows).toHaveLength(8);
});

test('a reminder of an earlier rhythm still stands for the dose of its day', async () => {
  const episodeId = await startSchedule({ amounts: [2], times: ['08:00'] });
  const byHand = { route: 'oral', dose: 2, doseUnit: 'mg', drug: 'Estradiol' };
  await journal.doses.upsertDose({ ...byHand, timestamp: at('08:20', 1) });
  vi.setSystemTime(at('09:00', 3));
  await journal.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'weekdays', weekdays: [weekdayOfEpochDay(DAY + 3)] },
    dosesPerDay: 1,
    doseAmounts: [{ dose: 2, doseUnit: 'mg' }],
    autoLogFromEpochDay: DAY,
  });
  const old = await tap('taken', '08:00');
  const answer = (day: number, action = old.action) =>
    apply({ ...old, action, slotEpochDay: DAY + day, at: at('08:30', day) });
  expect([await answer(0), await answer(1), await answer(2)]).toEqual(Array(3).fill('already'));
  expect(await answer(2, 'skipped')).toBe('logged');
  expect([await listDoses(), await listDoses(1), await listDoses(2)]).toEqual([
    ['12:00 2 taken by schedule'],
    ['08:20 2 taken'],
    ['12:00 2 skipped by schedule'],
  ]);
});

test('a reminder knows its place when there are fewer reminders than doses, or a changed one', async () => {
  await startSchedule({ times: ['19:00'], dosesPerDay: 2 });
  expect(await apply(await tap('taken', '19:00'))).toBe('logged');
  expect(await listDoses()).toEqual(['19:01 4 taken']);

  await openJournal();
  await startSchedule({ times: ['06:00', '13:00'] });
  const second = (await journal.reminders.getReminders()).find(({ time }) => time === '13:00')!;
  await journal.reminders.upsertReminder({ ...second, time: '13:30', autoSource: null });
  expect(await apply(await tap('taken', '13:30'))).toBe('logged');
  expect(await listDoses()).toEqual(['13:31 4 taken']);
});

test('the time of a dose comes from the tap and the reminder, never from the clock', async () => {
  await startRegimen({ route: 'subcut' });
  const late = await tap('taken', '21:00', at('07:30', 1));
  const unruled = { ...late, id: 'b', rule: undefined, reminderId: 'gone' };
  vi.setSystemTime(at('12:00', 5));
  expect(await apply(late)).toBe('logged');
  expect(await apply({ ...late, slotEpochDay: undefined })).toBe('already');
  expect(await apply({ ...unruled, postedAt: at('09:00') })).toBe('logged');
  expect(await apply({ ...unruled, slotEpochDay: undefined, postedAt: at('18:00') })).toBe(
    'logged',
  );
  expect(await listDoses()).toEqual(['12:00 3 taken', '18:00 3 taken', '21:00 3 taken']);
  const [{ route }] = await journal.doses.getDoses(DAY, DAY);
  expect(route).toBe('sc');
});

test('where no dose can be meant, none is written', async () => {
  const taken = await tap('taken', '08:00');
  await startRegimen({ drug: 'Progesterone' });
  await startRegimen({ drug: 'Spironolactone' });
  expect(await apply(taken)).toBe('noRegimen');

  const everyNDays = { kind: 'everyNDays', everyNDays: 2 } as const;
  const episodeId = await startSchedule({ recurrence: everyNDays, times: ['08:00'] });
  const dayOff = { ...taken, slotEpochDay: DAY + 1 };
  expect(await apply({ ...dayOff, action: 'skipped' })).toBe('nothingDue');
  const pause = { startEpochDay: DAY + 2, endEpochDay: DAY + 3, reason: 'planned' };
  await journal.doses.upsertPause({ ...pause, episodeId });
  const paused = { ...taken, slotEpochDay: DAY + 2, action: 'skipped' } as const;
  expect(await apply(paused)).toBe('nothingDue');
  expect(await listDoses(1)).toEqual([]);
  expect(await apply(dayOff)).toBe('logged');
  expect(await listDoses(1)).toEqual(['08:00 3 taken']);

  await startRegimen({ drug: ' estradiol' });
  expect(await apply(taken)).toBe('multipleRegimens');
  expect(await listDoses()).toEqual([]);
});

test('of one drug taken in two ways, each reminder answers its own, also at the same time', async () => {
  await startSchedule({ route: 'patch', amounts: [50], times: ['08:00'] });
  const patch = await tap('taken', '08:00', at('09:00', 1));
  await startSchedule({ route: 'gel', amounts: [1], times: ['08:00'] });
  const reminders = await journal.reminders.getReminders();
  const gel = { ...patch, id: 'gel', reminderId: reminders.at(-1)!.id };
  expect([await apply(patch), await apply(gel), await apply(gel)]).toEqual([
    'logged',
    'logged',
    'already',
  ]);
  expect(await listDoses()).toEqual(['08:00 50 taken', '08:00 1 taken']);
});

test('a regimen whose last day is set answers its reminders from the first day on', async () => {
  await journal.regimen.endEpisode(await startSchedule({ start: DAY - 9 }), DAY - 1);
  await journal.regimen.endEpisode(
    await startSchedule({ amounts: [4], times: ['08:00'] }),
    DAY + 5,
  );
  const taken = await tap('taken', '08:00');
  expect(await apply({ ...taken, reminderId: singleReminderId(taken.reminderId, DAY) })).toBe(
    'logged',
  );
  expect(await listDoses()).toEqual(['08:01 4 taken']);
});

test('a notification of the regimen before logs nothing, and says why', async () => {
  const old = await startSchedule({ amounts: [2], times: ['08:00'] });
  const taken = await tap('taken', '08:00');
  vi.setSystemTime(at('09:00', 3));
  for (const lastDay of [DAY + 3, DAY + 2]) {
    await journal.regimen.endEpisode(old, lastDay);
    const next = await startSchedule({ amounts: [4], times: ['08:00'], start: DAY + 3 });
    const ofLastDay = { ...taken, slotEpochDay: DAY + 3, at: at('08:10', 3) };
    const outcome = await applyPendingDoseAction(journal, ofLastDay);
    expect(outcome.result).toBe('changedRegimen');
    confirmDoseAction(outcome, () => {});
    expect(toasts().at(-1)!.message).toContain('your earlier Estradiol regimen');
    expect(await listDoses(3)).toEqual([]);
    await journal.regimen.setEpisodeHidden(next, true);
  }
  await startSchedule({ amounts: [4], times: ['08:00'], start: DAY + 3 });
  const own = { ...(await tap('taken', '08:00')), slotEpochDay: DAY + 3, at: at('08:10', 3) };
  expect(await apply(own)).toBe('logged');
  expect(await listDoses(3)).toEqual(['08:10 4 taken']);
});

test('nor does one whose reminder the next regimen has taken over', async () => {
  const old = await startSchedule({ amounts: [2], times: ['08:00'], start: DAY - 5 });
  const [own] = await journal.reminders.getReminders();
  await journal.reminders.upsertReminder({ ...own, time: '09:00', autoSource: null });
  const taken = await tap('taken', '09:00');
  await journal.regimen.endEpisode(old, DAY);
  await journal.doses.upsertSchedule({
    episodeId: await startRegimen(),
    recurrence: { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay: 1,
    doseAmounts: null,
    autoLogFromEpochDay: null,
    reminderTimes: ['09:00'],
    replacedReminders: [own.id],
  });
  expect(await journal.reminders.getReminders()).toHaveLength(1);
  expect(await apply(taken)).toBe('changedRegimen');
  expect(await apply(await tap('taken', '09:00'))).toBe('logged');
});

test('the first answer of a new regimen says nothing of the last dose before it', async () => {
  const weekly = { times: ['08:00'], recurrence: { kind: 'everyNDays', everyNDays: 7 } } as const;
  const old = await startSchedule({ ...weekly, route: 'im', amounts: [4] });
  vi.setSystemTime(at('07:00', 9));
  await journal.regimen.endEpisode(old, DAY + 9);
  await startSchedule({ ...weekly, route: 'im', amounts: [5], start: DAY + 9 });
  const skip = { ...(await tap('skipped', '08:00')), slotEpochDay: DAY + 9, at: at('08:05', 9) };
  vi.setSystemTime(at('07:00', 12));
  await journal.doses.autoLogDueDoses(DAY + 12);
  expect(await apply(skip)).toBe('logged');
  expect(await listDoses(7)).toEqual(['12:00 4 taken by schedule']);
  expect(await listDoses(9)).toEqual(['08:05 5 skipped']);

  const [{ id }] = await journal.doses.getDoses(DAY + 9, DAY + 9);
  await journal.doses.deleteDose(id);
  expect(await apply({ ...skip, action: 'taken' })).toBe('logged');
  expect(await listDoses(9)).toEqual(['08:05 5 taken']);
});

test("a tap on the notification opens a new dose of the reminder's own regimen", async () => {
  await startRegimen({ drug: 'estradiol ' });
  const episode = await startSchedule();
  const [{ id }] = await journal.reminders.getReminders();
  const resolve = (route: string) => resolveDoseReminderRoute(route, journal, at('09:00'));
  const asked = `/care/doses?add=1&reminder=${id}`;
  expect(await resolve(asked)).toBe(`/care/doses?add=1&episode=${episode}`);
  expect(await resolve('/care/doses?add=1&reminder=gone')).toBe('/care/doses?add=1');
  expect(await resolve(`${asked}\n`)).toBe(`${asked}\n`);
});

test('the person is told, and led to the dose', () => {
  const navigate = vi.fn();
  const outcome = { id: 'a', drug: 'Estradiol', slotEpochDay: DAY } as const;
  confirmDoseAction({ ...outcome, action: 'skipped', result: 'logged', doseId: 'd1' }, navigate);
  confirmDoseAction({ ...outcome, action: 'taken', result: 'already' }, navigate);
  const [logged, already] = toasts();
  expect(logged.message).toBe('Estradiol logged as skipped, from your reminder.');
  expect(already.message).toBe('Estradiol was already logged for that day.');
  logged.onAction!();
  expect(navigate).toHaveBeenCalledWith('/care/doses?dose=d1');
  expect(already.actionLabel).toBeUndefined();
});

test('the answers of many days are told once for each drug and what became of it', () => {
  const outcome = { action: 'taken', result: 'logged', slotEpochDay: DAY } as const;
  const pills = ['a', 'b', 'c', 'd'].map((id) => ({ ...outcome, id, drug: 'Estradiol' }));
  const refused = { ...outcome, id: 'e', drug: 'Estradiol', result: 'noRegimen' } as const;
  expect(outcomesToTell(pills)).toEqual(pills);
  expect(outcomesToTell([...pills, refused]).map(({ id }) => id)).toEqual(['d', 'e']);
});

test.each(['taken', 'skipped'] as const)(
  'a dose that was skipped and then taken after all leaves the evening “%s”',
  async (action) => {
    await startSchedule({ amounts: [2] });
    const skip = await tap('skipped', '08:00');
    expect((await applyPendingDoseAction(journal, skip)).result).toBe('logged');
    vi.setSystemTime(at('11:00'));
    await journal.doses.upsertDose({
      timestamp: at('11:00'),
      route: 'oral',
      dose: 2,
      doseUnit: 'mg',
      drug: 'Estradiol',
    });
    vi.setSystemTime(at('21:00'));
    const evening = await tap(action, '20:00');
    expect((await applyPendingDoseAction(journal, evening)).result).toBe('logged');
    expect((await applyPendingDoseAction(journal, evening)).result).toBe('already');
    expect((await journal.doses.getDoses(DAY, DAY)).length).toBe(3);
  },
);
