/** Everything recorded on one day, read at once. */
import { isKindHidden } from '../rules/areaVisibility.ts';
import type { EpochDay } from '../rules/epochDay.ts';
import type { makeHairRemovalArea } from '../body/hairRemoval.ts';
import type { makeWearSessionsArea } from '../body/wearSessions.ts';
import type { makeDosesArea } from '../care/doses/doses.ts';
import type { makeLabsArea } from '../care/labs/labs.ts';
import type { makeEntriesArea } from '../entries/entries.ts';
import type { makeAppointmentsArea } from '../health/appointments.ts';
import type { makeCycleEventsArea } from '../health/cycleEvents.ts';
import type { makePersonalEffectsArea } from '../health/personalEffects.ts';
import type { makeProceduresArea } from '../health/procedures.ts';
import type { makeSideEffectsArea } from '../health/sideEffects.ts';
import type { makeTaperArea } from '../health/taper.ts';
import type { makeAreaStatesArea } from '../prefs/areaStates.ts';
import type { makeDocumentsArea } from '../transition/documents.ts';
import type { makeFeltSenseArea } from '../transition/feltSense.ts';
import type { makeMilestonesArea } from '../transition/milestones.ts';
import type { makeTryoutsArea } from '../transition/tryouts.ts';
import type { makeVoiceBenchmarksArea } from '../voice/benchmarks.ts';

interface DayAreas {
  readonly labs: ReturnType<typeof makeLabsArea>;
  readonly voiceBenchmarks: ReturnType<typeof makeVoiceBenchmarksArea>;
  readonly taper: ReturnType<typeof makeTaperArea>;
  readonly wearSessions: ReturnType<typeof makeWearSessionsArea>;
  readonly hairRemoval: ReturnType<typeof makeHairRemovalArea>;
  readonly appointments: ReturnType<typeof makeAppointmentsArea>;
  readonly procedures: ReturnType<typeof makeProceduresArea>;
  readonly tryouts: ReturnType<typeof makeTryoutsArea>;
  readonly entries: ReturnType<typeof makeEntriesArea>;
  readonly milestones: ReturnType<typeof makeMilestonesArea>;
  readonly doses: ReturnType<typeof makeDosesArea>;
  readonly sideEffects: ReturnType<typeof makeSideEffectsArea>;
  readonly personalEffects: ReturnType<typeof makePersonalEffectsArea>;
  readonly cycleEvents: ReturnType<typeof makeCycleEventsArea>;
  readonly feltSense: ReturnType<typeof makeFeltSenseArea>;
  readonly documents: ReturnType<typeof makeDocumentsArea>;
  readonly areaStates: ReturnType<typeof makeAreaStatesArea>;
}

/** One row for each kind of record that a day can hold, in the order in which a day shows them. */
const DAY_SOURCES = {
  entries: ({ entries }: DayAreas, day: EpochDay) => entries.entriesForDay(day),
  milestones: ({ milestones }: DayAreas, day: EpochDay) => milestones.getMilestonesOnDay(day),
  doses: ({ doses }: DayAreas, day: EpochDay) => doses.getDoses(day, day),
  labResults: ({ labs }: DayAreas, day: EpochDay) => labs.getResultsOnDay(day),
  voiceBenchmarks: ({ voiceBenchmarks }: DayAreas, day: EpochDay) =>
    voiceBenchmarks.getBenchmarksOnDay(day),
  taperSessions: ({ taper }: DayAreas, day: EpochDay) => taper.getDaySessions(day),
  sideEffects: ({ sideEffects }: DayAreas, day: EpochDay) =>
    sideEffects.getSideEffectsInRange(day, day),
  personalEffects: ({ personalEffects }: DayAreas, day: EpochDay) =>
    personalEffects.getMarkersFirstNoticedOn(day),
  cycleEvents: ({ cycleEvents }: DayAreas, day: EpochDay) =>
    cycleEvents.getCycleEventsInRange(day, day),
  wearSessions: ({ wearSessions }: DayAreas, day: EpochDay) => wearSessions.getSessions(day, day),
  feltSense: ({ feltSense }: DayAreas, day: EpochDay) => feltSense.onDay(day),
  hairRemovalSessions: ({ hairRemoval }: DayAreas, day: EpochDay) =>
    hairRemoval.getSessionsOnDay(day),
  appointments: ({ appointments }: DayAreas, day: EpochDay) => appointments.getDayRecords(day),
  procedureRecords: ({ procedures }: DayAreas, day: EpochDay) => procedures.getDayRecords(day),
  tryoutPhotos: ({ tryouts }: DayAreas, day: EpochDay) => tryouts.getPhotosOnDay(day),
  documents: ({ documents }: DayAreas, day: EpochDay) => documents.getDocumentsOnDay(day),
};

type DaySources = typeof DAY_SOURCES;
export type DayRecords = { [Key in keyof DaySources]: Awaited<ReturnType<DaySources[Key]>> };

export const makeDayArea = (areas: DayAreas) => ({
  async getDay(epochDay: EpochDay): Promise<DayRecords> {
    const [states, results] = await Promise.all([
      areas.areaStates.getAreaStates(),
      Promise.all(
        Object.entries(DAY_SOURCES).map(
          async ([key, read]) => [key as keyof DaySources, await read(areas, epochDay)] as const,
        ),
      ),
    ]);
    return Object.fromEntries(
      results.map(([key, records]) => [key, isKindHidden(key, states) ? [] : records]),
    ) as DayRecords;
  },
});
