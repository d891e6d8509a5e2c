/** What the journal tells about the areas, each part read again when something of it is written. */
import { hasAreaScreen } from '#lib/areas/areaScreens.ts';
import { readForwardLines } from '#lib/areas/forwardLines.ts';
import type { HubContext } from '#lib/areas/hubGroups.ts';
import { hideTaperSessionsWithoutDilation } from '#lib/data/health/taperPlan.ts';
import { liveQuery } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { NO_AREA_STATES } from '#lib/data/rules/areaVisibility.ts';
import { isCycleTrackingOn } from '#lib/health/cycleTracking.ts';
import { trackTodayEpochDay } from '#lib/shell/dayClock.svelte.ts';

export const readHubContext = () => {
  const states = liveQuery(async ({ areaStates, procedures }) =>
    hideTaperSessionsWithoutDilation(
      ...(await Promise.all([areaStates.getAreaStates(), procedures.getProcedures()])),
    ),
  );
  const lastWrites = liveQuery(({ lastWrite }) => lastWrite.getLastWrites(trackTodayEpochDay()));
  const forward = liveQuery((journal) => readForwardLines(journal, trackTodayEpochDay()));
  const voiceMemos = liveQuery(({ voice }) => voice.lastWriteEpochDay(trackTodayEpochDay()));
  const episodes = liveQuery(({ regimen }) => regimen.getEpisodes());
  const reads = [states, lastWrites, forward, voiceMemos, episodes];

  /** Lacks what could not be read: the areas can be opened all the same. */
  const context = $derived<HubContext>({
    todayEpochDay: trackTodayEpochDay(),
    hasScreen: hasAreaScreen,
    states: states.value ?? NO_AREA_STATES,
    lastWrites: lastWrites.value ?? {},
    forward: forward.value ?? {},
    voiceMemoLastWriteEpochDay: voiceMemos.value,
    cycleVisible: isCycleTrackingOn(episodes.value ?? [], Date.now(), prefs.cycleTrackingChoice),
  });

  return {
    get ready() {
      return reads.every(({ loading }) => !loading);
    },
    get context() {
      return context;
    },
  };
};
