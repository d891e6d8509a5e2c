/**
 * Plays random weeks of somebody who takes several drugs at their own times of day, misses some, and
 * answers reminders late. An account of what was taken tells which dose each was. DOSE_SEED plays
 * others, DOSE_LIVES says how many.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openJournal } from '../../../../../test/openJournal.ts';
import { makeRandom } from '../../../../../test/random.ts';
import {
  epochDayFromIsoDate,
  timestampOfDayAndTime,
  todayEpochDay,
  type EpochDay,
} from '../../rules/epochDay.ts';
import { matchDosesToSlots } from './doseSlots.ts';
import type { JournalAreas } from '../../journal/journalRegistry.ts';
import type { ScheduleRecurrence } from './doseSchedule.ts';

const lives = Number(process.env.DOSE_LIVES ?? 4);
const seed = Number(process.env.DOSE_SEED ?? 1);
const DAYS = 42;
/** So that the clocks change in between, wherever the tests run. */
const STARTS = ['2026-03-03', '2026-09-23'].map((date) => epochDayFromIsoDate(date)!);
let start = STARTS[0];
const DAY_MINUTES = 24 * 60;

afterEach(() => void vi.useRealTimers());

type Random = ReturnType<typeof makeRandom>;

interface Plan {
  readonly drug: string;
  readonly route: string;
  readonly recurrence: ScheduleRecurrence;
  /** In minutes after midnight. */
  readonly times: readonly number[];
  readonly hasReminders: boolean;
  readonly amounts: readonly number[];
}

const every = (everyNDays: number) => ({ kind: 'everyNDays', everyNDays }) as const;
const clock = (minute: number) =>
  [Math.floor(minute / 60), minute % 60].map((part) => String(part).padStart(2, '0')).join(':');

/** One to nine a day, begun at any hour: some come after midnight. */
const drawPills = (random: Random): Plan => {
  const count = random.between(1, 9);
  const gap = random.between(80, Math.floor(DAY_MINUTES / Math.max(count, 2)));
  const first = random.between(0, DAY_MINUTES - 1);
  const times = Array.from({ length: count }, (_, index) => (first + index * gap) % DAY_MINUTES);
  return {
    drug: 'Spironolactone',
    route: 'oral',
    recurrence: every(1),
    times: times.sort((a, b) => a - b),
    hasReminders: true,
    amounts: random.pick([[2], [2], [1, 2]]),
  };
};
const drawWithoutReminders = (random: Random): Plan => {
  const count = random.between(1, 2);
  const times = count === 1 ? [random.between(9, 22) * 60] : [8 * 60, 20 * 60];
  return { ...drawPills(random), drug: 'Progesterone', times, hasReminders: false, amounts: [100] };
};
const drawPatch = (random: Random): Plan => ({
  drug: 'Estradiol',
  route: 'patch',
  recurrence: random.pick([every(3), every(4), { kind: 'weekdays', weekdays: [0, 3] }]),
  times: [random.between(7, 22) * 60],
  hasReminders: random.chance(0.5),
  amounts: [50],
});
const drawGel = (random: Random): Plan => ({
  ...drawPatch(random),
  route: 'gel',
  recurrence: every(1),
  times: [random.between(0, 23) * 60],
  hasReminders: true,
  amounts: [1],
});
const drawInjection = (random: Random): Plan => ({
  ...drawPatch(random),
  drug: 'Estradiol valerate',
  route: 'im',
  recurrence: every(random.pick([5, 7, 10, 14, 28, 84])),
  amounts: [4],
});

interface Moment {
  readonly plan: Plan;
  readonly episodeId: string;
  readonly day: EpochDay;
  readonly place: number;
  readonly at: number;
  readonly how: 'logged' | 'skipped' | 'answered';
}

const isDue = ({ recurrence }: Plan, day: EpochDay) =>
  recurrence.kind === 'everyNDays'
    ? (day - start) % recurrence.everyNDays === 0
    : // The epoch began on a Thursday.
      recurrence.weekdays.includes((day + 3) % 7);

/** By how many days somebody may be early or late without a doubt about which dose they mean. */
const strayOf = ({ recurrence }: Plan) =>
  recurrence.kind === 'weekdays' ? 1 : Math.min(6, Math.ceil(recurrence.everyNDays / 2) - 1);

const drawMoments = (random: Random, plan: Plan, episodeId: string): Moment[] => {
  const { times, hasReminders } = plan;
  const stray = strayOf(plan);
  const moments: Moment[] = [];
  for (let day = start; day < start + DAYS; day += 1) {
    if (!isDue(plan, day)) continue;
    for (const [place, time] of times.entries()) {
      if (random.chance(0.12)) continue;
      const next = times[place + 1] ?? times[0] + DAY_MINUTES;
      const before = times[place - 1] ?? times.at(-1)! - DAY_MINUTES;
      const isAnswer = hasReminders && random.chance(0.25);
      const early = Math.min(300, Math.floor((time - before) * 0.3));
      const late = Math.min(hasReminders ? 420 : 180, Math.floor((next - time) * 0.6));
      const days = isAnswer || stray === 0 ? 0 : random.between(day === start ? 0 : -stray, stray);
      // Who is days away from their dose takes it by day.
      const [morning, night] = stray > 0 ? [5 * 60, DAY_MINUTES - 1] : [-Infinity, Infinity];
      // Once the next dose was logged early, an answer to this one's reminder would mean that same pill.
      const minutes = isAnswer
        ? random.between(0, Math.floor((next - time) * 0.7))
        : random.between(
            day + days === start ? 0 : Math.max(-early, morning - time),
            Math.min(late, night - time),
          );
      const how = isAnswer ? 'answered' : random.chance(0.3) ? 'skipped' : 'logged';
      // People go by the clock, also in the night in which it changes.
      const shown = time + minutes;
      const at = timestampOfDayAndTime(
        day + days + Math.floor(shown / DAY_MINUTES),
        clock((shown + 2 * DAY_MINUTES) % DAY_MINUTES),
      );
      moments.push({ plan, episodeId, day, place, at, how });
    }
  }
  return moments;
};

const takeDose = async (areas: JournalAreas, { plan, episodeId, day, place, at, how }: Moment) => {
  const { drug, route, times, amounts } = plan;
  if (how === 'answered') {
    const remindedAt = timestampOfDayAndTime(day, clock(times[place]));
    const isOfDay = at < timestampOfDayAndTime(day + 1, '00:00');
    return areas.doses.answerReminder({
      action: 'taken',
      episode: (await areas.regimen.getEpisodes()).find(({ id }) => id === episodeId)!,
      day,
      remindedAt,
      time: clock(times[place]),
      postedAt: remindedAt,
      answeredAt: at,
      timestamp: isOfDay ? at : remindedAt,
      reminders: await areas.reminders.getReminders(),
    });
  }
  const daysBefore = Array.from({ length: day - start }, (_, index) => start + index);
  const occurrence = daysBefore.filter((one) => isDue(plan, one)).length;
  const dose = amounts[(occurrence * times.length + place) % amounts.length];
  return areas.doses.upsertDose({
    timestamp: at,
    route,
    dose,
    doseUnit: 'mg',
    drug,
    status: how === 'skipped' ? 'skipped' : 'taken',
  });
};

const begin = async (areas: JournalAreas, plan: Plan) => {
  const { drug, route, recurrence, times, amounts, hasReminders } = plan;
  const episodeId = await areas.regimen.upsertEpisode({
    drug,
    ester: null,
    dose: amounts[0],
    doseUnit: 'mg',
    route,
    interval: '',
    startEpochDay: start,
    endEpochDay: null,
    endReason: null,
  });
  await areas.doses.upsertSchedule({
    episodeId,
    recurrence,
    dosesPerDay: times.length,
    doseAmounts: amounts.map((dose) => ({ dose, doseUnit: 'mg' })),
    autoLogFromEpochDay: null,
    ...(hasReminders && { reminderTimes: times.map(clock) }),
  });
  return episodeId;
};

/** Which doses of the last days the journal takes for open, as Today and the log read them. */
const readOpen = async ({ doses, regimen }: JournalAreas, episodeId: string) => {
  const today = todayEpochDay();
  const from = Math.max(start, today - 15);
  const schedules = await doses.getSchedules();
  const { rows } = matchDosesToSlots(
    await regimen.getEpisodes(),
    await doses.getDosesForSlots(from, today),
    schedules.find((one) => one.episodeId === episodeId)!,
    [],
    from,
    today,
    schedules,
  );
  return rows.flatMap(({ slot, dose }) => (dose ? [] : `${slot.epochDay} #${slot.indexInDay}`));
};

const playLife = async (lifeSeed: number) => {
  const random = makeRandom(lifeSeed);
  start = STARTS[lifeSeed % STARTS.length];
  const { areas } = await openJournal();
  vi.setSystemTime(timestampOfDayAndTime(start, '00:00'));
  const kinds = [drawPills, drawWithoutReminders, drawPatch, drawGel, drawInjection];
  const plans = random
    .shuffle(kinds)
    .slice(0, random.between(1, 5))
    .map((draw) => draw(random));
  const moments: Moment[] = [];
  const ids = new Map<Plan, string>();
  for (const plan of plans) {
    ids.set(plan, await begin(areas, plan));
    moments.push(...drawMoments(random, plan, ids.get(plan)!));
  }
  moments.sort((a, b) => a.at - b.at);
  for (const [index, moment] of moments.entries()) {
    vi.setSystemTime(moment.at);
    await takeDose(areas, moment);
    if (index < moments.length - 1 && !random.chance(0.05)) continue;
    const today = todayEpochDay();
    const taken = new Set(
      moments
        .slice(0, index + 1)
        .map(({ episodeId, day, place }) => `${episodeId} ${day} #${place}`),
    );
    for (const [plan, id] of ids) {
      const open: string[] = [];
      for (let day = Math.max(start, today - 15); day <= today; day += 1) {
        if (!isDue(plan, day)) continue;
        for (const place of plan.times.keys()) {
          if (!taken.has(`${id} ${day} #${place}`)) open.push(`${day} #${place}`);
        }
      }
      const last = moments
        .slice(0, index + 1)
        .filter(({ episodeId }) => episodeId === id)
        .slice(-6)
        .map(
          ({ day, place, at, how }) =>
            `${day} #${place} ${new Date(at).toString().slice(0, 21)} ${how}`,
        );
      const context = `DOSE_SEED=${lifeSeed} ${todayEpochDay()}\n${JSON.stringify({ ...plan, times: plan.times.map(clock) })}\n${last.join('\n')}`;
      expect(await readOpen(areas, id), context).toEqual(open);
    }
  }
};

test(`each dose finds its time, at all hours and in all rhythms (DOSE_SEED=${seed})`, async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  for (let life = 0; life < lives; life += 1) await playLife(seed + life);
}, 0);
