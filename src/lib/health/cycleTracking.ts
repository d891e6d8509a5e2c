/** Whether anything about the cycle shows at all. */
import { hormoneOfDrug } from '#lib/data/care/labs/labTiming.ts';
import { episodesActiveAt, type RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';

export const hasCurrentTestosteroneEpisode = (
  episodes: readonly RegimenEpisode[],
  now: number,
): boolean =>
  episodesActiveAt(episodes, now).some(({ drug }) => hormoneOfDrug(drug) === 'testosterone');

/** Testosterone changes the cycle, so it decides until the person does. */
export const isCycleTrackingOn = (
  episodes: readonly RegimenEpisode[],
  now: number,
  choice: boolean | null,
): boolean => choice ?? hasCurrentTestosteroneEpisode(episodes, now);
