/**
 * Lives with a dose log whose clocks are wrong for a while, by an hour or a month, ahead or behind, on
 * one device or on two that merge. The account beside them is simple: each dose that was due was taken,
 * once, on its own day. CLOCK_SEED plays other lives, CLOCK_LIVES says how many.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { makeRandom } from '../../../../../../test/random.ts';
import { makeJournalRegistry } from '../../../journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '../../../photos/memoryPhotoStore.ts';
import { epochDayOfTimestamp, todayEpochDay, type EpochDay } from '../../../rules/epochDay.ts';
import { openTestJournal } from '../../../schema/openTestJournal.ts';

const lives = Number(process.env.CLOCK_LIVES ?? 2);
const firstSeed = Number(process.env.CLOCK_SEED ?? 1);
const HOUR = 3_600_000;
const DAY = 24 * HOUR;
const DAYS = 30;

const openDevice = async () =>
  makeJournalRegistry(await openTestJournal(), makeMemoryPhotoStore()).areas;
type Areas = Awaited<ReturnType<typeof openDevice>>;

interface Device {
  readonly name: string;
  readonly areas: Areas;
  /** How far its clock is ahead, and until when. */
  error: number;
  until: number;
  seenOn: EpochDay;
}

interface Course {
  readonly drug: string;
  readonly everyNDays: number;
  readonly late: number;
  readonly dosesPerDay: number;
  readonly id: string;
  /** From each day on. */
  readonly amounts: { readonly from: EpochDay; readonly dose: number }[];
  /** By the day that it was due. */
  readonly byHand: EpochDay[];
}

const noFiles = async function* () {};

const live = async (seed: number) => {
  const random = makeRandom(seed);
  let now = Date.UTC(2026, 5, 1, 8);
  const story: string[] = [];
  const setClock = ({ error }: Pick<Device, 'error'>) => vi.setSystemTime(now + error);
  vi.setSystemTime(now);
  const start = todayEpochDay();
  const openDay = () => {
    const date = new Date(now);
    return epochDayOfTimestamp(now) - (date.getHours() < 4 ? 1 : 0);
  };

  const makeDevice = async (name: string): Promise<Device> => ({
    name,
    areas: await openDevice(),
    error: 0,
    until: 0,
    seenOn: 0,
  });
  const devices = [await makeDevice('phone')];
  const courses: Course[] = [];
  const kinds = random.shuffle([
    ['Estradiol', 1, 0, random.between(1, 2)],
    ['Testosterone', 7, 3, 1],
    ['Progesterone', 3, 1, 1],
  ] as const);
  for (const [drug, everyNDays, late, dosesPerDay] of kinds.slice(0, 2)) {
    const { regimen, doses } = devices[0].areas;
    const episodeId = await regimen.upsertEpisode({
      drug,
      ester: null,
      dose: 2,
      doseUnit: 'mg',
      route: 'oral',
      interval: '',
      startEpochDay: start,
      endEpochDay: null,
      endReason: null,
    });
    await doses.upsertSchedule({
      episodeId,
      recurrence: { kind: 'everyNDays', everyNDays },
      dosesPerDay,
      doseAmounts: [{ dose: 2, doseUnit: 'mg' }],
      autoLogFromEpochDay: start,
    });
    const amounts = [{ from: start, dose: 2 }];
    courses.push({ drug, everyNDays, late, dosesPerDay, id: episodeId, amounts, byHand: [] });
  }
  const open = ({ areas }: Device) => areas.doses.autoLogDueDoses(todayEpochDay());
  const merge = async (from: Device, to: Device, how: 'merge' | 'replace' = 'merge') => {
    setClock(from);
    const { journal } = await from.areas.archive.snapshot();
    setClock(to);
    const archive = { journal: JSON.parse(JSON.stringify(journal)) as unknown, files: noFiles() };
    await to.areas.archive[how](archive);
  };
  if (seed % 2 === 0) {
    devices.push(await makeDevice('laptop'));
    await merge(devices[0], devices[1], 'replace');
  }

  const isDue = ({ everyNDays }: Course, day: EpochDay) => (day - start) % everyNDays === 0;
  const correctClock = (device: Device) => {
    now += random.between(1, 30) * 60_000;
    device.error = 0;
    setClock(device);
  };
  /** Who logs a dose by a wrong clock notices soon, and corrects both. */
  const correctDate = async (device: Device, id: string) => {
    const timestamp = now;
    correctClock(device);
    if (random.chance(0.5)) await open(device);
    const dose = await device.areas.doses.getDoseById(id);
    await device.areas.doses.upsertDose({ ...dose!, timestamp });
  };
  const take = async (device: Device) => {
    const today = openDay();
    const due = courses.flatMap((course) =>
      Array.from({ length: 2 * course.late + 1 }, (_, index) => today + course.late - index)
        .filter((day) => day >= start && isDue(course, day))
        .filter((day) => course.byHand.filter((one) => one === day).length < course.dosesPerDay)
        .map((day) => ({ course, day })),
    );
    const choice = random.pick(due);
    if (!choice) return 'nothing due';
    const { course, day } = choice;
    const id = await device.areas.doses.upsertDose({
      timestamp: Date.now(),
      route: 'oral',
      dose: course.amounts.at(-1)!.dose,
      doseUnit: 'mg',
      drug: course.drug,
    });
    course.byHand.push(day);
    if (device.error !== 0) await correctDate(device, id);
    return `${course.drug} for ${day - start}`;
  };
  const changeAmount = async (device: Device) => {
    const { areas } = device;
    const course = random.pick(courses);
    const dose = random.between(3, 9);
    const schedules = await areas.doses.getSchedules();
    const schedule = schedules.find(({ episodeId }) => episodeId === course.id)!;
    await areas.doses.upsertSchedule({ ...schedule, doseAmounts: [{ dose, doseUnit: 'mg' }] });
    course.amounts.push({ from: openDay(), dose });
    if (device.error !== 0) {
      correctClock(device);
      await open(device);
    }
    return `${course.drug}: ${dose}`;
  };

  const compare = async (device: Device, when: string) => {
    const logged = await device.areas.doses.getDoses(0, start + 40_000);
    const expected = courses.flatMap((course) => {
      const days = Array.from({ length: openDay() - start }, (_, index) => start + index);
      return days.flatMap((day) => {
        if (!isDue(course, day) || day + course.late >= openDay()) return [];
        const { dose } = course.amounts.findLast(({ from }) => from <= day)!;
        const byHand = course.byHand.filter((one) => one === day).length;
        return Array.from(
          { length: course.dosesPerDay - byHand },
          () => `${course.drug} ${day - start}: ${dose}`,
        );
      });
    });
    const found = logged.flatMap(({ autoLogSlot: slot, drug, dose }) =>
      slot ? [`${drug} ${slot.epochDay - start}: ${dose}`] : [],
    );
    const played = `CLOCK_SEED=${seed}, ${device.name} ${when}:\n${story.join('\n')}`;
    expect(found.sort(), played).toEqual(expected.sort());
  };

  const end = now + DAYS * DAY;
  while (now < end) {
    now += random.between(10, 900) * 60_000;
    const device = random.pick(devices);
    if (device.error !== 0 && now > device.until) {
      device.error = 0;
      setClock(device);
      story.push(`${device.name}: the clock is right`);
      await open(device);
    } else if (openDay() > start + 4 && device.error === 0 && random.chance(0.15)) {
      setClock(device);
      await open(device);
      device.seenOn = openDay();
      device.error = random.pick([HOUR, 30 * DAY]) * random.pick([1, -1]);
      device.until = now + random.between(0, 30) * HOUR;
      now += 60_000;
      story.push(`${device.name}: the clock is wrong by ${device.error / DAY} days`);
    }
    setClock(device);
    const acts: Record<string, () => Promise<unknown>> = {
      open: () => open(device),
      take: () => take(device),
      merge: () => {
        const other = devices.find((one) => one !== device);
        return other ? merge(other, device) : Promise.resolve('alone');
      },
      change: () => changeAmount(device),
    };
    const name = random.pick(['open', 'open', 'take', 'take', 'take', 'merge', 'change']);
    if (name === 'change' && (device !== devices[0] || random.chance(0.5))) continue;
    // Which days lie behind, the log only learns from a clock that is right.
    if (name === 'change' && device.error < 0 && device.seenOn !== openDay()) continue;
    if (new Date(now).getHours() < 7 && (name === 'take' || name === 'change')) continue;
    await open(device);
    if (device.error === 0) device.seenOn = openDay();
    if (devices.length === 1 && device.error === 0) await compare(device, 'as its clock is right');
    const what = await acts[name]();
    story.push(
      `${new Date(now).toString().slice(4, 21)} (day ${openDay() - start}) ${device.name}` +
        `${device.error ? ' (wrong)' : ''} ${name}: ${String(what)}`,
    );
  }
  now += 5 * DAY;
  for (const device of random.shuffle(devices)) {
    device.error = 0;
    setClock(device);
    await open(device);
  }
  if (devices.length === 2) {
    const [one, other] = random.shuffle(devices);
    for (const time of ['first', 'second']) {
      await merge(one, other);
      await merge(other, one);
      await compare(one, `${time} merge`);
      await compare(other, `${time} merge`);
    }
  } else await compare(devices[0], 'at the end');
};

afterAll(() => void vi.useRealTimers());

test('a clock that is wrong for a while neither adds nor takes a dose', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  for (let seed = firstSeed; seed < firstSeed + lives; seed += 1) await live(seed);
}, 0);
