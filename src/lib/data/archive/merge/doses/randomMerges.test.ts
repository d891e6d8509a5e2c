/**
 * Two devices share a regimen, and each is told something of it that the other one learns later: the
 * phone, which travels, and the laptop at home. After a merge, the doses that were logged by themselves
 * must be those of each day's last word, on whichever device it was said. MERGE_SEED plays the same
 * weeks again, MERGE_LIVES says how many.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { makeRandom } from '../../../../../../test/random.ts';
import {
  DAY_ENDS_AT_HOUR,
  expectedSlots,
  type DoseSchedule,
} from '../../../care/doses/doseSchedule.ts';
import { makeJournalRegistry } from '../../../journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '../../../photos/memoryPhotoStore.ts';
import { rangeContainsDay, type OpenDayRange } from '../../../rules/dayRanges.ts';
import { todayEpochDay, type EpochDay } from '../../../rules/epochDay.ts';
import { openTestJournal } from '../../../schema/openTestJournal.ts';

const lives = Number(process.env.MERGE_LIVES ?? 2);
const firstSeed = Number(process.env.MERGE_SEED ?? 1);
const DAYS = 16;
const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const zoneOfTests = process.env.TZ;
const HOME = 'Europe/Warsaw';
/** In March and October, as a date counts months. */
const CLOCK_CHANGES = [2, 9];
const ABROAD = ['America/New_York', 'Pacific/Auckland', 'Asia/Tokyo'];

const openDevice = async () =>
  makeJournalRegistry(await openTestJournal(), makeMemoryPhotoStore()).areas;
type Device = Awaited<ReturnType<typeof openDevice>>;

const noFiles = async function* () {};
const pack = async ({ archive }: Device) => {
  const { journal } = await archive.snapshot();
  return { journal: JSON.parse(JSON.stringify(journal)) as unknown, files: noFiles() };
};
const isNight = () => new Date().getHours() < DAY_ENDS_AT_HOUR;
const openDay = () => todayEpochDay() - (isNight() ? 1 : 0);

/** What was said of the regimen, when, and from which day on it holds. */
interface Word {
  readonly about: string;
  readonly at: number;
  readonly from: EpochDay;
  readonly schedule?: DoseSchedule;
  readonly range?: OpenDayRange;
}

/** Gives what the schedules must have logged by now, and what a device has. */
const liveWith = async (phone: Device, laptop: Device, seed: number) => {
  const random = makeRandom(seed);
  process.env.TZ = HOME;
  vi.setSystemTime(Date.UTC(2026, random.pick(CLOCK_CHANGES), 20, 8));
  const start = todayEpochDay();
  const words: Word[] = [];
  const takenOn: EpochDay[] = [];
  const story: string[] = [];
  const say = (word: Omit<Word, 'at' | 'from'>) =>
    words.push({ ...word, at: Date.now(), from: openDay() });
  const lastWord = (about: string, day = Infinity) =>
    words
      .filter((word) => word.about === about && word.from <= day)
      .reduce<Word | undefined>(
        (last, word) => (last && last.at > word.at ? last : word),
        undefined,
      );

  const episodeId = await phone.regimen.upsertEpisode({
    drug: 'Estradiol',
    ester: null,
    dose: 2,
    doseUnit: 'mg',
    route: 'oral',
    interval: '',
    startEpochDay: start,
    endEpochDay: null,
    endReason: null,
  });
  say({ about: 'regimen', range: { startEpochDay: start, endEpochDay: null } });
  const saveSchedule = async ({ doses }: Device, change: Partial<DoseSchedule>) => {
    const [stored] = await doses.getSchedules();
    await doses.upsertSchedule({ ...stored, ...change });
    const [schedule] = await doses.getSchedules();
    // Who saves what stands there already says nothing new.
    if (JSON.stringify(schedule) !== JSON.stringify(stored)) say({ about: 'schedule', schedule });
  };
  await saveSchedule(phone, {
    episodeId,
    recurrence: { kind: 'everyNDays', everyNDays: 1 },
    dosesPerDay: random.between(1, 2),
    doseAmounts: [{ dose: 2, doseUnit: 'mg' }],
    autoLogFromEpochDay: start,
  });
  await laptop.archive.replace(await pack(phone));

  const acts: Record<string, (device: Device) => Promise<unknown>> = {
    dose: (device) =>
      saveSchedule(device, { doseAmounts: [{ dose: random.between(3, 9), doseUnit: 'mg' }] }),
    rhythm: (device) =>
      saveSchedule(device, {
        recurrence: { kind: 'everyNDays', everyNDays: random.between(1, 2) },
      }),
    async 'log or not'(device) {
      const [{ autoLogFromEpochDay: from }] = await device.doses.getSchedules();
      const [{ endEpochDay }] = await device.regimen.getEpisodes();
      const isLogging = from !== null || endEpochDay !== null;
      await saveSchedule(device, { autoLogFromEpochDay: isLogging ? null : todayEpochDay() });
    },
    async 'end or resume'(device) {
      const [episode] = await device.regimen.getEpisodes();
      const endEpochDay = episode.endEpochDay === null ? todayEpochDay() : null;
      await device.regimen.upsertEpisode({ ...episode, endEpochDay });
      say({ about: 'regimen', range: { startEpochDay: start, endEpochDay } });
    },
    async pause({ doses }) {
      const running = (await doses.getPauses()).find(({ endEpochDay }) => endEpochDay === null);
      const today = todayEpochDay();
      if (running?.startEpochDay === today) return;
      const range = running
        ? { startEpochDay: running.startEpochDay, endEpochDay: today - 1 }
        : { startEpochDay: today, endEpochDay: null };
      const pause = { id: running?.id, episodeId, reason: 'planned', ...range };
      say({ about: await doses.upsertPause(pause), range });
    },
    async take({ doses }) {
      if (takenOn.includes(openDay())) return;
      const dose = { route: 'oral', dose: 2.5, doseUnit: 'mg', drug: 'Estradiol' };
      await doses.upsertDose({ timestamp: Date.now(), ...dose });
      takenOn.push(openDay());
    },
    async merge(device) {
      const abroad = process.env.TZ;
      process.env.TZ = device === phone ? HOME : abroad;
      const backup = await pack(device === phone ? laptop : phone);
      process.env.TZ = abroad;
      await device.archive.merge(backup);
    },
  };

  const last = Date.now() + DAYS * DAY;
  while (Date.now() < last) {
    vi.setSystemTime(Date.now() + random.between(60, 1200) * MINUTE);
    if (random.chance(0.05)) process.env.TZ = random.pick([HOME, HOME, ...ABROAD]);
    const device = process.env.TZ !== HOME || random.chance(0.5) ? phone : laptop;
    const act = random.chance(0.45) ? random.pick([...Object.keys(acts), 'take', 'merge']) : 'open';
    await device.doses.autoLogDueDoses(todayEpochDay());
    if (act === 'open' || (isNight() && act !== 'merge')) continue;
    const when = `${new Date().toString().slice(4, 33)} (day ${openDay() - start})`;
    story.push(`${when} ${device === phone ? 'phone' : 'laptop'}: ${act}`);
    await acts[act](device);
  }
  process.env.TZ = HOME;
  vi.setSystemTime(Date.now() + 2 * DAY);

  const pauses = [...new Set(words.map(({ about }) => about))].filter(
    (about) => about !== 'regimen' && about !== 'schedule',
  );
  const covers = (word: Word | undefined, day: EpochDay) =>
    word !== undefined && rangeContainsDay(word.range!, day);
  /** Whoever hadn't heard that a pause was over may have ended it later, and so said that it lasted. */
  const isPauseDoubtful = (day: EpochDay) =>
    pauses.some((about) => covers(lastWord(about), day) && !covers(lastWord(about, day), day));
  const askedOn = (day: EpochDay): readonly number[] => {
    const schedule = lastWord('schedule', day)!.schedule!;
    const regimen = lastWord('regimen', day)!;
    // Who ends a regimen logs that day themselves.
    const isLeft = regimen.range!.endEpochDay === day && regimen.from === day;
    const isPaused = pauses.some((about) => covers(lastWord(about, day), day));
    if (isPaused || isLeft || !covers(regimen, day)) return [];
    if (schedule.autoLogFromEpochDay === null) return [];
    return expectedSlots(schedule, start, day, day).map(({ amount }) => amount!.dose);
  };
  /** Taken on a day that asked for none, a dose may have been the last evening's or the next morning's. */
  const isTakenBetween = (day: EpochDay) =>
    takenOn.includes(day) &&
    (askedOn(day).length === 0 ||
      words.some(({ about, from }) => about === 'schedule' && from === day));
  const isDoubtful = (day: EpochDay) =>
    isPauseDoubtful(day) || [day - 1, day, day + 1].some(isTakenBetween);
  const expectedOn = (day: EpochDay) =>
    isDoubtful(day) ? [] : askedOn(day).slice(takenOn.filter((one) => one === day).length);
  const end = openDay();
  const days = Array.from({ length: end - start }, (_, index) => start + index);
  return {
    story: story.join('\n'),
    expected: days.flatMap((day) => expectedOn(day).map((dose) => `${day - start}: ${dose}`)),
    async logOf({ doses }: Device) {
      const logged = await doses.getDoses(start - 2, end + 2);
      return logged
        .flatMap(({ autoLogSlot: slot, dose }) => (slot ? [{ day: slot.epochDay, dose }] : []))
        .filter(({ day }) => day < end && !isDoubtful(day))
        .sort((a, b) => a.day - b.day)
        .map(({ day, dose }) => `${day - start}: ${dose}`);
    },
  };
};

const WAYS: Readonly<Record<string, (one: Device, other: Device) => Promise<void>>> = {
  async 'one first'(one, other) {
    await one.archive.merge(await pack(other));
    await other.archive.merge(await pack(one));
  },
  'the other first': (one, other) => WAYS['one first'](other, one),
  async 'both at once'(one, other) {
    const backups = [await pack(one), await pack(other)];
    await one.archive.merge(backups[1]);
    await other.archive.merge(backups[0]);
  },
};

afterAll(() => {
  vi.useRealTimers();
  process.env.TZ = zoneOfTests;
});

test(`two devices agree on what was due each day (MERGE_SEED=${firstSeed})`, async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  for (let seed = firstSeed; seed < firstSeed + lives; seed += 1) {
    for (const [way, merge] of Object.entries(WAYS)) {
      const [phone, laptop] = [await openDevice(), await openDevice()];
      const { story, expected, logOf } = await liveWith(phone, laptop, seed);
      for (const time of ['first', 'second']) {
        await merge(phone, laptop);
        const logs = { phone: await logOf(phone), laptop: await logOf(laptop) };
        const played = `MERGE_SEED=${seed}, ${way}, ${time} merge:\n${story}`;
        expect(logs, played).toEqual({ phone: expected, laptop: expected });
      }
    }
  }
}, 0);
