/** Reads what the notices of Today depend on. */
import { stockNeedingAction } from '#lib/data/care/stock/stockProjection.ts';
import { liveAnswer, liveQuery } from '#lib/data/journal.ts';
import { isAreaHidden, NO_AREA_STATES } from '#lib/data/rules/areaVisibility.ts';
import type { RecordArea } from '#lib/data/rules/recordKinds.ts';
import { lastBeforeDay } from '#lib/data/tables/dayLists.ts';
import { isDebriefOffered } from '#lib/health/debrief.ts';
import { readResurfacingRules } from '#lib/journal-views/lookBack/resurfacing.ts';
import { trackTodayEpochDay } from '#lib/shell/dayClock.svelte.ts';
import { findMilestoneToCelebrate } from '#lib/transition/milestoneTiming.ts';
import { displayVocabulary } from '#lib/vocabulary/displayVocabulary.ts';

export const readTodayNotices = () => {
  const stock = liveAnswer(trackTodayEpochDay, (areas, today) => areas.stock.getProjections(today));
  const debrief = liveAnswer(trackTodayEpochDay, async ({ appointments, checklists }, today) => {
    const last = lastBeforeDay(await appointments.getAppointments(), today);
    if (!last) return undefined;
    const state = await checklists.getDebriefState(last.id);
    return isDebriefOffered(state, last.epochDay, today) ? last.id : undefined;
  });
  const resurfacing = liveQuery(readResurfacingRules);
  const areaStates = liveQuery((areas) => areas.areaStates.getAreaStates());
  const reads = [stock, debrief, resurfacing, areaStates];
  const isHidden = (area: RecordArea) => isAreaHidden(area, areaStates.value ?? NO_AREA_STATES);

  const celebrated = $derived.by(() => {
    const rules = resurfacing.value;
    if (!rules || isHidden('milestones')) return undefined;
    return findMilestoneToCelebrate(displayVocabulary.milestones, trackTodayEpochDay(), (day) =>
      rules.mayResurface({ start: day, end: day }),
    );
  });

  return {
    get ready() {
      return reads.every(({ loading }) => !loading);
    },
    get celebrated() {
      return celebrated;
    },
    /** The medication to order first, if any must be ordered soon. */
    get stockToOrder() {
      if (isHidden('medicationStock')) return undefined;
      return stockNeedingAction(stock.value ?? [], trackTodayEpochDay()).at(0);
    },
    get appointmentToDebrief() {
      if (isHidden('appointments')) return undefined;
      return debrief.value;
    },
  };
};

export type TodayNotices = ReturnType<typeof readTodayNotices>;
