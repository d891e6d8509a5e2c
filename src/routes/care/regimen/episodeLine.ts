/** What a row of the list says under the drug's name. */
import { regimenPeriodLabel } from '#lib/care/doseTexts.ts';
import { routeLabel } from '#lib/data/care/doses/doseRoutes.ts';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';
import { formatNumber } from '#lib/kit/format/numbers.ts';
import { regimenIntervalLabel } from '#lib/messages/vocabularyNames.ts';
import { texts } from './texts.ts';

const line = (parts: readonly (string | false)[]) => parts.filter(Boolean).join(' · ');

const amountOf = ({ dose, doseUnit }: RegimenEpisode) => `${formatNumber(dose)} ${doseUnit}`.trim();
const periodOf = ({ startEpochDay, endEpochDay }: RegimenEpisode) =>
  regimenPeriodLabel(startEpochDay, endEpochDay);

/** 2 mg · Oral · daily · from Mar 2024 */
export const episodeLine = (episode: RegimenEpisode): string =>
  line([
    episode.drugClass !== 'hrt' && texts.notHrt,
    amountOf(episode),
    routeLabel(episode.route),
    regimenIntervalLabel(episode.interval),
    periodOf(episode),
  ]);

export const hiddenEpisodeLine = (episode: RegimenEpisode): string =>
  line([amountOf(episode), periodOf(episode)]);
