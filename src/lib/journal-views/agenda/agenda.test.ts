/*
 * Writes records into a journal, runs them through readAgendaInputs and buildAgenda, and checks
 * what a person would see of the coming weeks and of a dose that nobody logged. A journal is
 * opened before each test, and the helpers reach it through one shared variable. Days are offsets
 * from a fixed today that is handed to the code. The last test goes past the agenda and turns the
 * marks of a single day into list rows.
 */
import { beforeEach, expect, test } from 'vitest';
import { openJournal } from '../../../../test/openJournal.ts';
import { journal, type Journal } from '#lib/data/journal.ts';
import { epochDayOfYmd } from '#lib/data/rules/epochDay.ts';
import { buildAgenda, readAgendaInputs } from './agenda.ts';
import { comingMarksToRows } from './agendaMarks.ts';

const today = epochDayOfYmd(2026, 3, 15)!;

/**
 * Set only once openJournal is through, so the helpers may use it inside a test but not while the
 * module loads.
 */
let areas: Journal;
beforeEach(async () => {
  await openJournal();
  areas = journal;
});

/**
 * Reads everything anew at each call, so a test can write, look, write more and look again.
 */
const agenda = async () => buildAgenda(await readAgendaInputs(areas, today));
const visit = (daysAhead: number, place: string | null = null) =>
  areas.appointments.upsertAppointment({ epochDay: today + daysAhead, kind: 'Blood test', place });

/** One dose every so many days, ever since `start`. */
const prescribe = async (everyNDays: number, start: number, logsFrom: number | null) => {
  // The episode has to come first, because the schedule refers to it by its id.
  const episodeId = await areas.regimen.upsertEpisode({
    drug: 'Estradiol',
    ester: null,
    dose: 4,
    doseUnit: 'mg',
    route: 'im',
    interval: '',
    startEpochDay: start,
    endEpochDay: null,
    endReason: null,
  });
  await areas.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays },
    dosesPerDay: 1,
    doseAmounts: null,
    autoLogFromEpochDay: logsFrom,
  });
};

// The window is 30 days with today as the first, so day 29 is its last and the visit on day 30
// drops out. Four marks are left, on days 2, 2, 4 and 29; three are shown, and the fourth is
// folded.
test('the first three days to come are shown, the others folded', async () => {
  expect(await agenda()).toBeUndefined();
  for (const daysAhead of [30, 29, 4, 2]) await visit(daysAhead);
  await areas.procedures.upsertProcedure({
    name: 'Surgery',
    kind: 'custom',
    surgeryEpochDay: today + 2,
  });
  const { shown, folded } = (await agenda())!;
  const mark = ({ kind, epochDay }: (typeof shown)[number]) => `${kind} ${epochDay - today}`;
  expect(shown.map(mark)).toEqual(['appointment 2', 'surgery 2', 'appointment 4']);
  expect(folded.map(mark)).toEqual(['appointment 29']);
});

test('today’s only visit opens itself; several lead to their list, the earliest in front', async () => {
  const procedureId = await areas.procedures.upsertProcedure({ name: 'Top surgery' });
  const id = await areas.appointments.upsertAppointment({
    epochDay: today,
    procedureId,
    place: 'Clinic',
    time: '14:30',
  });
  // The visit has no kind, so its title comes from the procedure. As the only one today, it puts
  // its own id in the link.
  expect((await agenda())!.shown).toEqual([
    {
      kind: 'appointment',
      epochDay: today,
      href: `/health/appointments/${id}`,
      visit: { title: 'Consult: Top surgery', time: '14:30', place: 'Clinic', more: 0 },
    },
  ]);
  // Written second but earlier in the day, so it takes the front place. The link falls back to the
  // list, and `more` counts the other visit.
  await areas.appointments.upsertAppointment({
    epochDay: today,
    kind: 'Blood test',
    time: '10:00',
  });
  expect((await agenda())!.shown).toMatchObject([
    { href: '/health/appointments', visit: { title: 'Blood test', time: '10:00', more: 1 } },
  ]);
});

// The search goes back seven days and ends yesterday. Weekly from day -10 has slots on -10 and -3,
// so -3 is found; every three days from -7 gives -7, -4 and -1, and the latest counts. Fortnightly
// from -8 lies just outside. In the last row the slot on -3 isn't before the day from which the
// schedule logs by itself, so nothing is told.
test.each([
  { schedule: 'weekly, three days ago', everyNDays: 7, start: today - 10, passed: today - 3 },
  {
    schedule: 'every three days: the last one',
    everyNDays: 3,
    start: today - 7,
    passed: today - 1,
  },
  { schedule: 'every day', everyNDays: 1, start: today - 7, passed: undefined },
  { schedule: 'fortnightly, longer ago', everyNDays: 14, start: today - 8, passed: undefined },
  {
    schedule: 'weekly, to be logged by itself',
    everyNDays: 7,
    start: today - 10,
    logsFrom: today - 10,
    passed: undefined,
  },
])('a dose that nobody logged: $schedule', async ({ everyNDays, start, logsFrom, passed }) => {
  await prescribe(everyNDays, start, logsFrom ?? null);
  // No agenda at all and an agenda without a passed dose both read as undefined here.
  expect((await agenda())?.passedDoseDay).toBe(passed);
});

test('what comes on a later day leads to its area', async () => {
  await areas.milestones.upsertMilestone({ name: 'Out', epochDay: today + 1 });
  const marks = await areas.dayAhead.getDayAhead(today + 1, today + 1, today);
  expect(comingMarksToRows(marks)).toEqual([
    {
      key: 'coming-milestone',
      icon: 'summit',
      title: 'Milestone',
      href: '/transition/milestones',
    },
  ]);
});
