import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { inAnyOrder, openDevice, type Device } from '../../../../test/devices.ts';
import { fillJournal } from '../../../../test/fillJournal.ts';
import { makeMemoryStorage } from '../../../../test/memoryStorage.ts';
import { purgeExpiredTrash } from '../entries/trash.ts';
import { timestampOfDayAndTime, todayEpochDay } from '../rules/epochDay.ts';

const HOUR = 60 * 60 * 1000;
const DAY = 24 * HOUR;
const today = todayEpochDay();
const noon = timestampOfDayAndTime(today, '12:00');

beforeEach(() => {
  vi.stubGlobal('localStorage', makeMemoryStorage());
  vi.useFakeTimers({ toFake: ['Date'], now: noon });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/** What the app does by itself at each start. */
const start = async ({ areas, db, files, commands }: Device, clock: number) => {
  vi.setSystemTime(clock);
  const day = todayEpochDay();
  await commands.reconcileBuiltIns({ unlessCurrent: true });
  await purgeExpiredTrash(db, files);
  await areas.doses.autoLogDueDoses(day);
  await areas.stock.reconcileRunOutReminders(day);
  await areas.doses.reconcileDoseReminders(day);
};

/** All that the person can find, without the dates by which a merge goes. */
const everything = async ({ areas, files }: Device) => {
  const { journal } = await areas.archive.snapshot();
  // The reminder to order is made by the app, from what the log tells at each start.
  const reminders = journal.reminders.map((one) =>
    one.autoSource?.startsWith('stock:') ? { ...one, id: '' } : one,
  );
  const told = JSON.stringify({ ...journal, reminders, deletions: [] });
  return {
    journal: inAnyOrder(JSON.parse(told.replaceAll(/,?"updatedAt":\d+/g, ''))),
    files: files.names().sort(),
    forms: [...(await areas.unsavedForms.getForms()).keys()],
    trash: (await areas.entries.trashedEntries()).map(({ id, trashedAt }) => [id, trashedAt]),
  };
};

test.each([
  ['an hour ahead', HOUR],
  ['a month ahead', 31 * DAY],
  ['ten years ahead', 3652 * DAY],
  ['an hour behind', -HOUR],
  ['a month behind', -31 * DAY],
  ['ten years behind', -3652 * DAY],
])('a start with the clock %s leaves no trace', async (_, wrongBy) => {
  const device = await openDevice();
  const { entries, regimen, unsavedForms } = device.areas;
  await fillJournal(device.areas, today);
  const [regimenWithReminders] = await regimen.getEpisodes();
  await regimen.upsertEpisode({ ...regimenWithReminders, endEpochDay: today + 7 });
  for (const { id } of await entries.entriesForDay(today)) await entries.deleteEntry(id);
  await unsavedForms.keep('dose', { changes: [] });
  await start(device, noon + HOUR);
  const before = await everything(device);
  await start(device, noon + 2 * HOUR + wrongBy);
  // Something is used, too.
  await unsavedForms.keep('note', { changes: [] });
  await unsavedForms.forget('note');
  await start(device, noon + 3 * HOUR);
  expect(await everything(device)).toEqual(before);
});
