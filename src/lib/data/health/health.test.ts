/*
 * Runs the health areas of a journal that is opened anew before each test, and checks the
 * functions of the taper plan on plain values. Most rules here span several areas, so a test often
 * writes through one and reads through another: a debrief is saved with an entry and found through
 * the checklists. The variables areas and files are filled by beforeEach, so nothing may read them
 * while the tests are still being declared.
 */
import { beforeEach, expect, test } from 'vitest';
import { openJournal } from '../../../../test/openJournal.ts';
import { todayEpochDay } from '../rules/epochDay.ts';
import {
  hideTaperSessionsWithoutDilation,
  normalizeTaperStages,
  pairSessionsWithSlots,
  taperSessionDays,
  taperSessionsDue,
} from './taperPlan.ts';
import type { JournalAreas } from '../journal/journalRegistry.ts';

let areas: JournalAreas;
let files: Awaited<ReturnType<typeof openJournal>>['files'];
beforeEach(async () => {
  // The parentheses are needed: a statement that begins with a brace would be read as a block, not
  // as an assignment.
  ({ areas, files } = await openJournal());
});

/**
 * A fixed day, from which the tests count, keeps their results the same whenever they run.
 */
const DAY = 20_000;
/**
 * One photo has two parts, full and thumb, and takes two files in the store. The deletion test
 * counts on that.
 */
const photo = () => ({ full: new Uint8Array(4), thumb: new Uint8Array(2) });
const addProcedure = (name = 'Top surgery', more: object = {}) =>
  areas.procedures.upsertProcedure({ name, ...more });

test.each([
  [{ epochDay: null, time: '08:00' }, 'a wait with no day has no time'],
  [{ epochDay: DAY, time: '7:30' }, 'not a time of day: 7:30'],
  [{ epochDay: DAY, time: '24:00' }, 'not a time of day: 24:00'],
  [{ epochDay: DAY, procedureId: 'gone' }, 'unknown procedure: gone'],
  [{ epochDay: DAY, providerId: 'gone' }, 'unknown provider: gone'],
  [{ epochDay: DAY, id: 'gone' }, 'unknown appointment: gone'],
])('the appointment %j is refused', async (appointment, message) => {
  await expect(areas.appointments.upsertAppointment(appointment)).rejects.toThrow(message);
  // A refusal must also leave nothing behind, so the list is read again after the error.
  expect(await areas.appointments.getAppointments()).toEqual([]);
});

test('an appointment keeps what was said of it, and a wait becomes one when it has its day', async () => {
  const { appointments } = areas;
  const procedureId = await addProcedure();
  const providerId = await appointments.upsertProvider({ name: ' Dr Lis ', contact: ' ' });
  const id = await appointments.upsertAppointment({
    epochDay: null,
    referredEpochDay: DAY - 90,
    kind: ' Consult ',
    place: ' ',
    procedureId,
    providerId,
  });
  // Without a day it is a wait: neither the list nor the lookup by id knows it, only getWaiting
  // does.
  expect(await appointments.getAppointments()).toEqual([]);
  expect(await appointments.getAppointment(id)).toBeUndefined();
  const [wait] = await appointments.getWaiting();
  expect(wait).toMatchObject({ id, kind: 'Consult', place: null, procedureId, providerId });

  // The spread carries the id of the wait, so the same record gets its day and no second one is
  // made.
  await appointments.upsertAppointment({ ...wait, epochDay: DAY, time: '09:30' });
  expect(await appointments.getWaiting()).toEqual([]);
  expect(await appointments.getAppointment(id)).toMatchObject({ epochDay: DAY, time: '09:30' });
  expect(await appointments.consultsByProcedure()).toEqual(
    new Map([[procedureId, [{ id, epochDay: DAY }]]]),
  );
  // The appointment outlives its provider and only loses the link.
  await appointments.deleteProvider(providerId);
  expect(await appointments.getAppointment(id)).toMatchObject({ providerId: null });
  await expect(appointments.upsertProvider({ name: ' ' })).rejects.toThrow('needs a name');
});

test('a day lists visits, referrals and news of a wait, in this order', async () => {
  const { appointments } = areas;
  const add = (more: object) => appointments.upsertAppointment({ epochDay: null, ...more });
  const waiting = await add({ kind: 'A' });
  const referred = await add({ kind: 'B', referredEpochDay: DAY });
  const visit = await add({ kind: 'B', epochDay: DAY });
  const status = await appointments.addStatusUpdate({
    appointmentId: waiting,
    epochDay: DAY,
    status: ' Still on the list ',
  });
  // The referral was added before the visit but comes after it, so the order goes by the sort of
  // event and not by when it was written.
  expect(await appointments.getDayRecords(DAY)).toMatchObject([
    { event: 'visit', id: visit },
    { event: 'referred', id: referred },
    { event: 'status', id: status, status: 'Still on the list', appointmentId: waiting },
  ]);
  // B stands on two records and A on one, and B comes first although A was added first.
  expect(await appointments.getKinds()).toEqual(['B', 'A']);
  // Nothing was written up to the day before, which gives null and not a day.
  expect(await appointments.lastWriteEpochDay(DAY - 1)).toBeNull();
  await expect(
    appointments.addStatusUpdate({ appointmentId: 'gone', epochDay: DAY, status: 'x' }),
  ).rejects.toThrow('unknown appointment: gone');
});

test('visits of one day go by the hour, and the last of them is looked back on', async () => {
  const { appointments, entries, checklists } = areas;
  const add = (time: string) => appointments.upsertAppointment({ epochDay: DAY, time });
  // The later hour is saved first, so a list in the order of saving would fail the next check.
  const [late, early] = [await add('15:00'), await add('08:00')];
  expect((await appointments.getAppointments()).map(({ id }) => id)).toEqual([early, late]);
  // The entry is written a day after both visits. For such a day mayRecordDebrief accepts only the
  // last appointment before it, which among visits of one day is the one with the latest time:
  // 15:00, not 08:00.
  await entries.upsertEntry({ epochDay: DAY + 1, mood: 3, debriefForAppointment: late });
  expect(await checklists.getDebriefEntryId(late)).not.toBeNull();
});

test('a save of a procedure changes only what it carries', async () => {
  const { procedures } = areas;
  const cost = { amount: 100, currency: 'PLN', refunded: false };
  const id = await addProcedure('Top surgery', { archived: true, cost, notes: 'drains' });
  // Archived, cost and notes are left out here and must keep their values.
  await procedures.upsertProcedure({ id, name: 'Mastectomy', surgeryEpochDay: DAY });
  expect(await procedures.getProcedures()).toMatchObject([
    { name: 'Mastectomy', kind: 'custom', archived: true, cost, notes: 'drains' },
  ]);
  // A cost that is given is written even if its amount is null. That is how an amount is cleared,
  // while leaving out the cost keeps it.
  await procedures.upsertProcedure({ id, name: 'Mastectomy', cost: { amount: null } });
  expect((await procedures.getProcedures())[0].cost.amount).toBeNull();
});

test('a deleted procedure takes its own with it, and leaves its milestone and papers', async () => {
  const { procedures, milestones, documents, appointments, checklists, taper } = areas;
  const id = await addProcedure('Vaginoplasty', { surgeryEpochDay: DAY });
  const milestone = await procedures.recordSurgeryMilestone(id);
  // The second call finds the first milestone, so the id stays the same and only the name changes,
  // without its blanks.
  expect(await procedures.recordSurgeryMilestone(id, { name: ' Done ' })).toBe(milestone);
  expect(await procedures.getMilestone(id)).toMatchObject({ name: 'Done', epochDay: DAY });
  await procedures.addConsult(id, DAY - 30);
  await procedures.addPhoto(id, DAY + 3, photo());
  await procedures.addChecklistItem(id, 'Pack a bag');
  await taper.upsertTaper({ procedureId: id, startEpochDay: DAY, stages: [] });
  const paper = await documents.addDocument({ title: 'Consent', epochDay: DAY }, photo());
  await documents.setDocumentTarget(paper, { kind: 'procedure', id });
  // Read before the deletion, since the id of the list is needed to show that it is gone.
  const list = (await procedures.getChecklist(id))!;
  const filesBefore = (await files.list()).length;

  await procedures.deleteProcedure(id);
  expect(await appointments.getAppointments()).toEqual([]);
  expect(await taper.getTaper()).toBeNull();
  expect(await checklists.getChecklist(list.id)).toBeUndefined();
  // The recovery photo takes both of its files with it. Those of the document stay, so the number
  // falls by exactly 2.
  expect((await files.list()).length).toBe(filesBefore - 2);
  expect(await milestones.getMilestones()).toMatchObject([{ id: milestone, procedureId: null }]);
  expect(await documents.getDocument(paper)).toMatchObject({ targetKind: null, targetId: null });
});

test('a surgery gets one milestone from two quick taps, and today’s date without a day', async () => {
  const id = await addProcedure();
  const { recordSurgeryMilestone } = areas.procedures;
  // Both calls start before either has finished. Without one transaction around the search and the
  // save, both could find nothing and make a milestone each.
  await Promise.all([recordSurgeryMilestone(id), recordSurgeryMilestone(id)]);
  expect(await areas.milestones.getMilestones()).toHaveLength(1);
  expect(await areas.procedures.getMilestone(id)).toMatchObject({
    name: 'Top surgery',
    epochDay: todayEpochDay(),
    templateKey: 'surgery',
  });
});

// The first eight lists are refused as a whole, with null: no stages, too many, or one number that
// is too large, too small, broken or blank. The last two show that digits typed as text become
// numbers, that a missing everyNDays becomes 1 and that an everyNDays of 0 is kept.
test.each([
  [[], null],
  [Array.from({ length: 201 }, () => ({ days: 1, everyNDays: 1 })), null],
  [[{ days: 36_526, everyNDays: 1 }], null],
  [[{ days: 14.5, everyNDays: 1 }], null],
  [[{ days: 14, everyNDays: 1.5 }], null],
  [[{ days: 14, timesPerDay: 11 }], null],
  [[{ days: 14, timesPerDay: 0 }], null],
  [[{ days: ' ', everyNDays: 1 }], null],
  [[{ days: '14', timesPerDay: '3' }], [{ days: 14, everyNDays: 1, timesPerDay: 3 }]],
  [[{ days: 7, everyNDays: '0' }], [{ days: 7, everyNDays: 0 }]],
])('the typed stages %# are read as they can be kept', (typed, stages) => {
  expect(normalizeTaperStages(typed)).toEqual(stages);
});

test('a dilation plan thins out, also after a stage of half days from an older version', () => {
  const plan = {
    startEpochDay: 1000,
    stages: [
      { days: 14, everyNDays: 1, timesPerDay: 3 },
      { days: 30, everyNDays: 1 },
      { days: 60, everyNDays: 2 },
    ],
  };
  // The stages cover days 1000 to 1013, 1014 to 1043 and 1044 to 1103. So 1005 has three sessions
  // and 1020 has one. The last stage counts every second day from its own start: 1044 and 1046
  // have one, 1045 none. Days 999 and 1104 lie outside the plan.
  const due = [999, 1005, 1020, 1044, 1045, 1046, 1104].map((day) => taperSessionsDue(plan, day));
  expect(due).toEqual([0, 3, 1, 1, 0, 1, 0]);
  const older = {
    startEpochDay: 0,
    stages: [
      { days: 14.5, everyNDays: 0 },
      { days: 7, everyNDays: 3 },
    ],
  };
  // The first stage has no sessions but still takes its 14.5 days. The second starts within day
  // 14, so its first whole day is 15, then come 18 and 21; 24 is past its 7 days.
  expect(taperSessionDays(older, 100)).toEqual([15, 18, 21]);
  // The last day asked for is included.
  expect(taperSessionDays(older, 18)).toEqual([15, 18]);
});

test('sessions take the places of their day; more than were due have none', async () => {
  const procedureId = await addProcedure('Vaginoplasty', { kind: 'vaginoplasty' });
  await areas.taper.upsertTaper({
    procedureId,
    startEpochDay: DAY,
    stages: [{ days: 10, everyNDays: 1, timesPerDay: 2 }],
  });
  // Saved one after the other, so that the order of the three is certain.
  for (const note of ['a', 'b', 'c']) await areas.taper.upsertSession({ epochDay: DAY, note });
  expect(await areas.taper.getDaySessions(DAY)).toMatchObject([
    { note: 'a', slot: { index: 1, count: 2 } },
    { note: 'b', slot: { index: 2, count: 2 } },
    { note: 'c', slot: null },
  ]);
  // One session due and none done gives one open place. It has no number, as there is nothing to
  // count.
  expect(pairSessionsWithSlots([], 1)).toEqual([{ session: null, slot: null }]);
});

test('dilation is hidden from those who have no use for it', () => {
  const states = {
    taperSessions: { hidden: false, finishedEpochDay: 5, suspendedEpochDay: null },
  };
  const custom = { kind: 'custom', dilationOptIn: false };
  // Only hidden changes; the day on which the area was finished stays.
  expect(hideTaperSessionsWithoutDilation(states, [custom])).toEqual({
    taperSessions: { hidden: true, finishedEpochDay: 5, suspendedEpochDay: null },
  });
  const optedIn = { ...custom, dilationOptIn: true };
  // One procedure with dilation is enough. The check is for the very same object, so nothing may
  // be copied when nothing changes.
  expect(hideTaperSessionsWithoutDilation(states, [custom, optedIn])).toBe(states);
});

test('an entry in the trash leaves its appointment to be written about again', async () => {
  const { appointments, checklists, entries } = areas;
  const debriefForAppointment = await appointments.upsertAppointment({ epochDay: DAY });
  const write = () => entries.upsertEntry({ epochDay: DAY, mood: 3, debriefForAppointment });
  const debrief = () => checklists.getDebriefEntryId(debriefForAppointment);
  const first = await write();
  // While the first entry stands, a second one for the same appointment doesn't take its place.
  await write();
  expect(await debrief()).toBe(first);
  await entries.deleteEntry(first);
  expect(await checklists.getDebriefState(debriefForAppointment)).toMatchObject({
    debriefEntryId: null,
  });
  const second = await write();
  // The second entry has replaced the first in the appointment's row, so restoring the first
  // doesn't bring its link back.
  await entries.restoreEntry(first);
  expect(await debrief()).toBe(second);
});
