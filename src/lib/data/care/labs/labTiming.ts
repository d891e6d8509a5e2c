/**
 * Where a blood draw fell in the rhythm of its hormone's doses: a level means little without the
 * hours since the last dose, or the day between two injections.
 */
import { hormoneOfBrand, type Hormone } from '../../rules/classifyDrug.ts';
import {
  epochDayOfTimestamp,
  startOfDayTimestamp,
  timestampOfDayAndTime,
  type EpochDay,
} from '../../rules/epochDay.ts';
import { resolveDoseDrug, type RegimenEpisode } from '../doses/regimenEpisode.ts';
import type { SqlValue } from '../../sqlite/driver.ts';

export type LabTiming =
  /** Day 1 is the day of the dose. */
  | { readonly route: string; readonly dayOfInterval: number }
  | { readonly route: string; readonly hoursSinceDose: number };

/**
 * The last dose that was due has this route, but isn't logged yet.
 */
export interface OpenTiming {
  readonly route: string;
}

const LAB_HOUR_MS = 3_600_000;

/** Recognises a hormone by its own name, in English and Polish. */
export const hormoneOfAnalyte = (name: string): Hormone | null => {
  const words = name
    .toLowerCase()
    .split(/[^\p{L}\p{N}]+/u)
    .filter(Boolean);
  const text = words.join(' ');
  if (text.includes('estradiol') || words.includes('e2')) return 'estradiol';
  if (/methyltestosteron|metylotestosteron/.test(text)) return null;
  return text.includes('testosteron') || words.includes('t') ? 'testosterone' : null;
};

/** Drugs go by the name of their brand, too. */
export const hormoneOfDrug = (name: string): Hormone | null =>
  hormoneOfAnalyte(name) ?? hormoneOfBrand(name);

export interface Draw {
  readonly epochDay: EpochDay;
  readonly drawTime: string | null;
}

export interface AnalysedDraw extends Draw {
  readonly analyte: string;
}

const labDrawTimestamp = ({ epochDay, drawTime }: Draw): number | null =>
  drawTime === null ? null : timestampOfDayAndTime(epochDay, drawTime);

/** Doses up to then can have moved the level. */
export const labReferenceTimestamp = (draw: Draw): number =>
  labDrawTimestamp(draw) ?? startOfDayTimestamp(draw.epochDay + 1) - 1;

export interface TimedDose {
  readonly timestamp: number;
  readonly route: string;
}

const countsInDays = (route: string) => ['im', 'sc', 'implant'].includes(route);

/** The hours since a dose need a time; the days don't. */
export const canBeTimed = ({ drawTime }: Draw, route: string) =>
  drawTime !== null || countsInDays(route);

export const labTimingOfDose = (draw: Draw, dose: TimedDose | null): LabTiming | null => {
  if (!dose) return null;
  const { route, timestamp } = dose;
  const drawn = labDrawTimestamp(draw);
  const doseDay = epochDayOfTimestamp(timestamp);
  // Nobody can tell which of the two came first.
  if (drawn === null && doseDay === draw.epochDay) return null;
  if (countsInDays(route)) return { route, dayOfInterval: draw.epochDay - doseDay + 1 };
  return drawn === null ? null : { route, hoursSinceDose: (drawn - timestamp) / LAB_HOUR_MS };
};

/** The first of the doses that can have been of the analyte's hormone. */
export const pickDoseForAnalyte = <Dose extends TimedDose & { readonly drug: string | null }>(
  analyte: string,
  doses: readonly Dose[],
  episodes: readonly RegimenEpisode[],
): Dose | null => {
  const hormone = hormoneOfAnalyte(analyte);
  const fits = (dose: Dose) => {
    const { drug, ambiguous } = resolveDoseDrug(episodes, dose);
    return drug ? hormoneOfDrug(drug) === hormone : !ambiguous;
  };
  return (hormone && doses.find(fits)) ?? null;
};

// As it is stored

export const LAB_TIMING_COLUMNS = ['timing_route', 'timing_hours', 'timing_day_of_interval'];

export const isOpenTiming = (timing: LabTiming | OpenTiming | null): timing is OpenTiming =>
  timing !== null && !('dayOfInterval' in timing || 'hoursSinceDose' in timing);

/** An open timing has its route, and no number yet. */
export const labTimingColumns = (timing: LabTiming | OpenTiming | null): SqlValue[] => [
  timing?.route ?? null,
  timing && 'hoursSinceDose' in timing ? timing.hoursSinceDose : null,
  timing && 'dayOfInterval' in timing ? timing.dayOfInterval : null,
];

export const labTimingOfRow = (
  row: Readonly<Record<string, SqlValue>>,
): LabTiming | OpenTiming | null => {
  const [route, hours, day] = LAB_TIMING_COLUMNS.map((column) => row[column]);
  if (typeof route !== 'string') return null;
  if (hours === null && day === null) return { route };
  if (countsInDays(route)) return typeof day === 'number' ? { route, dayOfInterval: day } : null;
  return typeof hours === 'number' ? { route, hoursSinceDose: hours } : null;
};

// Comparing results

export type ComparabilityField = 'position' | 'route' | 'provider';

const timingPositionKey = (timing: LabTiming) =>
  'dayOfInterval' in timing
    ? `day:${timing.dayOfInterval}`
    : `hour:${Math.round(timing.hoursSinceDose)}`;

interface ComparedResult {
  readonly timing: LabTiming | null;
  readonly provider: string;
}

/** In what the results differ, so that their values can't be set side by side as they are. */
export const incomparableLabFields = (results: readonly ComparedResult[]): ComparabilityField[] => {
  const timings = results.flatMap(({ timing }) => timing ?? []);
  const values: readonly (readonly [ComparabilityField, readonly string[]])[] = [
    ['position', timings.map(timingPositionKey)],
    ['route', timings.map(({ route }) => route)],
    ['provider', results.map(({ provider }) => provider.trim()).filter(Boolean)],
  ];
  return values.filter(([, found]) => new Set(found).size > 1).map(([field]) => field);
};
