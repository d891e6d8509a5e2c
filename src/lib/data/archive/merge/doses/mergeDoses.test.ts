/** What two devices hold after a merge, of doses that each has logged by itself. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { makeJournalRegistry } from '../../../journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '../../../photos/memoryPhotoStore.ts';
import {
  epochDayFromIsoDate,
  epochDayOfTimestamp,
  timestampOfDayAndTime,
  todayEpochDay,
} from '../../../rules/epochDay.ts';
import { openTestJournal } from '../../../schema/openTestJournal.ts';
import type { DoseSchedule } from '../../../care/doses/doseSchedule.ts';

const MONDAY = epochDayFromIsoDate('2026-06-01')!;

const openDevice = async () =>
  makeJournalRegistry(await openTestJournal(), makeMemoryPhotoStore()).areas;
type Device = Awaited<ReturnType<typeof openDevice>>;

const noFiles = async function* () {};
const send = async (from: Device, to: Device, how: 'replace' | 'merge' = 'merge') => {
  const { journal } = await from.archive.snapshot();
  await to.archive[how]({ journal: JSON.parse(JSON.stringify(journal)), files: noFiles() });
};

/** Days are counted from the Monday. */
const at = (day: number, time = '10:00') =>
  void vi.setSystemTime(timestampOfDayAndTime(MONDAY + day, time));

const open = (device: Device) => device.doses.autoLogDueDoses(todayEpochDay());
const openDaily = async (device: Device, from: number, to: number) => {
  for (let day = from; day <= to; day += 1) {
    at(day);
    await open(device);
  }
};

const take = ({ doses }: Device, dose = 2) =>
  doses.upsertDose({
    timestamp: Date.now(),
    route: 'oral',
    dose,
    doseUnit: 'mg',
    drug: 'Estradiol',
  });

const reschedule = async ({ doses }: Device, change: Partial<DoseSchedule>) => {
  const [schedule] = await doses.getSchedules();
  await doses.upsertSchedule({ ...schedule, ...change });
};
const changeDose = (device: Device, dose: number) =>
  reschedule(device, { doseAmounts: [{ dose, doseUnit: 'mg' }] });

const episodeOf = async ({ regimen }: Device) => (await regimen.getEpisodes())[0];
/** Entered today, as a regimen of its own that began on another day. */
const raise = async (device: Device, day: number) => {
  const { id, ...old } = await episodeOf(device);
  await device.regimen.endEpisode(id, MONDAY + day - 1);
  const raised = { ...old, dose: 4, startEpochDay: MONDAY + day };
  const episodeId = await device.regimen.upsertEpisode(raised);
  const doseAmounts = [{ dose: 4, doseUnit: 'mg' }];
  await reschedule(device, { episodeId, doseAmounts, autoLogFromEpochDay: todayEpochDay() });
};
const end = async (device: Device) =>
  device.regimen.endEpisode((await episodeOf(device)).id, todayEpochDay());
const resume = async (device: Device) =>
  device.regimen.upsertEpisode({ ...(await episodeOf(device)), endEpochDay: null });
const pause = async (device: Device) =>
  device.doses.upsertPause({
    episodeId: (await episodeOf(device)).id,
    startEpochDay: todayEpochDay(),
    endEpochDay: null,
    reason: 'planned',
  });

/** Each day's doses; those that a schedule wrote in brackets. */
const logOf = async ({ doses }: Device) => {
  const logged = await doses.getDoses(MONDAY, MONDAY + 99);
  const byDay = Map.groupBy(logged, ({ timestamp }) => epochDayOfTimestamp(timestamp) - MONDAY);
  return [...byDay]
    .map(([day, ofDay]) => {
      const texts = ofDay.map(({ dose, source }) => (source === 'schedule' ? `(${dose})` : dose));
      return `${day}: ${texts.join(' ')}`;
    })
    .join(', ');
};

let phone: Device;
let laptop: Device;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  at(0, '09:00');
  [phone, laptop] = [await openDevice(), await openDevice()];
  const episodeId = await phone.regimen.upsertEpisode({
    drug: 'Estradiol',
    ester: null,
    dose: 2,
    doseUnit: 'mg',
    route: 'oral',
    interval: '',
    startEpochDay: MONDAY,
    endEpochDay: null,
    endReason: null,
  });
  await phone.doses.upsertSchedule({
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay: 1,
    doseAmounts: [{ dose: 2, doseUnit: 'mg' }],
    autoLogFromEpochDay: MONDAY,
  });
  await send(phone, laptop, 'replace');
});
afterEach(() => void vi.useRealTimers());

/** What happens on the phone, while the laptop is opened daily and knows nothing of it. */
const stories: readonly [story: string, live: () => Promise<unknown>, expected: string][] = [
  [
    'the dose changes, twice',
    async () => {
      at(2);
      await changeDose(phone, 4);
      at(4);
      await changeDose(phone, 6);
    },
    '0: (2), 1: (2), 2: (4), 3: (4), 4: (6), 5: (6)',
  ],
  [
    'the regimen ends',
    async () => {
      at(2);
      await end(phone);
    },
    '0: (2), 1: (2)',
  ],
  [
    'the regimen ends, and goes on after a break',
    async () => {
      at(2);
      await end(phone);
      at(4);
      await resume(phone);
    },
    '0: (2), 1: (2), 4: (2), 5: (2)',
  ],
  [
    'a pause begins',
    async () => {
      at(2);
      await pause(phone);
    },
    '0: (2), 1: (2)',
  ],
  [
    'a pause begins, and is deleted',
    async () => {
      at(2);
      const id = await pause(phone);
      at(4);
      await phone.doses.deletePause(id);
      await openDaily(phone, 5, 5);
    },
    '0: (2), 1: (2), 4: (2), 5: (2)',
  ],
  [
    'a running pause is ended some days late',
    async () => {
      at(1);
      const id = await pause(phone);
      at(4);
      const [running] = await phone.doses.getPauses();
      await phone.doses.upsertPause({ ...running, id: undefined, endEpochDay: MONDAY + 2 });
      await phone.doses.deletePause(id);
      await openDaily(phone, 5, 5);
    },
    '0: (2), 3: (2), 4: (2), 5: (2)',
  ],
  [
    'a running pause is deleted some days late, and added with its last day',
    async () => {
      at(1);
      const id = await pause(phone);
      at(4);
      const [running] = await phone.doses.getPauses();
      await phone.doses.deletePause(id);
      await phone.doses.upsertPause({ ...running, id: undefined, endEpochDay: MONDAY + 2 });
      await openDaily(phone, 5, 5);
    },
    '0: (2), 3: (2), 4: (2), 5: (2)',
  ],
  [
    'a running pause is deleted some days late, and added once its last day has been looked up',
    async () => {
      at(1);
      const id = await pause(phone);
      at(4);
      const [running] = await phone.doses.getPauses();
      await phone.doses.deletePause(id);
      await openDaily(phone, 4, 5);
      await phone.doses.upsertPause({ ...running, id: undefined, endEpochDay: MONDAY + 2 });
    },
    '0: (2), 3: (2), 4: (2), 5: (2)',
  ],
  [
    'a running pause is ended some days late, with a wrong last day at first',
    async () => {
      at(1);
      const id = await pause(phone);
      at(5);
      const [running] = await phone.doses.getPauses();
      const ended = { ...running, id: undefined };
      const wrong = await phone.doses.upsertPause({ ...ended, endEpochDay: MONDAY + 3 });
      await phone.doses.deletePause(id);
      await phone.doses.deletePause(wrong);
      await phone.doses.upsertPause({ ...ended, endEpochDay: MONDAY + 1 });
    },
    '0: (2), 2: (2), 3: (2), 4: (2), 5: (2)',
  ],
  [
    'a running pause is ended some days late, and had begun a day earlier',
    async () => {
      at(1);
      const id = await pause(phone);
      at(4);
      const [running] = await phone.doses.getPauses();
      const right = { startEpochDay: MONDAY, endEpochDay: MONDAY + 2 };
      await phone.doses.upsertPause({ ...running, id: undefined, ...right });
      await phone.doses.deletePause(id);
      await openDaily(phone, 5, 5);
    },
    '3: (2), 4: (2), 5: (2)',
  ],
  [
    'a planned pause was cut short, which is told only after its last day',
    async () => {
      at(1);
      const { id: episodeId } = await episodeOf(phone);
      const planned = { episodeId, startEpochDay: MONDAY + 1, reason: 'planned' };
      const id = await phone.doses.upsertPause({ ...planned, endEpochDay: MONDAY + 3 });
      await openDaily(phone, 2, 5);
      await phone.doses.upsertPause({ ...planned, endEpochDay: MONDAY + 1 });
      await phone.doses.deletePause(id);
      await openDaily(phone, 6, 6);
    },
    '0: (2), 2: (2), 3: (2), 4: (2), 5: (2)',
  ],
  [
    'the rhythm changes, and the phone stays closed',
    async () => {
      at(2);
      await reschedule(phone, { recurrence: { kind: 'everyNDays', everyNDays: 2 } });
    },
    '0: (2), 1: (2), 2: (2), 4: (2)',
  ],
  [
    'the dose was raised days ago',
    async () => {
      await openDaily(phone, 1, 4);
      await raise(phone, 2);
    },
    '0: (2), 1: (2), 2: (4), 3: (4), 4: (4), 5: (4)',
  ],
  [
    'some doses are logged by hand, one past midnight',
    async () => {
      at(1, '21:00');
      await take(phone);
      at(4, '00:20');
      await take(phone, 3);
    },
    '0: (2), 1: 2, 2: (2), 4: 3 (2), 5: (2)',
  ],
  [
    'a second dose is logged beside the automatic one',
    async () => {
      await openDaily(phone, 2, 2);
      await phone.doses.upsertDose({
        timestamp: timestampOfDayAndTime(MONDAY + 1, '08:00'),
        route: 'oral',
        dose: 1,
        doseUnit: 'mg',
        drug: 'Estradiol',
      });
    },
    '0: (2), 1: 1 (2), 2: (2), 3: (2), 4: (2), 5: (2)',
  ],
];

test.each(stories.flatMap((story) => [true, false].map((first) => [...story, first] as const)))(
  '%s',
  async (_, live, expected, isPhoneFirst) => {
    await live();
    await openDaily(laptop, 1, 6);
    const order = isPhoneFirst ? [laptop, phone] : [phone, laptop];
    const exchange = async () => {
      for (const device of order) await send(device === phone ? laptop : phone, device);
      const journals = [phone, laptop].map(async (one) => (await one.archive.snapshot()).journal);
      return (await Promise.all(journals)).map(({ doseEvents }) => doseEvents);
    };
    const [ours, theirs] = await exchange();
    expect([await logOf(phone), await logOf(laptop)]).toEqual([expected, expected]);
    expect(ours).toEqual(theirs);
    expect(await exchange()).toEqual([ours, theirs]);
    for (const device of order) expect(await open(device)).toBe(0);
  },
);

test('what the person made of an automatic dose stays, and a third device brings nothing back', async () => {
  const tablet = await openDevice();
  await send(phone, tablet, 'replace');
  at(2);
  await end(phone);
  await openDaily(laptop, 1, 6);
  await openDaily(tablet, 1, 6);
  const [, , third, fourth] = await laptop.doses.getDoses(MONDAY, MONDAY + 9);
  await laptop.doses.upsertDose({ ...third, dose: 7 });
  await laptop.doses.upsertDose({ ...fourth, status: 'skipped' });

  at(20);
  await send(phone, tablet);
  await send(laptop, phone);
  await send(tablet, laptop);
  await send(laptop, tablet);
  const logs = await Promise.all([phone, laptop, tablet].map(logOf));
  expect(new Set(logs)).toEqual(new Set(['0: (2), 1: (2), 2: (7), 3: (2)']));
});

test('a raised injection isn’t logged twice, though the other device had logged the old one', async () => {
  const recurrence = { kind: 'everyNDays', everyNDays: 7 } as const;
  await reschedule(phone, { recurrence });
  await send(phone, laptop);
  await openDaily(phone, 1, 6);
  await raise(phone, 7);
  await openDaily(laptop, 1, 12);
  await send(laptop, phone);
  await send(phone, laptop);
  expect([await logOf(phone), await logOf(laptop)]).toEqual(['0: (2), 7: (4)', '0: (2), 7: (4)']);
});

test('each device changes something: the dose on one, a pause on the other', async () => {
  at(2);
  await changeDose(phone, 4);
  await openDaily(laptop, 1, 4);
  await pause(laptop);
  await openDaily(phone, 3, 8);
  await send(laptop, phone);
  await send(phone, laptop);
  const expected = '0: (2), 1: (2), 2: (4), 3: (4)';
  expect([await logOf(phone), await logOf(laptop)]).toEqual([expected, expected]);
});

test.each([
  ['in the evening', 0, '21:00', '0: 2 2'],
  ['past midnight', 1, '00:20', '0: 2, 1: 2'],
])('of two pills a day, one is logged on each device, the second %s', async (_, day, time, log) => {
  at(0);
  await reschedule(phone, { dosesPerDay: 2 });
  await send(phone, laptop);
  at(0, '11:00');
  await take(phone);
  at(day, time);
  await take(laptop);
  at(1);
  await open(phone);
  await open(laptop);
  await send(laptop, phone);
  await send(phone, laptop);
  expect([await logOf(phone), await logOf(laptop)]).toEqual([log, log]);
});

test('a weekly dose that came late, past midnight, takes the place of the automatic one', async () => {
  at(0);
  await reschedule(phone, { recurrence: { kind: 'everyNDays', everyNDays: 7 } });
  await send(phone, laptop);
  at(4, '00:20');
  await take(laptop);
  at(6);
  await open(phone);
  await open(laptop);
  await send(laptop, phone);
  await send(phone, laptop);
  expect([await logOf(phone), await logOf(laptop)]).toEqual(['4: 2', '4: 2']);
});

test('a weekly dose that was raised days ago may still be logged late on both', async () => {
  await reschedule(phone, { recurrence: { kind: 'everyNDays', everyNDays: 7 } });
  await send(phone, laptop);
  await openDaily(phone, 1, 9);
  await raise(phone, 7);
  await send(phone, laptop);
  await openDaily(phone, 10, 12);
  await openDaily(laptop, 10, 12);
  expect([await logOf(phone), await logOf(laptop)]).toEqual(['0: (2), 7: (4)', '0: (2), 7: (4)']);
});

const bothWays = async (isPhoneFirst: boolean) => {
  const [first, second] = isPhoneFirst ? [phone, laptop] : [laptop, phone];
  await send(second, first);
  await send(first, second);
  const logs = [await logOf(phone), await logOf(laptop)];
  await send(second, first);
  expect([await logOf(phone), await logOf(laptop)]).toEqual(logs);
  return logs;
};

test.each([true, false])(
  'the dose changes here and later there: each change counts from its day (phone first: %s)',
  async (isPhoneFirst) => {
    at(2);
    await changeDose(phone, 4);
    await openDaily(phone, 3, 6);
    await openDaily(laptop, 1, 4);
    at(5);
    await changeDose(laptop, 1);
    at(7);
    const expected = '0: (2), 1: (2), 2: (4), 3: (4), 4: (4), 5: (1), 6: (1)';
    expect(await bothWays(isPhoneFirst)).toEqual([expected, expected]);
  },
);

/** The phone is told something, the laptop something else, and both are opened daily. */
const disagreements: readonly [story: string, live: () => Promise<unknown>, expected: string][] = [
  [
    'a new rhythm here, and the old schedule saved once more there',
    async () => {
      at(2);
      await reschedule(phone, { recurrence: { kind: 'everyNDays', everyNDays: 3 } });
      await openDaily(laptop, 1, 4);
      await reschedule(laptop, {});
    },
    '0: (2), 1: (2), 3: (2), 6: (2)',
  ],
  [
    'a new rhythm here, and later another dose there, in the old rhythm',
    async () => {
      at(2);
      await reschedule(phone, { recurrence: { kind: 'everyNDays', everyNDays: 3 } });
      await openDaily(laptop, 1, 5);
      await changeDose(laptop, 4);
    },
    '0: (2), 1: (2), 3: (2), 5: (4), 6: (4), 7: (4)',
  ],
  [
    'the regimen ends here, and another dose is planned there on the same day',
    async () => {
      at(3, '09:00');
      await end(phone);
      at(3, '12:00');
      await changeDose(laptop, 4);
    },
    '0: (2), 1: (2), 2: (2)',
  ],
  [
    'a new rhythm there, then the regimen ends here, and goes on with it',
    async () => {
      at(1);
      await reschedule(laptop, { recurrence: { kind: 'everyNDays', everyNDays: 3 } });
      at(2);
      await end(phone);
      at(5);
      await resume(phone);
    },
    '0: (2), 6: (2)',
  ],
  [
    'the schedule logs no more here, and a pause begins and ends there',
    async () => {
      at(2);
      await reschedule(phone, { autoLogFromEpochDay: null });
      at(3);
      const id = await pause(laptop);
      at(5);
      const [running] = await laptop.doses.getPauses();
      await laptop.doses.upsertPause({ ...running, id, endEpochDay: MONDAY + 4 });
    },
    '0: (2), 1: (2)',
  ],
];

test.each(
  disagreements.flatMap((one) =>
    [true, false].map((isPhoneFirst) => [...one, isPhoneFirst] as const),
  ),
)('%s', async (_, live, expected, isPhoneFirst) => {
  await live();
  for (const device of [phone, laptop]) await openDaily(device, 6, 8);
  expect(await bothWays(isPhoneFirst)).toEqual([expected, expected]);
});

test('a pill at half past three takes the place of that day’s automatic one', async () => {
  const [schedule] = await phone.doses.getSchedules();
  await phone.doses.upsertSchedule({ ...schedule, reminderTimes: ['03:30'] });
  await send(phone, laptop);
  await openDaily(laptop, 1, 3);
  at(1, '03:31');
  await take(phone);
  at(3, '11:00');
  await send(phone, laptop);
  expect(await logOf(laptop)).toBe('0: (2), 1: 2, 2: (2)');
});

test('an evening dose from abroad stands for its own day at home, too', async () => {
  const home = process.env.TZ;
  process.env.TZ = 'Europe/Warsaw';
  at(0, '20:00');
  await reschedule(phone, { dosesPerDay: 2 });
  await send(phone, laptop);
  process.env.TZ = 'America/New_York';
  at(2, '23:30');
  await take(phone);
  await openDaily(phone, 3, 5);
  process.env.TZ = 'Europe/Warsaw';
  at(7);
  const planned = async ({ doses }: Device) => {
    const logged = await doses.getDoses(MONDAY, MONDAY + 9);
    return logged.flatMap(({ autoLogSlot: slot }) => (slot ? [slot.epochDay - MONDAY] : []));
  };
  await bothWays(false);
  const expected = [0, 0, 1, 1, 2, 3, 3, 4, 4, 5, 5, 6, 6];
  expect([await planned(phone), await planned(laptop)]).toEqual([expected, expected]);
  process.env.TZ = home;
});

test.each([true, false])(
  'a pause also undoes what was deleted and logged once more (phone first: %s)',
  async (isPhoneFirst) => {
    at(2);
    await pause(phone);
    await openDaily(laptop, 1, 5);
    const logged = await laptop.doses.getDoses(MONDAY + 3, MONDAY + 3);
    await laptop.doses.deleteDose(logged[0].id);
    await openDaily(laptop, 6, 6);
    expect(await laptop.doses.getDoses(MONDAY + 3, MONDAY + 3)).toHaveLength(1);
    const expected = '0: (2), 1: (2)';
    expect(await bothWays(isPhoneFirst)).toEqual([expected, expected]);
  },
);

test.each([true, false])(
  'of two deleted doses, the one that was marked as skipped stays away on both (phone first: %s)',
  async (isPhoneFirst) => {
    await openDaily(phone, 1, 5);
    await openDaily(laptop, 1, 5);
    const [taken, skipped] = await laptop.doses.getDoses(MONDAY + 2, MONDAY + 3);
    await laptop.doses.upsertDose({ ...skipped, status: 'skipped' });
    for (const { id } of [taken, skipped]) await laptop.doses.deleteDose(id);
    const expected = '0: (2), 1: (2), 2: (2), 4: (2)';
    expect(await bothWays(isPhoneFirst)).toEqual([expected, expected]);
  },
);

test.each([0, 40, 400])(
  'a merge while the clock is %i days behind takes nothing for good',
  async (days) => {
    at(2);
    await changeDose(phone, 4);
    at(5);
    await changeDose(laptop, 5);
    at(8);
    await changeDose(phone, 6);
    for (const device of [phone, laptop]) await openDaily(device, 9, 11);
    at(11 - days, '11:00');
    await send(phone, laptop);
    at(11, '12:00');
    const expected =
      '0: (2), 1: (2), 2: (4), 3: (4), 4: (4), 5: (5), 6: (5), 7: (5), 8: (6), 9: (6), 10: (6)';
    expect(await bothWays(true)).toEqual([expected, expected]);
  },
);

test('what is unreadable among the words of a regimen keeps no backup from being restored', async () => {
  await changeDose(phone, 3);
  const { journal } = await phone.archive.snapshot();
  const given = JSON.parse(JSON.stringify(journal)) as {
    regimenEpisodes: { words: { at: number }[] }[];
  };
  const [{ words }] = given.regimenEpisodes;
  const damaged = [{ at: '1' }, { said: 5 }];
  given.regimenEpisodes[0].words = [
    ...words,
    ...damaged.map((change, index) => ({ ...words[0], at: words[0].at + index + 1, ...change })),
  ] as typeof words;
  for (const how of ['replace', 'merge'] as const) {
    await laptop.archive[how]({ journal: given, files: noFiles() });
    const kept = (await laptop.archive.snapshot()).journal.regimenEpisodes as readonly {
      readonly words?: unknown;
    }[];
    expect(kept[0].words).toEqual(words);
  }
});

/** What a device shows of a drug: its doses, stock and reminders, each under its name. */
const namesOn = async ({ doses, stock, reminders }: Device) => [
  ...new Set((await doses.getDoses(MONDAY, MONDAY + 99)).map(({ drug }) => drug)),
  ...(await stock.getEntries()).map(({ drug, quantity }) => `${drug}: ${quantity}`),
  ...(await reminders.getReminders()).map(({ title, time }) => `${title} ${time}`),
];

test.each([true, false])(
  'a name that is corrected here reaches what was logged and counted there (phone first: %s)',
  async (isPhoneFirst) => {
    const count = { drug: 'Estradiol', unit: 'tablets', recordedEpochDay: MONDAY };
    const stockId = await phone.stock.upsertEntry({ ...count, quantity: 30 });
    await send(phone, laptop);
    at(1);
    await reschedule(laptop, { doseAmounts: [{ dose: 4, doseUnit: 'mg' }] });
    await openDaily(laptop, 2, 2);
    await take(laptop);
    await openDaily(phone, 1, 3);
    await phone.regimen.upsertEpisode({ ...(await episodeOf(phone)), drug: 'Estrofem' });
    await openDaily(laptop, 3, 4);
    await take(laptop);
    await laptop.stock.upsertEntry({ ...count, id: stockId, quantity: 90 });
    await openDaily(phone, 4, 6);
    await openDaily(laptop, 5, 6);

    const expected = '0: (2), 1: (4), 2: 2, 3: (4), 4: 2, 5: (4)';
    expect(await bothWays(isPhoneFirst)).toEqual([expected, expected]);
    expect([await namesOn(phone), await namesOn(laptop)]).toEqual([
      ['Estrofem', 'Estrofem: 90'],
      ['Estrofem', 'Estrofem: 90'],
    ]);
  },
);
