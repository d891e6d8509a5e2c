/**
 * Plays random weeks of a life with a dose log, and compares what the log holds with a plain account
 * of what the person did. DOSE_SEED plays others, DOSE_LIVES says how many.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { makeRandom } from '../../../../../test/random.ts';
import { todayEpochDay, type EpochDay } from '../../rules/epochDay.ts';
import { makeJournalRegistry, type JournalRegistry } from '../../journal/journalRegistry.ts';
import { makeMemoryPhotoStore } from '../../photos/memoryPhotoStore.ts';
import { openTestJournal } from '../../schema/openTestJournal.ts';
import { makeAccount, openDay, type Course, type Rhythm } from './plainAccount.ts';
import type { DoseEvent } from './doseEvent.ts';

const lives = Number(process.env.DOSE_LIVES ?? 2);
const seed = Number(process.env.DOSE_SEED ?? 1);
const WEEKS = 6;
const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const home = process.env.TZ;
const CLOCK_ERRORS = [1 / 24, 30, 400];
/** In March and October, as a date counts months. */
const CLOCK_CHANGES = [2, 9];
const ZONES = ['Europe/Warsaw', 'Asia/Tokyo', 'America/New_York', 'Pacific/Auckland'];

const every = (everyNDays: number, late: number): Rhythm => ({
  recurrence: { kind: 'everyNDays', everyNDays },
  late,
});
/** After one of these, the last dose doesn't stand for the first one of the next regimen. */
const EXACT = [every(1, 0), every(1, 0), every(2, 0)];
const RHYTHMS = [
  ...EXACT,
  every(3, 1),
  every(7, 3),
  { recurrence: { kind: 'weekdays', weekdays: [0, 3] }, late: 1 },
] as const;

const playLife = async ({ areas, commands }: JournalRegistry, lifeSeed: number) => {
  const random = makeRandom(lifeSeed);
  process.env.TZ = random.pick(ZONES);
  vi.setSystemTime(Date.UTC(2026, random.pick(CLOCK_CHANGES), random.between(1, 28), 12));
  const account = makeAccount();
  const { courses, runs, decide } = account;
  /**
   * Those with a day behind them that the person has left without a dose. If it is taken out and comes back, it is
   * logged like its neighbours, which the account doesn't tell.
   */
  const emptied = new Set<Course>();
  let names = 0;

  const save = async (course: Omit<Course, 'id'> & { readonly id?: string }) =>
    areas.regimen.upsertEpisode({
      id: course.id,
      drug: course.drug,
      ester: null,
      dose: 1,
      doseUnit: 'mg',
      route: 'Doustnie',
      interval: '',
      startEpochDay: course.start,
      endEpochDay: course.end,
      endReason: null,
    });
  const saveSchedule = ({ id, logFrom, rhythm, dosesPerDay, amounts }: Course) =>
    areas.doses.upsertSchedule({
      episodeId: id,
      recurrence: rhythm.recurrence,
      dosesPerDay,
      doseAmounts: amounts.map((dose) => ({ dose, doseUnit: 'mg' })),
      autoLogFromEpochDay: logFrom,
    });
  const drawPlan = () => ({
    dosesPerDay: random.between(1, 2),
    amounts: random.pick([[2], [2, 4], [1, 2, 3]])!,
  });

  const begin = async (drug: string, rhythm: Rhythm) => {
    decide();
    const draft = {
      start: todayEpochDay(),
      drug,
      end: null,
      left: new Set<EpochDay>(),
      logFrom: todayEpochDay(),
      isHidden: false,
      hiddenOn: Infinity,
      rhythm,
      ...drawPlan(),
      pauses: [],
      taken: [],
      days: new Map(),
    };
    const course: Course = { ...draft, id: await save(draft) };
    courses.push(course);
    await saveSchedule(course);
    return course;
  };

  /** One of today's, or one that is late or early. */
  const logDose = async (status: 'taken' | 'skipped') => {
    const choices = courses
      .filter(({ isHidden }) => !isHidden)
      .flatMap((course) =>
        [-3, -2, -1, 0, 1, 2, 3].flatMap((days) => {
          const day = openDay() + days;
          return account.canTake(course, day).map((dose) => ({ course, day, dose }));
        }),
      );
    const choice = random.pick(choices);
    if (!choice) return 'nothing to take';
    const { course, day } = choice;
    const dose = choice.dose + (random.chance(0.1) ? 0.5 : 0);
    const id = await areas.doses.upsertDose({
      timestamp: Date.now(),
      route: 'oral',
      dose,
      doseUnit: 'mg',
      // Without a name, it would depend on what begins or ends later whose it is.
      drug: course.drug,
      status,
    });
    const now = new Date();
    const isAfternoon = now.getHours() * 60 + now.getMinutes() > 16 * 60;
    const isLate = todayEpochDay() === day ? isAfternoon : todayEpochDay() > day;
    course.taken = [...course.taken, { id, day, dose, isLate }];
    return `${status} ${dose} of ${course.drug} for ${day}`;
  };

  const deleteSome = async () => {
    const doses = await areas.doses.getDoses(todayEpochDay() - 9, todayEpochDay());
    const dose = random.pick(doses);
    if (!dose) return 'nothing to delete';
    const what = `${dose.dose} of ${dose.drug}`;
    if (random.chance(0.8)) {
      await areas.doses.deleteDose(dose.id);
      forgetDose(dose);
      return what;
    }
    const undo = await commands.undoable((inside) => inside.doses.deleteDose(dose.id));
    const bringBack = forgetDose(dose);
    if (dose.autoLogSlot && random.chance(0.5)) await rename();
    await undo.undo();
    bringBack();
    return `${what}, and undo`;
  };
  const forgetDose = (dose: DoseEvent) => {
    const { id, autoLogSlot: slot, status } = dose;
    if (slot) {
      const course = courses.find((one) => one.id === slot.episodeId)!;
      return account.deleteAutomatic(course, slot.epochDay, dose, status !== 'skipped');
    }
    const course = courses.find(({ taken }) => taken.some((one) => one.id === id))!;
    const { taken, days } = course;
    const { day } = taken.find((one) => one.id === id)!;
    if (days.get(day)?.isDecided) emptied.add(course);
    course.taken = taken.filter((one) => one.id !== id);
    return () => void (course.taken = taken);
  };

  /** Changes one course in one way; the app decides first, by what held until then. */
  const change = async (
    fits: (course: Course) => boolean,
    edit: (course: Course) => Promise<unknown>,
  ) => {
    const course = random.pick(courses.filter((one) => !one.isHidden && fits(one)));
    if (!course) return 'nothing to change';
    decide();
    await edit(course);
    return course.drug;
  };
  const isRunning = (course: Course) => runs(course, todayEpochDay());
  const isFirstAfterOther = ({ start, drug }: Course) =>
    start >= openDay() && courses.filter((one) => one.drug === drug).length > 1;
  const rename = () =>
    change(
      (course) => isRunning(course) && course.start < openDay(),
      (course) => {
        account.rename(course, `Drug ${(names += 1)}`);
        return save(course);
      },
    );

  const actions: Record<string, () => Promise<unknown>> = {
    open: async () => {
      decide();
      await areas.doses.autoLogDueDoses(todayEpochDay());
    },
    /** Somebody moves the date, looks at the app, and moves it back. */
    async wrongClock() {
      const now = Date.now();
      const error = random.pick(CLOCK_ERRORS) * random.pick([DAY, -DAY]);
      if (error < -DAY && !account.isKnown()) return 'too early to tell which clock is right';
      // An hour earlier, the day before would begin once more, by what was said since it ended.
      if (error === -DAY / 24 && new Date().getHours() === 4)
        return 'too near to the end of the day';
      decide();
      await areas.doses.autoLogDueDoses(todayEpochDay());
      for (let look = random.between(1, 2); look > 0; look -= 1) {
        vi.setSystemTime(now + error + look);
        await areas.doses.autoLogDueDoses(todayEpochDay());
      }
      vi.setSystemTime(now);
      await areas.doses.autoLogDueDoses(todayEpochDay());
      return `by ${error / DAY} days`;
    },
    take: () => logDose('taken'),
    skip: () => logDose('skipped'),
    deleteSome,
    rename,
    replan: () =>
      change(isRunning, (course) => {
        account.changePlan(course, drawPlan());
        return saveSchedule(course);
      }),
    changeRhythm: () =>
      change(
        (course) => isRunning(course) && !account.isBusy(course) && !isFirstAfterOther(course),
        (course) => {
          account.changePlan(course, { rhythm: random.pick(RHYTHMS)! });
          return saveSchedule(course);
        },
      ),
    end: () => {
      const end = todayEpochDay() - Math.max(0, random.between(-3, 5));
      return change(
        (course) => course.end === null && course.start <= end,
        (course) => {
          account.end(course, end);
          return areas.regimen.endEpisode(course.id, end, 'pausedForNow');
        },
      );
    },
    resume: () =>
      change(
        (course) =>
          course.end !== null &&
          !emptied.has(course) &&
          !courses.some((other) => other !== course && other.drug === course.drug),
        (course) => {
          account.resume(course);
          return save(course);
        },
      ),
    pause: () => {
      const from = todayEpochDay() - Math.max(0, random.between(-3, 3));
      const to = from + random.between(0, 14);
      return change(
        (course) => isRunning(course) && !account.isBusy(course),
        async (course) => {
          const range = { startEpochDay: from, endEpochDay: to, reason: 'planned' };
          const id = await areas.doses.upsertPause({ episodeId: course.id, ...range });
          account.pause(course, { id, from, to });
        },
      );
    },
    deletePause: async () => {
      const course = random.pick(
        courses.filter((one) => !one.isHidden && one.pauses[0] && !emptied.has(one)),
      );
      if (!course) return;
      const [pause] = course.pauses;
      const undo = await commands.undoable((inside) => inside.doses.deletePause(pause.id));
      if (random.chance(0.3)) await undo.undo();
      else {
        decide();
        account.deletePause(course, pause);
      }
    },
    hide: () =>
      change(
        ({ start }) => start < openDay(),
        (course) => {
          account.hide(course);
          return areas.regimen.setEpisodeHidden(course.id, true);
        },
      ),
    show: async () => {
      const course = random.pick(courses.filter(({ isHidden }) => isHidden));
      if (!course) return;
      decide();
      account.show(course);
      await areas.regimen.setEpisodeHidden(course.id, false);
    },
    replace: async () => {
      const old = random.pick(courses.filter((one) => isRunning(one) && one.rhythm.late === 0));
      if (!old) return;
      decide();
      const today = todayEpochDay();
      account.end(old, today);
      await areas.regimen.endEpisode(old.id, today);
      const next = await begin(old.drug, random.pick(EXACT)!);
      next.taken = old.taken.filter(({ day }) => day === today);
      old.taken = old.taken.filter(({ day }) => day !== today);
    },
    begin: () => begin(`Drug ${(names += 1)}`, random.pick(RHYTHMS)!),
    travel: async () => (process.env.TZ = random.pick(ZONES)),
  };
  const often = ['open', 'open', 'wrongClock', ...Array(12).fill('take'), 'skip', 'deleteSome'];
  const draw = () => {
    if (account.isSecondTime()) return random.pick(often)!;
    if (courses.filter(isRunning).length === 0 && random.chance(0.3)) return 'begin';
    if (random.chance(0.85)) return random.pick(often)!;
    const name = random.pick(Object.keys(actions))!;
    return name === 'begin' && courses.filter(({ end }) => end === null).length > 1 ? 'open' : name;
  };

  const story: string[] = [];
  const end = Date.now() + WEEKS * 7 * DAY;
  while (Date.now() < end) {
    const pause = random.chance(0.02) ? random.between(1, 9) * DAY : 0;
    vi.setSystemTime(Date.now() + pause + random.between(10, 400) * MINUTE);
    account.passTime();
    const name = draw();
    const what = await actions[name]();
    story.push(
      `${new Date().toString().slice(0, 33)} (${todayEpochDay()}) ${name}: ${String(what)}`,
    );
    const doses = await areas.doses.getDoses(0, todayEpochDay() + 2);
    const logged = doses.flatMap(({ autoLogSlot: slot, drug, dose }) =>
      slot ? `${drug} ${slot.epochDay} ${dose}` : [],
    );
    const context = `DOSE_SEED=${lifeSeed}\n${story.slice(-50).join('\n')}`;
    expect(logged.sort(), context).toEqual(account.expected());
  }
};

afterAll(() => {
  vi.useRealTimers();
  process.env.TZ = home;
});

test(`random weeks of a dose log hold what was taken (DOSE_SEED=${seed})`, async () => {
  const registry = makeJournalRegistry(await openTestJournal(), makeMemoryPhotoStore());
  vi.useFakeTimers({ toFake: ['Date'] });
  for (let life = 0; life < lives; life += 1) {
    await playLife(registry, seed + life);
    await registry.commands.discardEverything();
  }
}, 0);
