/** How much of each medication was taken in a span of days, and for how long each way of taking it. */
import { drugKey } from '../../rules/drugKey.ts';
import { epochDayOfTimestamp, type EpochDay } from '../../rules/epochDay.ts';
import { matchRoute } from './doseRoutes.ts';
import { resolveDoseDrug, type RegimenEpisode } from './regimenEpisode.ts';
import type { DoseEvent } from './doseEvent.ts';
import type { DosesArea } from './doses.ts';
import type { RegimenArea } from './regimen.ts';

export interface DoseTotal {
  readonly drug: string;
  readonly route: string;
  readonly doseUnit: string;
  readonly total: number;
}

export interface RouteDays {
  readonly route: string;
  readonly days: number;
}

export interface RegimenDays extends Pick<
  RegimenEpisode,
  'drug' | 'ester' | 'dose' | 'doseUnit' | 'route'
> {
  readonly episodeId: string;
  readonly days: number;
}

export interface ExposureCounters {
  readonly doseTotals: readonly DoseTotal[];
  readonly routeDays: readonly RouteDays[];
  readonly regimenDays: readonly RegimenDays[];
  /** Doses that can have been of several drugs. */
  readonly excludedDoses: number;
}

type TakenDose = Pick<DoseEvent, 'timestamp' | 'route' | 'dose' | 'doseUnit' | 'status' | 'drug'>;

/**
 * A patch is named by what it gives each day ("µg/24 h", or "µg" for short), and several of those add up to
 * no amount.
 */
const isRate = ({ route, doseUnit }: TakenDose) =>
  /\/|\b(per|na)\b/i.test(doseUnit) ||
  (route === 'patch' && /^([µμu]g|mcg|mi[ck]ro)/i.test(doseUnit.trim()));

export const doseTotals = (
  doses: readonly TakenDose[],
  episodes: readonly RegimenEpisode[],
  from: EpochDay,
  to: EpochDay,
): { totals: DoseTotal[]; excludedDoses: number } => {
  const groups = new Map<string, DoseTotal>();
  let excludedDoses = 0;
  for (const dose of doses) {
    const day = epochDayOfTimestamp(dose.timestamp);
    if (dose.status === 'skipped' || day < from || day > to) continue;
    const { drug, ambiguous } = resolveDoseDrug(episodes, dose);
    if (ambiguous) excludedDoses += 1;
    // 0 stands for an amount that was left open.
    if (!drug || dose.dose === 0 || isRate(dose)) continue;
    const { route, doseUnit } = dose;
    const key = JSON.stringify([drugKey(drug), route, doseUnit]);
    const group = groups.get(key) ?? { drug: drug.trim(), route, doseUnit, total: 0 };
    groups.set(key, { ...group, total: group.total + dose.dose });
  }
  const totals = [...groups.values()].sort(
    (a, b) =>
      a.drug.localeCompare(b.drug) ||
      a.route.localeCompare(b.route) ||
      a.doseUnit.localeCompare(b.doseUnit),
  );
  return { totals, excludedDoses };
};

const episodeDaysWithin = (episode: RegimenEpisode, from: EpochDay, to: EpochDay) => {
  const last = Math.min(episode.endEpochDay ?? to, to);
  return Math.max(0, last - Math.max(episode.startEpochDay, from) + 1);
};

const regimenDaysWithin = (
  episodes: readonly RegimenEpisode[],
  from: EpochDay,
  to: EpochDay,
): RegimenDays[] =>
  episodes
    .map((episode) => {
      const { id: episodeId, drug, ester, dose, doseUnit, route } = episode;
      const days = episodeDaysWithin(episode, from, to);
      return { episodeId, drug, ester, dose, doseUnit, route, days };
    })
    .filter(({ days }) => days > 0);

/** One way of taking a drug may be named in several words. */
const wayOf = ({ route }: RegimenDays) => matchRoute(route) ?? route.trim();

/** Episodes that overlap are counted each for itself. */
export const routeDays = (
  episodes: readonly RegimenEpisode[],
  from: EpochDay,
  to: EpochDay,
): RouteDays[] =>
  [...Map.groupBy(regimenDaysWithin(episodes, from, to), wayOf)]
    .map(([route, stretches]) => ({
      route,
      days: stretches.reduce((sum, { days }) => sum + days, 0),
    }))
    .sort((a, b) => a.route.localeCompare(b.route));

export const makeExposureArea = (
  doses: Pick<DosesArea, 'getTakenDoses'>,
  regimen: Pick<RegimenArea, 'getEpisodes'>,
) => ({
  async getCounters(from: EpochDay, to: EpochDay): Promise<ExposureCounters> {
    const [taken, episodes] = await Promise.all([
      doses.getTakenDoses(from, to),
      regimen.getEpisodes(),
    ]);
    const { totals, excludedDoses } = doseTotals(taken, episodes, from, to);
    return {
      doseTotals: totals,
      routeDays: routeDays(episodes, from, to),
      regimenDays: regimenDaysWithin(episodes, from, to),
      excludedDoses,
    };
  },
});
