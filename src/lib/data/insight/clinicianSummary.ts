/** What a person can show a clinician: their records, of a span of days where that makes sense. */
import {
  CLINICIAN_SUMMARY_SECTION_KEYS,
  type ClinicianSummarySectionKey,
} from '../health/clinicianSummarySections.ts';
import { routeDays, type ExposureCounters } from '../care/doses/exposure.ts';
import {
  episodesOnDay,
  resolveDoseDrug,
  takingSinceDay,
  type RegimenEpisode,
} from '../care/doses/regimenEpisode.ts';
import { rangeOverlaps, type DaySpan } from '../rules/dayRanges.ts';
import { sameDrug } from '../rules/drugKey.ts';
import { todayEpochDay, type EpochDay } from '../rules/epochDay.ts';
import { listFinishedAreas } from '../rules/finishableAreas.ts';
import type { DoseEvent } from '../care/doses/doseEvent.ts';
import type { DosePause, DoseSchedule } from '../care/doses/doseSchedule.ts';
import type { DosesArea } from '../care/doses/doses.ts';
import type { makeExposureArea } from '../care/doses/exposure.ts';
import type { makeLabsArea } from '../care/labs/labs.ts';
import type { RegimenArea } from '../care/doses/regimen.ts';
import type { ChecklistItem, makeChecklistsArea } from '../health/checklists.ts';
import type { makeCycleEventsArea } from '../health/cycleEvents.ts';
import type { makeEffectCategoriesArea } from '../health/effectCategories.ts';
import type { makePersonalEffectsArea } from '../health/personalEffects.ts';
import type { makeProceduresArea, Procedure } from '../health/procedures.ts';
import type { makeSideEffectsArea } from '../health/sideEffects.ts';
import type { makeAreaStatesArea } from '../prefs/areaStates.ts';

interface SummaryAreas {
  readonly areaStates: Pick<ReturnType<typeof makeAreaStatesArea>, 'getAreaStates'>;
  readonly regimen: Pick<RegimenArea, 'getEpisodes'>;
  readonly doses: Pick<DosesArea, 'getTakenDoses' | 'getSchedules' | 'getPauses'>;
  readonly labs: Pick<ReturnType<typeof makeLabsArea>, 'getResultsInRange'>;
  readonly exposure: ReturnType<typeof makeExposureArea>;
  readonly sideEffects: Pick<ReturnType<typeof makeSideEffectsArea>, 'getSideEffects'>;
  readonly cycleEvents: Pick<ReturnType<typeof makeCycleEventsArea>, 'getCycleEventsInRange'>;
  readonly checklists: Pick<ReturnType<typeof makeChecklistsArea>, 'getStandaloneChecklist'>;
  readonly procedures: Pick<
    ReturnType<typeof makeProceduresArea>,
    'getProcedures' | 'getChecklist'
  >;
  readonly personalEffects: Pick<
    ReturnType<typeof makePersonalEffectsArea>,
    'getMarkers' | 'getEffectTypes'
  >;
  readonly effectCategories: Pick<
    ReturnType<typeof makeEffectCategoriesArea>,
    'getEffectCategories'
  >;
}

export interface ClinicianDemographics {
  readonly name: string;
  readonly pronouns: string | null;
  readonly dob: string | null;
}

export interface CurrentEpisode extends RegimenEpisode {
  /** The last raise may be older than the span, and those before it aren't in the history. */
  readonly takingSince: EpochDay;
}

export interface ClinicianRegimenSection {
  readonly history: readonly RegimenEpisode[];
  /** Those of the history that cover the last day. */
  readonly current: readonly CurrentEpisode[];
  readonly doses: readonly DoseEvent[];
  readonly schedules: readonly DoseSchedule[];
  /** Those of the span. */
  readonly pauses: readonly DosePause[];
}

export interface NoticedChangeRow {
  readonly effect: string;
  readonly name: string;
  readonly builtIn: boolean;
  readonly firstNoticedEpochDay: EpochDay;
}

export interface SummaryProcedure extends Procedure {
  readonly checklistItems: readonly ChecklistItem[];
}

export interface ClinicianSummaryOptions {
  readonly demographics?: Partial<ClinicianDemographics>;
  /** Only false leaves a section out. */
  readonly inclusion?: Readonly<Partial<Record<ClinicianSummarySectionKey, boolean>>>;
  readonly excludedDrugs?: ReadonlySet<string>;
  readonly generatedAtEpochDay?: EpochDay;
}

interface SummaryContext extends SummaryAreas, DaySpan {
  readonly demographics: Partial<ClinicianDemographics>;
  readonly hasExclusions: boolean;
  readonly isKept: (record: { readonly drug: string }) => boolean;
}

const readRegimen = async (context: SummaryContext): Promise<ClinicianRegimenSection> => {
  const { regimen, doses, fromEpochDay, toEpochDay, isKept } = context;
  const [episodes, logged, schedules, pauses] = await Promise.all([
    regimen.getEpisodes(),
    doses.getTakenDoses(fromEpochDay, toEpochDay),
    doses.getSchedules(),
    doses.getPauses(),
  ]);
  const history = episodes
    .filter((episode) => rangeOverlaps(episode, fromEpochDay, toEpochDay))
    .filter(isKept);
  return {
    history,
    current: episodesOnDay(history, toEpochDay).map((episode) => ({
      ...episode,
      takingSince: takingSinceDay(episodes, episode),
    })),
    doses: logged.filter((dose) => {
      const { drug } = resolveDoseDrug(episodes, dose);
      return drug === null || isKept({ drug });
    }),
    schedules,
    pauses: pauses.filter((pause) => rangeOverlaps(pause, fromEpochDay, toEpochDay)),
  };
};

const readExposure = async (context: SummaryContext): Promise<ExposureCounters> => {
  const { exposure, regimen, fromEpochDay, toEpochDay, hasExclusions, isKept } = context;
  const counters = await exposure.getCounters(fromEpochDay, toEpochDay);
  if (!hasExclusions) return counters;
  const episodes = (await regimen.getEpisodes()).filter(isKept);
  return {
    ...counters,
    doseTotals: counters.doseTotals.filter(isKept),
    routeDays: routeDays(episodes, fromEpochDay, toEpochDay),
    regimenDays: counters.regimenDays.filter(isKept),
  };
};

/** All there ever were: what changed two years ago still matters at a visit. */
const readNoticedChanges = async ({
  personalEffects,
  effectCategories,
}: SummaryContext): Promise<NoticedChangeRow[]> => {
  const [markers, types, categories] = await Promise.all([
    personalEffects.getMarkers(),
    personalEffects.getEffectTypes(),
    effectCategories.getEffectCategories(),
  ]);
  const isOff = (key: string | null) =>
    categories.some((category) => category.key === key && !category.enabled);
  return markers
    .flatMap(({ effect, firstNoticedEpochDay }) => {
      const type = types.find(({ key }) => key === effect);
      if (type && (type.hidden || isOff(type.categoryKey))) return [];
      const { name, builtIn } = type ?? { name: effect, builtIn: false };
      return [{ effect, name, builtIn, firstNoticedEpochDay }];
    })
    .sort(
      (a, b) => a.firstNoticedEpochDay - b.firstNoticedEpochDay || a.effect.localeCompare(b.effect),
    );
};

const readProcedures = async ({ procedures }: SummaryContext): Promise<SummaryProcedure[]> =>
  Promise.all(
    (await procedures.getProcedures()).map(async (procedure) => {
      const checklist = await procedures.getChecklist(procedure.id);
      return { ...procedure, checklistItems: checklist?.items ?? [] };
    }),
  );

const SECTION_READERS = {
  demographics: async ({ demographics }): Promise<ClinicianDemographics> => ({
    name: demographics.name ?? '',
    pronouns: demographics.pronouns ?? null,
    dob: demographics.dob ?? null,
  }),
  regimen: readRegimen,
  exposure: readExposure,
  labs: ({ labs, fromEpochDay, toEpochDay }) => labs.getResultsInRange(fromEpochDay, toEpochDay),
  sideEffects: async ({ sideEffects, fromEpochDay, toEpochDay }) =>
    (await sideEffects.getSideEffects()).filter(({ epochDay, resolvedEpochDay }) =>
      rangeOverlaps(
        { startEpochDay: epochDay, endEpochDay: resolvedEpochDay },
        fromEpochDay,
        toEpochDay,
      ),
    ),
  personalEffects: readNoticedChanges,
  cycleEvents: ({ cycleEvents, fromEpochDay, toEpochDay }) =>
    cycleEvents.getCycleEventsInRange(fromEpochDay, toEpochDay),
  appointmentPrep: async ({ checklists }) =>
    (await checklists.getStandaloneChecklist())?.items ?? [],
  procedures: readProcedures,
  finishedAreas: async ({ areaStates }) => listFinishedAreas(await areaStates.getAreaStates()),
} satisfies Record<ClinicianSummarySectionKey, (context: SummaryContext) => Promise<unknown>>;

type Readers = typeof SECTION_READERS;

/** Null where a section was left out; one with nothing to tell is empty. */
export type ClinicianSummarySections = {
  readonly [Key in ClinicianSummarySectionKey]: Awaited<ReturnType<Readers[Key]>> | null;
};

export interface ClinicianSummary extends DaySpan {
  readonly generatedAtEpochDay: EpochDay;
  readonly sections: ClinicianSummarySections;
}

export const makeClinicianSummaryArea = (areas: SummaryAreas) => ({
  async getSummary(
    fromEpochDay: EpochDay,
    toEpochDay: EpochDay,
    options: ClinicianSummaryOptions = {},
  ): Promise<ClinicianSummary> {
    const { demographics = {}, inclusion = {}, excludedDrugs = new Set<string>() } = options;
    const excluded = [...excludedDrugs];
    const context: SummaryContext = {
      ...areas,
      fromEpochDay,
      toEpochDay,
      demographics,
      hasExclusions: excluded.length > 0,
      isKept: ({ drug }) => !excluded.some((name) => sameDrug(name, drug)),
    };
    const sections = await Promise.all(
      CLINICIAN_SUMMARY_SECTION_KEYS.map(async (key) => [
        key,
        inclusion[key] === false ? null : await SECTION_READERS[key](context),
      ]),
    );
    return {
      fromEpochDay,
      toEpochDay,
      generatedAtEpochDay: options.generatedAtEpochDay ?? todayEpochDay(),
      sections: Object.fromEntries(sections) as ClinicianSummarySections,
    };
  },
});
