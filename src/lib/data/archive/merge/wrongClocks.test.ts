/** Two devices whose clocks differ. What was said last holds, whichever says it and whoever merges first. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openDevice, send, type Device } from '../../../../../test/devices.ts';
import { makeMemoryStorage } from '../../../../../test/memoryStorage.ts';
import { timestampOfDayAndTime, todayEpochDay } from '../../rules/epochDay.ts';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const today = todayEpochDay();
const start = timestampOfDayAndTime(today, '12:00');

beforeEach(() => {
  vi.stubGlobal('localStorage', makeMemoryStorage());
  vi.useFakeTimers({ toFake: ['Date'], now: start });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/**
 * The timestamp is fixed, not read from the clock, so a dose said by a clock a year ahead still
 * belongs to today.
 */
const given = { route: 'oral', doseUnit: 'mg', drug: 'Estradiol', timestamp: start } as const;

/** Something that is said on one device, and then changed on the other. */
interface Words<Said = unknown> {
  say(device: Device): Promise<Said>;
  /**
   * What say returns is handed on here, mostly an id. Where say returns nothing, change looks the
   * record up on its own device.
   */
  change(device: Device, said: Said): Promise<unknown>;
  read(device: Device): Promise<unknown>;
  /**
   * What read must give on both devices after the merge.
   */
  readonly last: unknown;
}
/**
 * Said is inferred for each entry, so say and change must fit together; the cast then drops it, so
 * that entries with different types can be run in one loop.
 */
const words = <Said>(told: Words<Said>) => told as Words;

const WORDS = {
  dose: words({
    say: ({ areas }) => areas.doses.upsertDose({ ...given, dose: 20 }),
    change: ({ areas }, id) => areas.doses.upsertDose({ ...given, id, dose: 2 }),
    read: async ({ areas }) => (await areas.doses.getDoses(today, today)).map(({ dose }) => dose),
    last: [2],
  }),
  'deleted dose': words({
    // This dose lies on the day before, to keep it out of what the entry above reads for today.
    say: ({ areas }) => areas.doses.upsertDose({ ...given, timestamp: start - DAY, dose: 20 }),
    change: ({ areas }, id) => areas.doses.deleteDose(id),
    read: ({ areas }) => areas.doses.getDoses(today - 1, today - 1),
    last: [],
  }),
  note: words({
    say: ({ areas }) => areas.entries.upsertEntry({ epochDay: today, mood: 3, note: 'Old' }),
    async change({ areas }) {
      // Finding the entry by its day works because this is the only one written for today; the
      // restored entry below uses yesterday.
      const [{ id }] = await areas.entries.entriesForDay(today);
      await areas.entries.upsertEntry({ id, note: 'New' });
    },
    read: async ({ areas }) => (await areas.entries.entriesForDay(today)).map(({ note }) => note),
    last: ['New'],
  }),
  'restored entry': words({
    async say({ areas: { entries } }) {
      await entries.deleteEntry(await entries.upsertEntry({ epochDay: today - 1, mood: 3 }));
    },
    async change({ areas: { entries } }) {
      // Only one entry has been deleted by then, so the first in the trash is the right one.
      const [{ id }] = await entries.trashedEntries();
      await entries.restoreEntry(id);
    },
    read: async ({ areas }) => (await areas.entries.entriesForDay(today - 1)).length,
    last: 1,
  }),
  'undone deletion': words({
    say: ({ areas }) => areas.milestones.upsertMilestone({ name: 'Out', epochDay: today }),
    async change(device, id) {
      // The deletion reaches the other device before it is undone. Undoing must therefore count as
      // something said later than the deletion, or the milestone would stay gone over there.
      const deletion = await device.commands.undoable(({ milestones }) =>
        milestones.deleteMilestone(id),
      );
      // A backup may leave before the person takes the deletion back.
      await send(device, other(device));
      await deletion.undo();
    },
    read: async ({ areas }) => (await areas.milestones.getMilestones()).map(({ name }) => name),
    last: ['Out'],
  }),
  order: words({
    async say({ areas: { comfortItems } }) {
      for (const text of ['Tea', 'Walk', 'Bath']) await comfortItems.addItem(text);
      const [tea, walk, bath] = await comfortItems.getItems();
      // The items now read Bath, Walk, Tea. The change swaps the first two, which gives Walk,
      // Bath, Tea.
      await comfortItems.reorder([bath.id, walk.id, tea.id]);
    },
    async change({ areas: { comfortItems } }) {
      const items = await comfortItems.getItems();
      await comfortItems.reorder([items[1].id, items[0].id, items[2].id]);
    },
    read: async ({ areas }) => (await areas.comfortItems.getItems()).map(({ text }) => text),
    last: ['Walk', 'Bath', 'Tea'],
  }),
};

/**
 * Kept outside the test because the undone deletion has to find the other device. The test must
 * fill it before any change runs.
 */
let devices: readonly [phone: Device, laptop: Device];
const other = (device: Device) => devices.find((one) => one !== device)!;

/** Who changes what the first device has said. */
const CHANGES = { 'the other device': 1, 'the same device': 0 };

// Three leads, two correctors and two merge orders make twelve cases. Both corrector and first are
// places in devices.
test.each(
  Object.entries({ 'five minutes': 5 * MINUTE, 'a month': 30 * DAY, 'a year': 365 * DAY }).flatMap(
    ([time, ahead]) =>
      Object.entries(CHANGES).flatMap(([who, corrector]) => [
        { time, ahead, who, corrector, first: 0, order: 'one first' },
        { time, ahead, who, corrector, first: 1, order: 'the other first' },
      ]),
  ),
)(
  'what was said by a clock $time ahead gives way to what $who says later, merged $order',
  async ({ ahead, corrector, first }) => {
    devices = [await openDevice(), await openDevice()];
    const all = Object.entries(WORDS);
    const said = new Map<string, unknown>();
    // All that is said gets a time from the future, and the send passes it on, so both devices
    // hold it before anything is corrected.
    vi.setSystemTime(start + ahead);
    for (const [what, { say }] of all) said.set(what, await say(devices[0]));
    await send(devices[0], devices[1]);

    // By the clock the correction comes before what it corrects, even with the smallest lead:
    // 12:02 against 12:05. Comparing bare clock times would bring the old words back.
    vi.setSystemTime(start + 2 * MINUTE);
    // These run in the order of WORDS, so the send within the undone deletion already carries the
    // corrections above it, while the undoing itself and the new order leave with the sends below.
    for (const [what, { change }] of all) await change(devices[corrector], said.get(what));
    vi.setSystemTime(start + 3 * MINUTE);
    // One send each way has to be enough, whichever device begins.
    await send(devices[first], devices[1 - first]);
    await send(devices[1 - first], devices[first]);

    // Each value is paired with its name, so a failure tells which of the words went wrong.
    const last = all.map(([what, told]) => [what, told.last]);
    for (const device of devices) {
      const now = [];
      for (const [what, { read }] of all) now.push([what, await read(device)]);
      expect(now).toEqual(last);
    }
  },
);

test('of two corrections that know nothing of each other, both devices keep the same', async () => {
  const [phone, laptop] = [await openDevice(), await openDevice()];
  // The item is dated a year ahead on both devices, so by the clock both corrections are older
  // than the text they correct.
  vi.setSystemTime(start + 365 * DAY);
  const { id } = await phone.areas.comfortItems.addItem('Te');
  await send(phone, laptop);
  vi.setSystemTime(start);
  await phone.areas.comfortItems.editItem(id, 'Tea');
  vi.setSystemTime(start + 7 * MINUTE);
  await laptop.areas.comfortItems.editItem(id, 'Ten');
  await send(phone, laptop);
  await send(laptop, phone);
  const itemsOf = ({ areas }: Device) => areas.comfortItems.getItems();
  // Either correction may win here; what counts is that both devices keep the same one.
  expect(await itemsOf(phone)).toEqual(await itemsOf(laptop));
});

test('a record that is deleted here and changed there stays whole, though its photo is dated ahead', async () => {
  const [phone, laptop] = [await openDevice(), await openDevice()];
  const { procedures } = phone.areas;
  const id = await procedures.upsertProcedure({ name: 'Surgery' });
  // Only the photo is added under the fast clock. Its procedure is written before and after at the
  // right time, so the two carry dates a month apart.
  vi.setSystemTime(start + 30 * DAY);
  await procedures.addPhoto(id, today, { full: new Uint8Array(4), thumb: new Uint8Array(2) });
  vi.setSystemTime(start);
  await procedures.upsertProcedure({ id, name: 'Top surgery' });
  await send(phone, laptop);

  vi.setSystemTime(start + 7 * MINUTE);
  await procedures.deleteProcedure(id);
  vi.setSystemTime(start + 9 * MINUTE);
  // The laptop has not heard of the deletion and changes the name two minutes after it, so the
  // change is the last word.
  await laptop.areas.procedures.upsertProcedure({ id, name: 'Chest surgery' });
  // The phone has to take back a record it deleted, photo included. Its own send then must not
  // carry the deletion over to the laptop.
  await send(laptop, phone);
  await send(phone, laptop);
  for (const { areas } of [phone, laptop]) {
    const names = (await areas.procedures.getProcedures()).map(({ name }) => name);
    const photos = (await areas.procedures.photosByProcedure()).get(id);
    expect([names, photos?.length]).toEqual([['Chest surgery'], 1]);
  }
});
