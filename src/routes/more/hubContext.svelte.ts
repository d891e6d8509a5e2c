/** What the journal tells about all areas, and which of them this person is shown. */
import { AREA_CATALOGUE } from '#lib/areas/areaCatalogue.ts';
import type { HubContext } from '#lib/areas/hubGroups.ts';
import { readHub } from '#lib/areas/hubReading.svelte.ts';
import { liveQuery } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { isCycleTrackingOn } from '#lib/health/cycleTracking.ts';

const ALL_AREAS = AREA_CATALOGUE.map(({ key }) => key);

export const readHubContext = () => {
  const hub = readHub(() => ALL_AREAS);
  const episodes = liveQuery(({ regimen }) => regimen.getEpisodes());

  // Episodes that are still loading count as an empty list, so `cycleVisible` is provisional until
  // `ready` is true.
  const context = $derived<HubContext>({
    ...hub.reading,
    cycleVisible: isCycleTrackingOn(episodes.value ?? [], Date.now(), prefs.cycleTrackingChoice),
  });

  // Getters keep both values live: plain properties would stay as they were at the time of the
  // call.
  return {
    get ready() {
      return hub.ready && !episodes.loading;
    },
    get context() {
      return context;
    },
  };
};
