/*
 * Lets two devices, and once three, change a journal apart from each other, merges their backups
 * and checks what is left of both sides. The usual path is a common state brought over by send,
 * writes at different times, and then exchange, which merges to and fro until both journals must
 * be equal. The clock is faked and shared by the devices of a test. It stands still unless the
 * test moves it, so the calls of later between the writes decide which change is newer. Several
 * stories run once for either order of merging, since the outcome mustn't depend on that.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { inAnyOrder, openDevice, send, type Device } from '../../../../../test/devices.ts';
import { fillJournal } from '../../../../../test/fillJournal.ts';
import { makeMemoryStorage } from '../../../../../test/memoryStorage.ts';
import { purgeExpiredTrash } from '../../entries/trash.ts';
import { todayEpochDay, timestampOfDayAndTime } from '../../rules/epochDay.ts';
import { dailyReminderRule, stockReminderSource } from '../../rules/reminderRules.ts';
import { NOTHING_WRITTEN } from '../../tables/areaTable.ts';
import { INSTITUTION_CHANGE_STATUSES } from '../../transition/roadmap.ts';

/**
 * Parts of it are used as well: 1 / 24 comes to 3,600,000 ms, which is an hour.
 */
const DAY = 24 * 60 * 60 * 1000;
/**
 * A date with a time but without a zone is read as local time. Noon leaves room on both sides, so
 * that a step of an hour or two stays within the same calendar day.
 */
const start = new Date('2026-12-09T12:00').getTime();

beforeEach(() => {
  // This is a global, so the devices that one test opens share it, while the next test starts with
  // a new one.
  vi.stubGlobal('localStorage', makeMemoryStorage());
  // Timers stay real, so code that waits for one still goes on. Date.now() gives the same instant
  // until setSystemTime is called, and two writes without a step in between therefore bear the
  // same time.
  vi.useFakeTimers({ toFake: ['Date'], now: start });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/**
 * The files are compared along with the records, so that two devices with equal rows but different
 * files don't pass as equal.
 */
const journalOf = async ({ areas }: Device) => {
  const { journal, files } = await areas.archive.snapshot();
  return inAnyOrder({ ...journal, files });
};

/** Two devices with the same journal. */
const openPair = async () => {
  // Only the first device is filled. The second takes over its backup as a whole, so an id that
  // was read on one device can be used on the other, as many of the tests do.
  const one = await openDevice();
  await fillJournal(one.areas, todayEpochDay());
  const other = await openDevice();
  await send(one, other, 'replace');
  return [one, other] as const;
};

/**
 * The device that is named second merges first. The second call brings its result back, and the
 * third shows that merging once more settles on the same journal. Tests that care about the order
 * swap the arguments or put a send before this. The comparison in here counts as a check of its
 * own, so a test may call this without any further expectation.
 */
const exchange = async (one: Device, other: Device) => {
  await send(one, other);
  await send(other, one);
  await send(one, other);
  const journal = await journalOf(one);
  expect(await journalOf(other)).toEqual(journal);
  return one.areas.archive.snapshot();
};

/**
 * Moves the clock from where it stands now, not from the start, so the steps add up. A negative
 * number sets it back, which some tests use for a clock that was wrong for a while.
 */
const later = (days = 1) => vi.setSystemTime(Date.now() + days * DAY);

/**
 * Gives new arrays on every call, so that no two photos share their bytes.
 */
const photo = () => ({ full: new Uint8Array(5), thumb: new Uint8Array(1) });

// The changes of the first device are dated day 1, those of the second day 2. Where both have
// written to the same entry, the later one has to win; where they wrote to different things, both
// have to stay.
test('two devices that exchange their backups end with the same journal', async () => {
  const [one, other] = await openPair();
  const today = todayEpochDay();
  const [first, second] = await one.areas.entries.entriesForDay(today);
  // Looked up on the second device itself, though the backup gave both the same entries.
  const there = await other.areas.entries.entriesForDay(today);
  later();

  await one.areas.entries.upsertEntry({ id: first.id, note: 'Earlier' });
  await one.areas.entries.deleteEntry(second.id);
  await one.areas.entries.upsertEntry({ epochDay: today + 1, mood: 2, attachPhotos: [photo()] });
  await one.areas.comfortItems.deleteItem((await one.areas.comfortItems.getItems())[0].id);
  await one.areas.checklists.addToStandaloneChecklist('From one');
  await one.areas.roadmap.setGoalStatus('pl', 'pl-legal-opinions', 'unchecked');
  // The drug has a small first letter and a space at its end. The check below allows a single
  // count in the whole journal, so this spelling mustn't lead to a second one.
  await one.areas.stock.upsertEntry({
    drug: 'estradiol ',
    quantity: 9,
    unit: 'pack',
    recordedEpochDay: today + 1,
  });
  later();

  await other.areas.entries.upsertEntry({ id: there[0].id, note: 'Later', tags: ['e-calm'] });
  await other.areas.entries.upsertEntry({ epochDay: today + 2, mood: 4 });
  await other.areas.checklists.addToStandaloneChecklist('From the other');
  const group = await other.areas.tags.addGroup('Weather');
  await other.areas.tags.addTag(group.key, 'Rain');
  await other.areas.wearSessions.upsertSession({
    kind: 'binder',
    startTimestamp: Date.now(),
    durationMs: null,
  });

  const { journal } = await exchange(one, other);
  const notes = journal.entries.map(({ note, trashedAt }) => [note, trashedAt !== null]);
  // Both notes are let through the filter, so that a leftover copy with the older note would fail
  // here, too.
  expect(notes.filter(([note]) => note === 'Later' || note === 'Earlier')).toEqual([
    ['Later', false],
  ]);
  // A deleted entry goes to the trash first and is still part of the journal, with the time when
  // it was trashed.
  expect(journal.entries.filter(({ trashedAt }) => trashedAt !== null)).toHaveLength(1);
  expect(journal.comfortItems).toEqual([]);
  expect(journal.medicationStock.map(({ quantity }) => quantity)).toEqual([9]);
  const lists = journal.checklists.filter(({ ownerId }) => ownerId === null);
  // One list with three items: the two that were added apart from each other, and one that was
  // there before. Two lists, or a lost item, would change this result.
  expect(lists.map(({ items }) => items.length)).toEqual([3]);
});

// Both devices log the same days from the same schedule without knowing of each other. A merge
// that went by ids alone would keep two doses for a day on which the ids differ.
test('doses that both devices have logged by themselves stay single', async () => {
  const [one, other] = await openPair();
  const log = ({ areas }: Device) => areas.doses.autoLogDueDoses(todayEpochDay());
  later(1 / 24);
  const [schedule] = await one.areas.doses.getSchedules();
  // One dose a day makes the day alone enough to tell the slots apart, which the check for doubles
  // below relies on.
  await one.areas.doses.upsertSchedule({
    ...schedule,
    recurrence: { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay: 1,
    autoLogFromEpochDay: todayEpochDay(),
  });
  for (const pause of await one.areas.doses.getPauses())
    await one.areas.doses.deletePause(pause.id);
  await send(one, other);
  later(5);

  expect(await log(one)).toBeGreaterThan(2);
  const logged = await one.areas.doses.getDoses(todayEpochDay() - 9, todayEpochDay());
  const [corrected] = logged.filter(({ autoLogSlot }) => autoLogSlot);
  // A person corrects a dose that was logged automatically, and it loses its slot with that. The
  // other device still logs the same dose as due, and mustn't bring the old amount back.
  await one.areas.doses.upsertDose({
    ...corrected,
    dose: 7,
    source: 'person',
    autoLogSlot: undefined,
  });
  later(1 / 24);
  // The other device comes later, with ids of its own, as earlier versions gave them.
  await log(other);
  // Only the last logged day gets other ids. The days before keep those that autoLogDueDoses gave
  // them, so one merge meets both cases.
  await other.db.run(
    "UPDATE dose_event SET uuid = 'z' || uuid WHERE auto_log_epoch_day = (SELECT max(auto_log_epoch_day) FROM dose_event)",
  );

  const { journal } = await exchange(one, other);
  // Doses without a slot have no day here, and the empty array drops them from the list.
  const slots = journal.doseEvents.flatMap(({ autoLogEpochDay }) => autoLogEpochDay ?? []);
  expect(new Set(slots).size).toBe(slots.length);
  expect(journal.doseEvents.find(({ id }) => id === corrected.id)?.dose).toBe(7);
  // The doses were counted before the correction and before the other device logged its own, so
  // one doubled or lost dose shows in the length.
  expect(journal.doseEvents).toHaveLength(logged.length);
});

// The slot goes from the dose at timestamp 2 to the one at timestamp 1. The receiving device still
// has the old holder in that slot when the new one arrives, so rows that are simply written one
// after the other would meet there. The test passes if exchange gets through and both journals are
// equal.
test('a dose can take the place in the schedule that another has given up', async () => {
  const [one, other] = await openPair();
  const given = { route: 'oral', dose: 2, doseUnit: 'mg', drug: 'Estradiol' } as const;
  for (const timestamp of [1, 2]) {
    await one.areas.doses.upsertDose({ ...given, timestamp });
  }
  // Writes straight to the table, so the time of the change has to be set by hand. Without it the
  // merge would take the row for unchanged, as it goes by the later change.
  const change = (timestamp: number, values: string) =>
    one.db.run(`UPDATE dose_event SET ${values}, updated_at = ? WHERE timestamp = ?`, [
      Date.now(),
      timestamp,
    ]);
  const slot = "source = 'schedule', auto_log_episode_uuid = 'e', auto_log_epoch_day = 1";
  await change(2, `${slot}, auto_log_index = 0`);
  await send(one, other);

  later();
  // The slot has to be free before the other dose takes it. The timestamp becomes 0 as well, so
  // this dose can't be found by its old one any more.
  await change(
    2,
    'auto_log_episode_uuid = NULL, auto_log_epoch_day = NULL, auto_log_index = NULL, timestamp = 0',
  );
  await change(1, `${slot}, auto_log_index = 0`);
  await exchange(one, other);
});

test('many changes arrive at once, each as it was written', async () => {
  const [one, other] = await openPair();
  const epochDay = todayEpochDay();
  for (let count = 0; count < 250; count += 1) {
    // The timestamps have a fraction, and the update below adds another. If a backup or a merge
    // rounded them, the two journals would differ.
    const timestamp = timestampOfDayAndTime(epochDay, '12:00') + count + 0.1;
    await one.areas.entries.upsertEntry({ epochDay, timestamp, mood: 3, note: `${count}` });
  }
  await send(one, other);
  later();
  // Neighbouring rows get different values, so that a mix-up between rows shows: id 7 gets mood 3
  // and a star, id 8 gets mood 4 and none.
  await one.db.run(
    `UPDATE entry SET note = note || ' more', mood = id % 5 + 1, starred = id % 2,
       timestamp = timestamp + 0.2, updated_at = ?`,
    [Date.now()],
  );
  const { journal } = await exchange(one, other);
  // More than 250, since the entries that the journal was filled with get the new ending, too.
  expect(journal.entries.filter(({ note }) => note.endsWith(' more')).length).toBeGreaterThan(250);
});

// Both devices make reminders for the same schedule and the same drug, an hour apart. These have
// the same source but come from two places, and must end as one set.
test('reminders that each device keeps by itself stay single', async () => {
  const [one, other] = await openPair();
  const [schedule] = await one.areas.doses.getSchedules();
  later();
  // Takes the times away and merges first, so that both devices start without reminders for this
  // schedule and then make their own.
  await one.areas.doses.upsertSchedule({ ...schedule, reminderTimes: [] });
  await exchange(one, other);
  for (const { areas } of [other, one]) {
    later(1 / 24);
    await areas.doses.upsertSchedule({ ...schedule, reminderTimes: ['21:00'] });
    await areas.reminders.upsertReminder({
      title: 'Estradiol',
      ...dailyReminderRule('09:00'),
      recurrence: null,
      epochDay: todayEpochDay() + 9,
      enabled: true,
      autoSource: stockReminderSource('Estradiol'),
    });
  }
  await exchange(one, other);
  for (const { areas } of [one, other]) {
    // The merge has to leave the reminders as the app itself would make them. If it left one too
    // many or too few, reconciling would write something.
    expect(await areas.doses.reconcileDoseReminders(todayEpochDay())).toBe(NOTHING_WRITTEN);
    const reminders = await areas.reminders.getReminders();
    // One for each of the three weekdays, and one to order.
    expect(reminders.filter(({ autoSource }) => autoSource !== null)).toHaveLength(4);
  }

  const source = stockReminderSource('Estradiol');
  const remindersToOrder = async ({ areas }: Device) =>
    (await areas.reminders.getReminders()).filter(({ autoSource }) => autoSource === source);
  const [toOrder] = await remindersToOrder(one);
  later(1 / 24);
  // Only one of the two reminders was left by the merge. Its deletion has to hold on both devices,
  // including the one whose own reminder may have given way.
  await other.areas.reminders.deleteReminder(toOrder.id);
  await exchange(one, other);
  expect([await remindersToOrder(one), await remindersToOrder(other)]).toEqual([[], []]);
});

// The first device deletes on day 2, and the other changes the same records on day 3. The change
// is newer, so the records stay, and the parts that only went along with them have to come back,
// too.
test.each([true, false])(
  'a record that was changed after its deletion keeps its parts (the change travels first: %s)',
  async (changeFirst) => {
    const [one, other] = await openPair();
    const today = todayEpochDay();
    const findEntry = async ({ areas }: Device) =>
      (await areas.entries.entriesForDay(today)).find(({ note }) => note !== '')!;
    const before = (await one.areas.archive.snapshot()).journal;

    later();
    const { id, photos } = await findEntry(one);
    // This photo is removed a day before its entry. That is far more than the 5000 ms within which
    // a part counts as deleted along with its record, so the photo stays gone when the entry comes
    // back.
    await one.areas.entries.upsertEntry({ id, removePhotoIds: [photos[0].id] });
    later();
    const [procedure] = await one.areas.procedures.getProcedures();
    const [tryout] = await one.areas.tryouts.getTryouts();
    const [institution] = await one.areas.roadmap.getInstitutions();
    await one.areas.entries.deleteEntry(id);
    // Trashing alone would leave the entry in the journal. Purging it makes this a real deletion,
    // which the change on the other device then has to outdo.
    await one.areas.entries.purgeEntry(id);
    await one.areas.procedures.deleteProcedure(procedure.id);
    await one.areas.tryouts.deleteTryout(tryout.id);
    await one.areas.roadmap.deleteInstitution(institution.id);
    await one.db.run('DELETE FROM regimen_episode');

    later();
    await other.areas.entries.upsertEntry({ id: (await findEntry(other)).id, note: 'Later' });
    await other.areas.procedures.upsertProcedure({ id: procedure.id, name: 'Later' });
    await other.areas.tryouts.upsertTryout({ ...tryout, label: 'Later' });
    await other.areas.roadmap.renameInstitution(institution.id, 'Later');
    // The record is changed past the app's own methods, so its new time is given here. It has to
    // be later than the deletion, or the row would go.
    await other.db.run('UPDATE regimen_episode SET dose = 4, updated_at = ?', [Date.now()]);

    // With this the first device hears of the change before the other hears of the deletion.
    // Without it, exchange starts with the deletion.
    if (changeFirst) await send(other, one);
    const { journal } = await exchange(one, other);
    const entry = journal.entries.find(({ note }) => note === 'Later')!;
    const { recordings = [], videos = [] } = entry;
    // One photo, as the other was taken out by itself before. Recordings and videos were deleted
    // only with the entry, and are complete again.
    expect([entry.photos.length, recordings.length, videos.length]).toEqual([1, 1, 1]);
    // Numbers of parts are enough here, since exchange has compared the contents of both devices
    // already. The photos of entries are left out, as one of them is meant to be missing. The
    // lengths of the lists are sorted, because their order may differ.
    const partsOf = (from: typeof journal) => ({
      photos: [...from.procedures, ...from.tryouts].map((record) => record.photos.length),
      lists: from.checklists.map(({ items }) => items.length).sort(),
      others: [
        from.marginNotes,
        from.feltSenseEntries,
        from.taper,
        from.appointments,
        from.roadmapInstitutionChanges,
        from.doseSchedules,
        from.dosePauses,
      ].map(({ length }) => length),
    });
    expect(partsOf(journal)).toEqual(partsOf(before));
    // A schedule could come back with the right number of rows but without its weekdays, so these
    // are checked by themselves.
    expect(journal.doseSchedules[0].weekdays).toEqual([0, 2, 4]);
  },
);

// The tryout is deleted on day 1, and the new photo is dated day 2. The change of a part is passed
// up to its record, so the tryout counts as changed on day 2 and stays. Its older photo went only
// along with it and returns, which makes two. The second deletion, on day 3, is later than all of
// this and takes everything.
test('a new part keeps a record that another device has deleted', async () => {
  const [one, other] = await openPair();
  later();
  const [tryout] = await one.areas.tryouts.getTryouts();
  await one.areas.tryouts.deleteTryout(tryout.id);
  later();
  await other.areas.tryouts.addPhoto(tryout.id, todayEpochDay(), photo());
  const { journal } = await exchange(one, other);
  expect(journal.tryouts.map(({ photos }) => photos.length)).toEqual([2]);
  later();
  await other.areas.tryouts.deleteTryout(tryout.id);
  expect((await exchange(one, other)).journal.tryouts).toEqual([]);
});

// An entry with nothing but photos disappears with the last of them, but no person has deleted it.
// What the other device wrote in it must stay, although that was on day 1 and the photos went on
// day 2.
test.each([true, false])(
  'an entry that goes with its last photo takes nothing along from another device (that merges first: %s)',
  async (isOtherFirst) => {
    // Empty devices, so that the three entries surely hold nothing but their photos.
    const [one, other] = [await openDevice(), await openDevice()];
    const [written, added, untouched] = [0, 1, 2].map((ago) => todayEpochDay() - ago);
    const days = [written, added, untouched];
    const photoIds: string[] = [];
    for (const day of days) {
      photoIds.push(...(await one.areas.entries.addPhotosToDay(day, [photo()])).photoIds);
    }
    await send(one, other);
    later();
    const [{ id }] = await other.areas.entries.entriesForDay(written);
    await other.areas.entries.upsertEntry({ id, mood: 4, note: 'At last' });
    const kept = await other.areas.entries.addPhotosToDay(added, [photo()]);
    later();
    for (const photoId of photoIds) await one.areas.photos.remove(photoId);
    // The oldest day comes first in the call: untouched lies two days before written, which is
    // today.
    expect(await one.areas.entries.entriesBetween(untouched, written)).toEqual([]);

    if (isOtherFirst) await send(one, other);
    await exchange(other, one);
    for (const { areas } of [one, other]) {
      const entries = await Promise.all(days.map((day) => areas.entries.entriesForDay(day)));
      // In the order of days: the words stay without the photo, the new photo stays without the
      // old one, and the entry that nobody touched is gone.
      expect(entries).toMatchObject([
        [{ note: 'At last', photos: [] }],
        [{ photos: [{ id: kept.photoIds[0] }] }],
        [],
      ]);
    }
  },
);

// The later write on the other device concerns only a photo and a star. If the later row were
// taken as a whole, the longer note from the day before would be lost.
test('what is put beside an entry later takes no words from it that another device has written', async () => {
  const [one, other] = [await openDevice(), await openDevice()];
  const epochDay = todayEpochDay();
  const id = await one.areas.entries.upsertEntry({ epochDay, mood: 3, note: 'Tired' });
  const milestone = { name: 'Out', epochDay };
  const milestoneId = await one.areas.milestones.upsertMilestone(milestone);
  await send(one, other);
  later();
  await one.areas.entries.upsertEntry({ id, note: 'Tired, and then we danced' });
  const told = { ...milestone, id: milestoneId, description: 'To Ola' };
  await one.areas.milestones.upsertMilestone(told);
  later();
  const [there] = await other.areas.entries.entriesForDay(epochDay);
  const { timestamp } = there;
  // Gives no note at all, so this write says nothing about the words.
  await other.areas.entries.upsertEntry({
    ...{ id: there.id, epochDay, timestamp, dims: {} },
    attachPhotos: [photo()],
  });
  await other.areas.entries.setEntryStarred(there.id, true);
  // The description is given here, but it is as empty as it was when both devices last met. An
  // unchanged value must not outdo the text that was written elsewhere.
  await other.areas.milestones.upsertMilestone({
    ...{ ...milestone, id: milestoneId, description: '' },
    photo: { action: 'replace', photo: photo() },
  });

  const { journal } = await exchange(other, one);
  expect(journal.entries).toMatchObject([{ note: 'Tired, and then we danced', photos: [{}] }]);
  expect(journal.milestones).toMatchObject([{ description: 'To Ola', photo: {} }]);
  await one.areas.entries.setEntryStarred(id, true);
  const starred = await exchange(one, other);
  expect(starred.journal.entries).toMatchObject([{ starred: true }]);
});

// One entry got its photos before it was trashed and stays in the trash. The other gets a photo
// five days after that, which brings it back.
test.each([true, false])(
  'an entry that was trashed is there again with what another device has added since (that merges first: %s)',
  async (isOtherFirst) => {
    const [one, other] = [await openDevice(), await openDevice()];
    const [trashed, kept] = [todayEpochDay(), todayEpochDay() - 1];
    for (const epochDay of [trashed, kept]) {
      await one.areas.entries.upsertEntry({ epochDay, mood: 3, note: 'Tired' });
    }
    await send(one, other);
    later();
    await other.areas.entries.addPhotosToDay(trashed, [photo()]);
    // By a clock that is ahead for a moment.
    later(2);
    // Dated day 3, while the entry is trashed on day 2 by the corrected clock. The same device did
    // both, so the trashing has to hold even though its photo looks newer.
    await one.areas.entries.addPhotosToDay(trashed, [photo()]);
    later(-1);
    for (const day of [trashed, kept]) {
      const [{ id }] = await one.areas.entries.entriesForDay(day);
      await one.areas.entries.deleteEntry(id);
    }
    later(5);
    await other.areas.entries.addPhotosToDay(kept, [photo()]);

    if (isOtherFirst) await send(one, other);
    await exchange(one, other);
    for (const { areas } of [one, other]) {
      expect(await areas.entries.entriesForDay(trashed)).toEqual([]);
      // Both entries have the same note, so a single match shows that only the one with the later
      // photo is out of the trash.
      expect(await areas.entries.searchEntries('tired', [])).toMatchObject([{ photos: [{}] }]);
    }
  },
);

// Removing the only photo takes the entry away as well. The other device still has both, and its
// backup is merged before the removal is undone, so undo can't count on finding the journal as it
// left it. One entry with the same photo must result, not two.
test('a photo is taken back to its entry, though that came with a merge in between', async () => {
  const [one, other] = [await openDevice(), await openDevice()];
  const { photoIds } = await one.areas.entries.addPhotosToDay(todayEpochDay(), [photo()]);
  await send(one, other);
  later();
  const removal = await one.commands.undoable(({ photos }) => photos.remove(photoIds[0]));
  await send(other, one);
  await removal.undo();
  const { journal } = await exchange(one, other);
  expect(journal.entries).toMatchObject([{ photos: [{ id: photoIds[0] }] }]);
});

test.each([true, false])(
  'a surgery keeps what two devices have told of it, day by day (the later one merges first: %s)',
  async (isLaterFirst) => {
    const [one, other] = [await openDevice(), await openDevice()];
    const surgeryEpochDay = todayEpochDay();
    const id = await one.areas.procedures.upsertProcedure({ name: 'Top', surgeryEpochDay });
    // Telling of the recovery in an entry also adds the words as a line to the notes on the
    // surgery, which the expected notes below show.
    const heal = ({ areas }: Device, notes: string) =>
      areas.entries.upsertEntry({
        ...{ epochDay: todayEpochDay(), mood: 3 },
        procedureRecovery: { procedureId: id, notes },
      });
    const merge = () => (isLaterFirst ? exchange(one, other) : exchange(other, one));
    await heal(one, 'Sore');
    await send(one, other);
    later();
    await heal(one, 'Drain out');
    later();
    // The same word as on the first day, but a line of its own. Joining must not take it for the
    // one that both devices share.
    await heal(one, 'Sore');
    later();
    const moved = { id, name: 'Top', surgeryEpochDay: surgeryEpochDay - 1 };
    await other.areas.procedures.upsertProcedure(moved);
    later();
    await heal(other, 'First shower');
    // The first device has "Sore, Drain out, Sore" from day 2, the other "Sore, First shower" from
    // day 4. The shared first line appears once, and the line of the device that wrote last stands
    // at the end.
    expect((await merge()).journal.procedures).toMatchObject([
      {
        notes: 'Sore\nDrain out\nSore\nFirst shower',
        surgeryEpochDay: surgeryEpochDay - 1,
      },
    ]);

    // What was heard before is changed, and doesn't come back.
    await other.areas.procedures.setNotes(id, 'All is well');
    later();
    // Newer than the notes on the other device, but only the name is changed. Notes have a time of
    // their own, so this doesn't bring the old lines back: the first device knows of no removal,
    // the other does, and linesLeft drops them.
    await one.areas.procedures.upsertProcedure({ ...moved, name: 'Top surgery' });
    expect((await merge()).journal.procedures).toMatchObject([
      { notes: 'All is well', name: 'Top surgery' },
    ]);

    // The last words stand at the end, however often the others were saved.
    later();
    await heal(one, 'Tired');
    await heal(one, 'Hungry');
    later();
    await heal(other, 'Long walk');
    // The first device saved twice, but the other wrote last, so its line comes after both.
    expect((await merge()).journal.procedures).toMatchObject([
      { notes: 'All is well\nTired\nHungry\nLong walk' },
    ]);
  },
);

// The misspelt line is meant as it is: correcting it takes one line out and puts another in. The
// other device doesn't know of that and saves the wrong line again.
test.each([true, false])(
  'what was taken out of a surgery’s notes stays out on both devices (that device merges first: %s)',
  async (isFirst) => {
    const [one, other] = [await openDevice(), await openDevice()];
    const { procedures } = one.areas;
    const id = await procedures.upsertProcedure({ name: 'Top', notes: 'Sore\nDrian out\nCalm' });
    await send(one, other);
    const merge = async () => {
      const { journal } = await (isFirst ? exchange(one, other) : exchange(other, one));
      return journal.procedures[0].notes;
    };
    later();
    await procedures.setNotes(id, 'Sore\nDrain out\nCalm');
    later();
    // This write is a day newer than the correction, yet it only carries the wrong line on. The
    // other device has no time for its removal, which counts as 0 and is less than day 1, so the
    // line is dropped. Its new last line stays.
    await other.areas.procedures.setNotes(id, 'Sore\nDrian out\nCalm\nFirst shower');
    expect(await merge()).toBe('Sore\nDrain out\nCalm\nFirst shower');

    later();
    await procedures.setNotes(id, '');
    later();
    await other.areas.procedures.upsertProcedure({ id, name: 'Top surgery' });
    // Empty notes are a result like any other. The later change of the name must not bring the
    // lines back.
    expect(await merge()).toBe('');

    // The same may be true again.
    later();
    // By now both devices know that this line was taken out on day 3. The times are equal, which
    // is enough for linesLeft to keep it, so it counts as written anew.
    await other.areas.procedures.setNotes(id, 'Calm');
    expect(await merge()).toBe('Calm');
  },
);

test('what an older release has written on a surgery stays beside what another device tells', async () => {
  const [one, other] = [await openDevice(), await openDevice()];
  const surgery = { name: 'Top', surgeryEpochDay: todayEpochDay() };
  const id = await one.areas.procedures.upsertProcedure({ ...surgery, notes: 'Sore\nCalm' });
  await send(one, other);
  later();
  // Takes out "Calm" and adds "Drain out" at the same time. The next step wipes out the record of
  // both the time and the removal.
  await other.areas.procedures.setNotes(id, 'Sore\nDrain out');
  // It forgot when that was, and which lines were taken out.
  await other.db.run('DELETE FROM deletion');
  later();
  await one.areas.procedures.setNotes(id, 'Sore\nCalm\nFirst shower');
  later();
  await other.areas.procedures.upsertProcedure({ ...surgery, id, archived: true });
  // Without a removal on record, "Calm" is kept from the first device. The time of the notes falls
  // back to that of the surgery, which is day 3 and later than day 2 on the first device, so
  // "Drain out" comes last.
  expect((await exchange(one, other)).journal.procedures).toMatchObject([
    { notes: 'Sore\nCalm\nFirst shower\nDrain out', archived: true },
  ]);
});

// The surgery is deleted on day 1, and the note is from day 2. As the time of the notes counts as
// a change of the surgery, it stays, and its checklist and appointment return with it.
test('a note brings back a surgery that another device has deleted, with all that belongs to it', async () => {
  const [one, other] = [await openDevice(), await openDevice()];
  const { procedures } = one.areas;
  const id = await procedures.upsertProcedure({ name: 'Top', surgeryEpochDay: todayEpochDay() });
  await procedures.addChecklistItem(id, 'Bag');
  await procedures.addConsult(id, todayEpochDay());
  await send(one, other);
  later();
  await procedures.deleteProcedure(id);
  later();
  await other.areas.procedures.setNotes(id, 'Went home');
  const { journal } = await exchange(one, other);
  expect(journal.procedures).toMatchObject([{ notes: 'Went home' }]);
  expect(journal.checklists).toMatchObject([{ ownerId: id, items: [{ content: 'Bag' }] }]);
  expect(journal.appointments).toMatchObject([{ procedureId: id }]);

  // By a clock that is ahead for a moment.
  later(30);
  // Written 30 days ahead and then sent over, so the first device knows this note when it deletes
  // the surgery. By the clock the deletion is 20 days older than the note, but it has to hold.
  await other.areas.procedures.setNotes(id, 'Drains out');
  await send(other, one);
  later(-20);
  await procedures.deleteProcedure(id);
  expect((await exchange(one, other)).journal.procedures).toEqual([]);
});

test('a session that was stopped ends there, though another device saw it go on for days', async () => {
  const [one, other] = [await openDevice(), await openDevice()];
  const session = { kind: 'binder', startTimestamp: start } as const;
  const id = await one.areas.wearSessions.upsertSession({ ...session, durationMs: null });
  await send(one, other);
  // The first device stops the session after 8 hours. The other does so 4 days and 8 hours later,
  // which makes 112 hours. The entries of the object keep their order, so the shorter one is
  // written first.
  for (const [note, device] of Object.entries({ Tight: one, Long: other })) {
    later(1 / 3);
    const durationMs = Date.now() - start;
    await device.areas.wearSessions.upsertSession({ ...session, id, durationMs, note });
    later(4);
  }
  const { journal } = await exchange(one, other);
  // The two fields come from different devices: the end from the one that stopped first, the note
  // from the one that wrote last.
  expect(journal.wearSessions).toMatchObject([{ durationMs: DAY / 3, note: 'Long' }]);

  // Both devices know the end by now, so a longer duration is a correction and counts, although it
  // is more than the 8 hours from before.
  await other.areas.wearSessions.upsertSession({ ...session, id, durationMs: DAY / 2 });
  const corrected = await exchange(one, other);
  expect(corrected.journal.wearSessions).toMatchObject([{ durationMs: DAY / 2 }]);
});

test('an order that changes takes nothing from what another device has written', async () => {
  const [one, other] = [await openDevice(), await openDevice()];
  const { comfortItems } = one.areas;
  const tea = await comfortItems.addItem('Tea');
  await comfortItems.addItem('Music');
  await comfortItems.addItem('Walk');
  const bath = await comfortItems.addItem('Bath');
  await send(one, other);
  const told = async ({ areas }: Device) =>
    (await areas.comfortItems.getItems()).map(({ text }) => text);

  later();
  await comfortItems.editItem(tea.id, 'Green tea');
  await comfortItems.deleteItem(bath.id);
  later();
  const [first, second, ...rest] = (await other.areas.comfortItems.getItems()).map(({ id }) => id);
  // This list still holds the old text and the deleted item, and is a day newer than both changes.
  // Only the order may be taken from it.
  await other.areas.comfortItems.reorder([second, first, ...rest]);
  await exchange(one, other);
  expect(await told(one)).toEqual(['Music', 'Green tea', 'Walk']);
});

test.each([true, false])(
  'links to what is there again stay on both devices (the change travels first: %s)',
  async (changeFirst) => {
    const [one, other] = await openPair();
    const [tryout] = await one.areas.tryouts.getTryouts();
    const [provider] = await one.areas.appointments.getProviders();
    const tag = (await one.areas.tags.getTagGroups()).at(-1)!.tags[0];
    // A backup that was made elsewhere can bring such ids.
    for (const { db } of [one, other]) {
      // Puts a line break into the ids, in the same way on both devices so that they still match.
      // Code that took an id for a single line of text would lose its links.
      await db.run("UPDATE entry SET uuid = 'two' || char(10) || uuid");
    }
    await send(one, other);
    const linksOf = ({ journal }: Awaited<ReturnType<typeof exchange>>) => ({
      tryouts: journal.milestones.map(({ tryoutId }) => tryoutId),
      providers: journal.appointments.map(({ providerId }) => providerId),
      tags: journal.entries.flatMap(({ tags }) => tags).sort(),
    });
    const before = linksOf(await exchange(one, other));

    later();
    const milestones = await other.areas.milestones.getMilestones();
    const { id, epochDay, templateKey } = milestones.find(({ tryoutId }) => tryoutId)!;
    // Leaves out the tryout that the milestone is linked to. The link has to stay all the same, as
    // it is compared with the state before.
    const renamed = { id, epochDay, templateKey, name: 'Renamed' };
    await other.areas.milestones.upsertMilestone(renamed);
    later();
    await one.areas.tryouts.deleteTryout(tryout.id);
    await one.areas.appointments.deleteProvider(provider.id);
    await one.areas.tags.deleteTag(tag.id);
    later();
    // A day after the deletions, so that all three come back. The first device has to find the
    // links to them again, not just the records.
    await other.areas.tryouts.upsertTryout({ ...tryout, label: 'Later' });
    await other.areas.appointments.upsertProvider({ ...provider, name: 'Later' });
    await other.areas.tags.renameTag(tag.id, 'Later');

    if (changeFirst) await send(other, one);
    const after = await exchange(one, other);
    expect(linksOf(after)).toEqual(before);
    expect(after.journal.milestones.map(({ name }) => name)).toContain('Renamed');
  },
);

test('a milestone has the picture that was set last, on both devices', async () => {
  const [one, other] = await openPair();
  // Moves the clock before it writes, so that a later call is also the newer change. Without a
  // byte it removes the picture; 0 would do the same, so pictures need another number.
  const setPicture = async ({ areas }: Device, byte?: number) => {
    later();
    const [milestone] = await areas.milestones.getMilestones();
    const picture = { full: new Uint8Array([byte ?? 0]), thumb: new Uint8Array(1) };
    await areas.milestones.upsertMilestone({
      ...milestone,
      photo: byte ? { action: 'replace', photo: picture } : { action: 'remove' },
    });
  };
  // Reads the bytes of the file instead of comparing names, so that a row that points to the wrong
  // picture is noticed.
  const shownOn = async ({ areas, files }: Device) => {
    const [{ photo: shown }] = await areas.milestones.getMilestones();
    return shown && [...(await files.read(shown.fileName))!];
  };
  await setPicture(one, 1);
  await setPicture(other, 2);
  await exchange(one, other);
  expect([await shownOn(one), await shownOn(other)]).toEqual([[2], [2]]);
  await setPicture(one);
  await exchange(one, other);
  expect([await shownOn(one), await shownOn(other)]).toEqual([null, null]);
});

// Each device enters its own taper and its own status for the same institution and day. Only the
// later one of each may stay, and these are from the second device.
test('what both devices have entered, and there can be only one of, can still be changed', async () => {
  const [one, other] = await openPair();
  const today = todayEpochDay();
  await one.db.run('DELETE FROM taper');
  await other.db.run('DELETE FROM taper');
  for (const [index, { areas }] of [one, other].entries()) {
    later();
    const [procedure] = await areas.procedures.getProcedures();
    const stages = [{ days: 30, everyNDays: 1 }];
    const startEpochDay = today + index;
    await areas.taper.upsertTaper({ procedureId: procedure.id, startEpochDay, stages });
    const [{ id: institution }] = await areas.roadmap.getInstitutions();
    const status = INSTITUTION_CHANGE_STATUSES[index];
    await areas.roadmap.addInstitutionChange({ institution, status, epochDay: today });
  }
  await exchange(one, other);

  for (const { areas } of [one, other]) {
    const changes = await areas.roadmap.getInstitutionChanges();
    expect(changes.at(-1)!.status).toBe(INSTITUTION_CHANGE_STATUSES[1]);
    const taper = (await areas.taper.getTaper())!;
    expect(taper.startEpochDay).toBe(today + 1);
    // No expectation follows, but the call has to go through on both devices. A merge that left
    // them with something the table can't accept a change to would fail here.
    await areas.taper.upsertTaper({ ...taper, startEpochDay: today + 5 });
  }
});

// Trashed on day 1 and changed elsewhere on day 2. The purge finds nothing due on day 32, 31 days
// after the trashing, and takes all of it on day 33. If the deletion were dated by the purge, it
// would be newer than the change, and the entry would be lost.
test('the end of the trash counts from when an entry was trashed', async () => {
  const [one, other] = await openPair();
  const today = todayEpochDay();
  const withPhotos = async ({ areas }: Device) =>
    (await areas.entries.entriesForDay(today)).find(({ photos }) => photos.length > 0)!;
  later();
  const { photos } = await withPhotos(one);
  const entries = await one.areas.entries.entriesForDay(today);
  for (const { id } of entries) await one.areas.entries.deleteEntry(id);
  later();
  await other.areas.entries.upsertEntry({ id: (await withPhotos(other)).id, note: 'Later' });
  later(30);
  expect(await purgeExpiredTrash(one.db, one.files)).toBe(0);
  later();
  expect(await purgeExpiredTrash(one.db, one.files)).toBe(entries.length);

  const { journal } = await exchange(one, other);
  expect(journal.entries.map((entry) => [entry.note, entry.photos.length])).toEqual([
    ['Later', photos.length],
  ]);
});

// The id stays while the drug changes, so the merge has to replace the old count and not put a
// second one beside it.
test('a count stays the same one when its drug gets another name', async () => {
  const [one, other] = [await openDevice(), await openDevice()];
  const count = { drug: 'Estrofem', unit: 'pack', recordedEpochDay: todayEpochDay() };
  const id = await one.areas.stock.upsertEntry({ ...count, quantity: 1 });
  await send(one, other);
  later();
  await one.areas.stock.upsertEntry({ ...count, id, drug: 'Estradiol', quantity: 2 });
  const { journal } = await exchange(one, other);
  expect(journal.medicationStock.map(({ drug }) => drug)).toEqual(['Estradiol']);
});

test.each([
  ['before that', -0.5, 2],
  ['since', 0.5, 5],
])(
  'of a drug that was renamed to one that is counted, too, and counted elsewhere %s, the later count stays',
  async (_, recountedAfter, expected) => {
    const count = { drug: 'Estradiol', unit: 'pack', recordedEpochDay: todayEpochDay() };
    const old = { ...count, drug: 'Estrofem' };
    // All four pairs of the two switches, with new devices for each. When the first is 1, the
    // second device merges first.
    for (const [isFirst, isOldNameUsedAgain] of [
      [0, 0],
      [0, 1],
      [1, 0],
      [1, 1],
    ]) {
      const [one, other] = [await openDevice(), await openDevice()];
      const id = await one.areas.stock.upsertEntry({ ...old, quantity: 1 });
      await one.areas.stock.upsertEntry({ ...count, quantity: 3 });
      await send(one, other);
      const renamedAt = Date.now() + DAY;
      // The recount lies half a day before or after the rename. The clock is set to it first and
      // then to the rename, as the order of these calls says nothing about which is later.
      vi.setSystemTime(renamedAt + recountedAfter * DAY);
      await other.areas.stock.upsertEntry({ ...count, quantity: 5 });
      vi.setSystemTime(renamedAt);
      await one.areas.stock.upsertEntry({ ...count, id, quantity: 2 });
      later();
      // The old name now belongs to a new count with 7. It has to stay beside the other and must
      // not be taken for the one that was renamed.
      if (isOldNameUsedAgain) await one.areas.stock.upsertEntry({ ...old, quantity: 7 });
      later();
      const { journal } = await (isFirst ? exchange(one, other) : exchange(other, one));
      const quantities = journal.medicationStock.map(({ quantity }) => quantity);
      expect(quantities).toEqual(isOldNameUsedAgain ? [expected, 7] : [expected]);
    }
  },
);

// The laptop reckons with old doses, and its automatic changes are newer by the clock than what
// was done on the phone. They mustn't outdo it, not even when they come by way of a third device.
test('a new count and a reminder outdo what a device that didn’t know of them has reckoned', async () => {
  const [laptop, phone] = [await openDevice(), await openDevice()];
  const takeDaily = async ({ areas }: Device, days: number) => {
    for (let day = 0; day < days; day += 1) {
      later();
      const dose = { drug: 'Estradiol', dose: 2, doseUnit: 'mg', route: 'oral' };
      await areas.doses.upsertDose({ ...dose, timestamp: Date.now(), status: 'taken' });
    }
  };
  // Only this one step of starting the app matters here.
  const startApp = ({ areas }: Device) => areas.stock.reconcileRunOutReminders(todayEpochDay());
  // With an id the same count is written anew, without one a new count begins.
  const count = ({ areas }: Device, quantity: number, id?: string) => {
    const counted = { quantity, recordedEpochDay: todayEpochDay(), countedAt: Date.now() };
    return areas.stock.upsertEntry({ id, drug: 'Estradiol', unit: 'tablet', ...counted });
  };
  const id = await count(laptop, 200);
  await takeDaily(laptop, 10);
  await startApp(laptop);
  await send(laptop, phone, 'replace');

  await takeDaily(phone, 10);
  const [reminder] = await phone.areas.reminders.getReminders();
  await phone.areas.reminders.setEnabled(reminder.id, false);
  later();
  // A day after the reminder was switched off on the phone, and without knowing of that or of the
  // ten doses there. The switch still has to win.
  await startApp(laptop);
  await exchange(laptop, phone);
  expect(await laptop.areas.reminders.getReminders()).toMatchObject([{ enabled: false }]);
  await phone.areas.reminders.setEnabled(reminder.id, true);
  await exchange(laptop, phone);

  // By now the laptop takes the drug for one that nobody uses.
  await takeDaily(phone, 100);
  await count(phone, 300, id);
  await startApp(phone);
  const tablet = await openDevice();
  // The tablet gets the laptop's state from before the laptop drops its reminder, so the removal
  // reaches it by a merge and goes on to the phone from there.
  await send(laptop, tablet, 'replace');
  later();
  await startApp(laptop);
  // The last dose that the laptop knows of is more than 100 days old, so it has taken the reminder
  // away by itself.
  expect(await laptop.areas.reminders.getReminders()).toEqual([]);
  await send(laptop, tablet);
  await send(tablet, phone);
  expect(await phone.areas.reminders.getReminders()).toHaveLength(1);
  await exchange(laptop, phone);
  expect(await laptop.areas.stock.getEntries()).toMatchObject([{ quantity: 300 }]);
  expect(await laptop.areas.reminders.getReminders()).toHaveLength(1);
});

// The deletion is dated day 1, the new count half a day before that. By time alone the count would
// go, but it was written after the deletion on the same device.
test('what was written again after its deletion stays, though the clock was set back', async () => {
  const [one, other] = [await openDevice(), await openDevice()];
  const count = { drug: 'Estradiol', unit: 'pack', recordedEpochDay: todayEpochDay() };
  const id = await one.areas.stock.upsertEntry({ ...count, quantity: 1 });
  await send(one, other);
  later();
  await one.areas.stock.deleteEntry(id);
  later(-1 / 2);
  await one.areas.stock.upsertEntry({ ...count, quantity: 2 });
  const { journal } = await exchange(one, other);
  expect(journal.medicationStock.map(({ quantity }) => quantity)).toEqual([2]);
});
