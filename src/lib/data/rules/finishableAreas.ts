/**
 * Things a person does for a while and then stops. Such an area can be closed, and some can be
 * paused. One that spans several data areas is closed only when all of them are.
 */
import { areAllAreasHidden, isAreaHidden, isAreaQuiet, type AreaStates } from './areaVisibility.ts';
import { FINISHABLE_AREAS, type RecordArea } from './recordKinds.ts';
import type { EpochDay } from './epochDay.ts';

export type FinishableArea = keyof typeof FINISHABLE_AREAS;

/** How long nothing was written before an area counts as quiet and may be offered for closing. */
export const QUIET_AREA_DAYS = 180;

export const SUSPENDABLE_DATA_AREAS = [
  'hairRemovalSessions',
  'voiceBenchmarks',
  'voicePracticeTakes',
] as const satisfies readonly RecordArea[];

/** The latest day with a record, by kind of record. */
export type LastWrites = Readonly<Partial<Record<string, EpochDay | null>>>;

const dataAreasOf = (key: FinishableArea): readonly RecordArea[] => FINISHABLE_AREAS[key];

const latest = (days: readonly EpochDay[]): EpochDay | null =>
  days.length > 0 ? Math.max(...days) : null;

const isDay = (day: EpochDay | null | undefined): day is EpochDay => day != null;

export const isFinishableAreaHidden = (key: FinishableArea, states: AreaStates) =>
  areAllAreasHidden(dataAreasOf(key), states) ||
  // It goes with the surgeries that it follows.
  (key === 'dilation' && isAreaHidden('procedures', states));

// Closed and paused

type EndOfState = 'finishedEpochDay' | 'suspendedEpochDay';

const endedDay = (key: FinishableArea, states: AreaStates, end: EndOfState) => {
  const days = dataAreasOf(key).map((area) => states[area]?.[end]);
  return days.every(isDay) ? latest(days) : null;
};

/** May lie ahead: the area closes on that day. */
export const areaFinishedDay = (key: FinishableArea, states: AreaStates) =>
  endedDay(key, states, 'finishedEpochDay');

export const areaSuspendedDay = (key: FinishableArea, states: AreaStates) =>
  endedDay(key, states, 'suspendedEpochDay');

const listEnded = (states: AreaStates, end: EndOfState) =>
  (Object.keys(FINISHABLE_AREAS) as FinishableArea[])
    .flatMap((key) => {
      const epochDay = endedDay(key, states, end);
      return epochDay === null ? [] : [{ key, epochDay }];
    })
    .sort((a, b) => a.epochDay - b.epochDay);

export const listFinishedAreas = (states: AreaStates) => listEnded(states, 'finishedEpochDay');

export const listSuspendedAreas = (states: AreaStates) => listEnded(states, 'suspendedEpochDay');

/** The data areas to pause, or null where pausing makes no sense. */
export const suspendableDataAreas = (key: FinishableArea): readonly string[] | null => {
  const canPause = (area: string) => (SUSPENDABLE_DATA_AREAS as readonly string[]).includes(area);
  return dataAreasOf(key).every(canPause) ? dataAreasOf(key) : null;
};

// Quiet areas

export const latestWriteDay = (dataAreas: readonly string[], lastWrites: LastWrites) =>
  latest(dataAreas.map((area) => lastWrites[area]).filter(isDay));

export const areaLastWriteDay = (key: FinishableArea, lastWrites: LastWrites) =>
  latestWriteDay(dataAreasOf(key), lastWrites);

export interface ClosingOfferContext {
  /** Data areas for which the person said no. */
  readonly declined: readonly string[];
  readonly states: AreaStates;
  readonly todayEpochDay: EpochDay;
  readonly lastWrites: LastWrites;
}

export const shouldOfferAreaClosing = (
  key: FinishableArea,
  { declined, states, todayEpochDay, lastWrites }: ClosingOfferContext,
): boolean => {
  const settled = (area: RecordArea) =>
    declined.includes(area) || isAreaQuiet(area, states, todayEpochDay);
  const lastWrite = areaLastWriteDay(key, lastWrites);
  return (
    !dataAreasOf(key).some(settled) &&
    lastWrite !== null &&
    todayEpochDay - lastWrite >= QUIET_AREA_DAYS
  );
};
