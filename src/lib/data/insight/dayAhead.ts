/** Which coming days carry something. Past days never do. */
import { isKindHidden } from '../rules/areaVisibility.ts';
import { isDailySchedule } from '../care/doses/doseSchedule.ts';
import { dosesToTake, matchDosesToSlots } from '../care/doses/doseSlots.ts';
import { episodeLastDayWithin } from '../care/doses/regimenEpisode.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { DosesArea } from '../care/doses/doses.ts';
import type { RegimenArea } from '../care/doses/regimen.ts';
import type { AppointmentsArea } from '../health/appointments.ts';
import type { makeProceduresArea } from '../health/procedures.ts';
import type { makeAreaStatesArea } from '../prefs/areaStates.ts';
import type { makeLettersArea } from '../transition/letters.ts';
import type { makeMilestonesArea } from '../transition/milestones.ts';

interface DayAheadAreas {
  readonly appointments: Pick<AppointmentsArea, 'getAppointments'>;
  readonly procedures: Pick<ReturnType<typeof makeProceduresArea>, 'getSurgeryDaysInRange'>;
  readonly milestones: ReturnType<typeof makeMilestonesArea>;
  readonly letters: ReturnType<typeof makeLettersArea>;
  readonly regimen: RegimenArea;
  readonly doses: DosesArea;
  readonly areaStates: ReturnType<typeof makeAreaStatesArea>;
}

type ReadDays = (areas: DayAheadAreas, from: EpochDay, to: EpochDay) => Promise<EpochDay[]>;

const sortedUniqueDays = (days: readonly EpochDay[]) => [...new Set(days)].sort((a, b) => a - b);

/** Daily schedules mark nothing: they would mark every day. Nor does a dose that is logged already. */
const readDoseDays: ReadDays = async ({ regimen, doses }, from, to) => {
  const [episodes, schedules, pauses, logged] = await Promise.all([
    regimen.getEpisodes(),
    doses.getSchedules(),
    doses.getPauses(),
    doses.getDosesForSlots(from, to),
  ]);
  const days = episodes.flatMap((episode) => {
    const last = episodeLastDayWithin(episode, from, to);
    const schedule = schedules.find(({ episodeId }) => episodeId === episode.id);
    if (last === null || !schedule || isDailySchedule(schedule)) return [];
    const { rows } = matchDosesToSlots(episodes, logged, schedule, pauses, from, last, schedules);
    return dosesToTake(rows, schedule).map(({ epochDay }) => epochDay);
  });
  return sortedUniqueDays(days);
};

/** In the order in which the marks of one day are shown. */
const DAY_AHEAD_SOURCES = {
  async appointment({ appointments }, from, to) {
    const days = (await appointments.getAppointments()).map(({ epochDay }) => epochDay);
    return sortedUniqueDays(days.filter((day) => day >= from && day <= to));
  },
  surgery: ({ procedures }, from, to) => procedures.getSurgeryDaysInRange(from, to),
  milestone: ({ milestones }, from, to) => milestones.getNonProcedureDaysInRange(from, to),
  letterUnlock: ({ letters }, from, to) => letters.getUnlockDaysInRange(from, to),
  doseSlot: readDoseDays,
} satisfies Record<string, ReadDays>;

export type DayAheadKind = keyof typeof DAY_AHEAD_SOURCES;

export interface DayAheadMark {
  readonly kind: DayAheadKind;
  readonly epochDay: EpochDay;
}

export const makeDayAheadArea = (areas: DayAheadAreas) => ({
  async getDayAhead(
    fromEpochDay: EpochDay,
    toEpochDay: EpochDay,
    todayEpochDay: EpochDay,
    kinds?: readonly string[],
  ): Promise<DayAheadMark[]> {
    const from = Math.max(fromEpochDay, todayEpochDay);
    if (from > toEpochDay) return [];
    const states = await areas.areaStates.getAreaStates();
    const sources = Object.entries(DAY_AHEAD_SOURCES) as [DayAheadKind, ReadDays][];
    const marks = await Promise.all(
      sources
        .filter(([kind]) => (!kinds || kinds.includes(kind)) && !isKindHidden(kind, states))
        .map(async ([kind, read]) =>
          (await read(areas, from, toEpochDay)).map((epochDay) => ({ kind, epochDay })),
        ),
    );
    return marks.flat().sort((a, b) => a.epochDay - b.epochDay);
  },
});
