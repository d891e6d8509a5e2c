/** Whether the person still follows a feature area: not hidden, not finished, not paused. */
import {
  RECORD_KINDS,
  RULED_ELSEWHERE,
  type KindRow,
  type RecordArea,
  type RecordKind,
} from './recordKinds.ts';
import type { EpochDay } from './epochDay.ts';

export interface AreaState {
  readonly hidden: boolean;
  readonly finishedEpochDay: EpochDay | null;
  readonly suspendedEpochDay: EpochDay | null;
}

export type AreaStates = Readonly<Partial<Record<string, AreaState>>>;

/** While nothing has been read yet. */
export const NO_AREA_STATES: AreaStates = {};

export const isAreaHidden = (area: RecordArea, states: AreaStates) => states[area]?.hidden === true;

export const areAllAreasHidden = (areas: readonly RecordArea[], states: AreaStates) =>
  areas.length > 0 && areas.every((area) => area !== RULED_ELSEWHERE && isAreaHidden(area, states));

/**
 * For whatever gathers records of several areas: those of a hidden one stay out of sight there, too.
 * So does a kind that only another release knows, where the journal itself names it: nobody can tell
 * whether the person hid it.
 */
export const isKindHidden = (kind: RecordKind, states: AreaStates) => {
  const row: KindRow | undefined = RECORD_KINDS[kind];
  if (!row) return true;
  const { areas, within } = row;
  return areAllAreasHidden(areas, states) || (within !== undefined && isAreaHidden(within, states));
};

export const isAreaQuiet = (area: RecordArea, states: AreaStates, day: EpochDay) => {
  const state = states[area];
  if (!state) return false;
  const reached = (end: EpochDay | null) => end !== null && end <= day;
  return state.hidden || reached(state.finishedEpochDay) || reached(state.suspendedEpochDay);
};

/** For what tells of a kind unasked. */
export const isKindQuiet = (kind: RecordKind, states: AreaStates, day: EpochDay) =>
  RECORD_KINDS[kind].areas.some((area) => isAreaQuiet(area, states, day));
