/** The status of an area, as the hubs show it in one line. Its words are in `areaTexts.ts`. */
import type { AreaStates } from '#lib/data/rules/areaVisibility.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import { areaDataKeys, type AreaCatalogueEntry, type AreaKey } from './areaCatalogue.ts';
import {
  areaFinishedDay,
  areaSuspendedDay,
  latestWriteDay,
  QUIET_AREA_DAYS,
  type LastWrites,
} from '#lib/data/rules/finishableAreas.ts';

export type RunningThing =
  | { readonly area: 'wear'; readonly wearKind: string; readonly startTimestamp: number }
  | { readonly area: 'tryout'; readonly label: string; readonly dayCount: number }
  | { readonly area: 'postOp'; readonly days: number };

export type NextThing =
  | { readonly area: 'milestone'; readonly name: string }
  | { readonly area: 'letter'; readonly several: boolean }
  | { readonly area: 'appointment'; readonly appointmentKind: string | null }
  | { readonly area: 'dose'; readonly runOutEpochDay: EpochDay | null }
  | { readonly area: 'consult' | 'surgery' | 'runOut' | 'lateDose' };

export type HubLine =
  | { readonly kind: 'running'; readonly what: RunningThing }
  | { readonly kind: 'next'; readonly epochDay: EpochDay; readonly what: NextThing }
  | { readonly kind: 'no-stream' | 'not-yet' }
  | {
      readonly kind: 'last' | 'quiet';
      readonly epochDay: EpochDay;
      readonly daysAgo: number;
    }
  | { readonly kind: 'finished' | 'suspended'; readonly epochDay: EpochDay };

export type ForwardLines = Readonly<Partial<Record<AreaKey, HubLine>>>;

export interface HubReading {
  readonly todayEpochDay: EpochDay;
  readonly states: AreaStates;
  readonly lastWrites: LastWrites;
  readonly forward: ForwardLines;
  readonly voiceMemoLastWriteEpochDay?: EpochDay | null;
}

export const computeHubLine = (entry: AreaCatalogueEntry, reading: HubReading): HubLine =>
  endedLine(entry, reading) ??
  reading.forward[entry.key] ??
  (entry.line === 'written' ? { kind: 'no-stream' } : lastWriteLine(entry, reading));

const endedLine = (
  { finishes }: AreaCatalogueEntry,
  { states, todayEpochDay }: HubReading,
): HubLine | undefined => {
  if (!finishes) return undefined;
  const finished = areaFinishedDay(finishes, states);
  if (finished !== null && finished <= todayEpochDay)
    return { kind: 'finished', epochDay: finished };
  const suspended = areaSuspendedDay(finishes, states);
  if (suspended !== null && suspended <= todayEpochDay)
    return { kind: 'suspended', epochDay: suspended };
  return undefined;
};

const lastWriteLine = (
  entry: AreaCatalogueEntry,
  { lastWrites, todayEpochDay, voiceMemoLastWriteEpochDay }: HubReading,
): HubLine => {
  const written = latestWriteDay(areaDataKeys(entry), lastWrites);
  // Recordings are kept with the entries, but they are voice work too.
  const recorded = entry.key === 'voice-benchmark' ? (voiceMemoLastWriteEpochDay ?? null) : null;
  const epochDay =
    written === null || recorded === null ? (written ?? recorded) : Math.max(written, recorded);
  if (epochDay === null) return { kind: 'not-yet' };
  const daysAgo = todayEpochDay - epochDay;
  const quiet = entry.finishes !== null && daysAgo >= QUIET_AREA_DAYS;
  return { kind: quiet ? 'quiet' : 'last', epochDay, daysAgo };
};
