/**
 * Which episode and which drug a dose belongs to. The answer is never stored, but worked out from the dose's time
 * whenever somebody asks: so it stays right when a dose or an episode is corrected.
 */
import {
  rangeContainsDay,
  splitDaySpan,
  type DaySpan,
  type OpenDayRange,
} from '../../rules/dayRanges.ts';
import { sameDrug } from '../../rules/drugKey.ts';
import { epochDayOfTimestamp, startOfDayTimestamp, type EpochDay } from '../../rules/epochDay.ts';
import { matchRoute } from './doseRoutes.ts';
import type { DrugClass } from '../../rules/classifyDrug.ts';

/** One stretch of one drug at one dose and route. */
export interface RegimenEpisode extends OpenDayRange {
  readonly id: string;
  readonly drug: string;
  readonly drugClass: DrugClass;
  readonly ester: string | null;
  readonly dose: number;
  readonly doseUnit: string;
  /** As the person typed it; usually one of the routes. */
  readonly route: string;
  readonly interval: string;
  readonly startEpochDay: EpochDay;
  /** Null while it goes on. */
  readonly endEpochDay: EpochDay | null;
  readonly endReason: string | null;
}

interface NamedDose {
  readonly drug?: string | null;
  readonly route?: string;
}

interface TimedDose extends NamedDose {
  readonly timestamp: number;
}

export interface EpisodeResolution {
  readonly episode: RegimenEpisode | null;
  readonly ambiguous: boolean;
}

export interface DrugResolution {
  readonly drug: string | null;
  readonly ambiguous: boolean;
}

/** Where a drug's new regimen begins on the old one's last day, that day belongs to the new one. */
const isHandedOver = (old: RegimenEpisode, day: EpochDay, running: readonly RegimenEpisode[]) =>
  old.endEpochDay === day &&
  running.some(
    (next, place) =>
      next !== old &&
      next.startEpochDay === day &&
      sameDrug(next.drug, old.drug) &&
      (next.endEpochDay !== day || place > running.indexOf(old)),
  );

export const episodesOnDay = (episodes: readonly RegimenEpisode[], day: EpochDay) => {
  const running = episodes.filter((episode) => rangeContainsDay(episode, day));
  return running.filter((episode) => !isHandedOver(episode, day, running));
};

export const episodesActiveAt = (episodes: readonly RegimenEpisode[], timestamp: number) =>
  episodesOnDay(episodes, epochDayOfTimestamp(timestamp));

/** A raised dose goes on with the same drug, but another way of taking it has doses of its own. */
export const isTakenAlike = (
  one: Pick<RegimenEpisode, 'drug' | 'route'>,
  other: Pick<RegimenEpisode, 'drug' | 'route'>,
) => sameDrug(one.drug, other.drug) && matchRoute(one.route) === matchRoute(other.route);

/** Whether a regimen goes on where another one of the same drug ended, mostly with a raised dose. */
export const isRaiseOf = (next: RegimenEpisode, old: RegimenEpisode) =>
  old.endEpochDay !== null && old.endEpochDay <= next.startEpochDay && isTakenAlike(old, next);

export const hasRouteOf = (episode: RegimenEpisode, { route }: NamedDose) =>
  matchRoute(episode.route) === route;

/** Of several regimens of a drug, a dose belongs to those that are taken in its way, if there are any. */
const ofItsRoute = (episodes: readonly RegimenEpisode[], dose: NamedDose) => {
  if (episodes.length < 2) return episodes;
  const alike = episodes.filter((episode) => hasRouteOf(episode, dose));
  return alike.length > 0 ? alike : episodes;
};

/** The regimens of a day that a dose may belong to; none where it could be of several drugs. */
export const episodesForDose = (
  episodes: readonly RegimenEpisode[],
  dose: NamedDose,
  day: EpochDay,
): readonly RegimenEpisode[] => {
  const running = episodesOnDay(episodes, day);
  const drug = dose.drug || (running[0]?.drug ?? '');
  const ofDrug = running.filter((episode) => sameDrug(episode.drug, drug));
  return dose.drug || ofDrug.length === running.length ? ofItsRoute(ofDrug, dose) : [];
};

export const resolveDoseEpisode = (
  episodes: readonly RegimenEpisode[],
  { drug, route, timestamp }: TimedDose,
): EpisodeResolution => {
  const active = episodesActiveAt(episodes, timestamp);
  const ofDrug = drug ? active.filter((episode) => sameDrug(episode.drug, drug)) : active;
  const candidates = drug ? ofItsRoute(ofDrug, { route }) : ofDrug;
  if (candidates.length === 1) return { episode: candidates[0], ambiguous: false };
  return { episode: null, ambiguous: Boolean(drug) || candidates.length > 1 };
};

export const resolveDoseDrug = (
  episodes: readonly RegimenEpisode[],
  { drug, timestamp }: TimedDose,
): DrugResolution => {
  if (drug) return { drug, ambiguous: false };
  const [first, ...others] = episodesActiveAt(episodes, timestamp);
  if (!first) return { drug: null, ambiguous: false };
  const same = others.every((episode) => sameDrug(episode.drug, first.drug));
  return same ? { drug: first.drug, ambiguous: false } : { drug: null, ambiguous: true };
};

/** Whether a list of doses must name the drug that a dose was counted against. */
export const showsDoseAttribution = (
  { episode }: EpisodeResolution,
  doseDrug: string | null,
): boolean => (episode && doseDrug ? !sameDrug(episode.drug, doseDrug) : !doseDrug);

/** The day since which a drug has been taken without a break, over changes of dose or route. */
export const takingSinceDay = (
  episodes: readonly RegimenEpisode[],
  episode: RegimenEpisode,
): EpochDay => {
  const ofDrug = episodes.filter(({ drug }) => sameDrug(drug, episode.drug));
  let since = episode.startEpochDay;
  for (;;) {
    const touching = ofDrug.filter(
      ({ startEpochDay, endEpochDay }) =>
        startEpochDay < since && (endEpochDay === null || endEpochDay >= since - 1),
    );
    if (touching.length === 0) return since;
    since = Math.min(...touching.map(({ startEpochDay }) => startEpochDay));
  }
};

export const episodeLastDayWithin = (
  { startEpochDay, endEpochDay }: RegimenEpisode,
  from: EpochDay,
  to: EpochDay,
): EpochDay | null => {
  if (startEpochDay > to) return null;
  const last = Math.min(to, endEpochDay ?? to);
  return last < from ? null : last;
};

/** The days on which the set of active episodes changes. */
export const episodeBoundaries = (episodes: readonly RegimenEpisode[]): EpochDay[] =>
  episodes.flatMap(({ startEpochDay, endEpochDay }) =>
    endEpochDay === null ? [startEpochDay] : [startEpochDay, endEpochDay + 1],
  );

/** Which drug a dose without a name counts against, for every stretch of a span. */
export const drugAttributionSpans = (
  episodes: readonly RegimenEpisode[],
  from: EpochDay,
  to: EpochDay,
): (DaySpan & DrugResolution)[] =>
  splitDaySpan(episodeBoundaries(episodes), from, to).map((span) => ({
    ...span,
    ...resolveDoseDrug(episodes, { timestamp: startOfDayTimestamp(span.fromEpochDay) }),
  }));
