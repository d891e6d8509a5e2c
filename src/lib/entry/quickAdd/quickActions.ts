/** What the fan offers besides entries: a dose for who takes any, and the wear timer for who used it. */
import { isAreaHidden } from '#lib/data/rules/areaVisibility.ts';
import type { Journal } from '#lib/data/journal.ts';
import type { WearSessionUpsert } from '#lib/data/body/wearSessions.ts';
import type { WearSession } from '#lib/data/rules/wearing.ts';

export const readQuickActions = async ({ regimen, wearSessions, areaStates }: Journal) => {
  const [episodes, running, latestKind, states] = await Promise.all([
    regimen.getEpisodes(),
    wearSessions.getRunningSession(),
    wearSessions.latestKind(),
    areaStates.getAreaStates(),
  ]);
  const wear = latestKind !== null && !isAreaHidden('wearSessions', states);
  const taken = isAreaHidden('doseEvents', states) ? [] : episodes;
  return { episodes: taken, wear: wear ? { running, latestKind } : undefined };
};

interface WearTimer {
  readonly running: WearSession | null;
  readonly latestKind: string;
}

/** Ends the session that runs, or begins one of the kind that was worn last. */
export const toggleWear = ({ running, latestKind }: WearTimer, now: number): WearSessionUpsert =>
  running
    ? // The clock may have been set back since it began.
      { ...running, durationMs: Math.max(0, now - running.startTimestamp) }
    : { kind: latestKind, startTimestamp: now, durationMs: null };
