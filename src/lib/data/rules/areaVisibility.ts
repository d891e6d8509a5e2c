/** Whether the person still follows a feature area: not hidden, not finished, not paused. */
import type { EpochDay } from './epochDay.ts';

export interface AreaState {
  readonly hidden: boolean;
  readonly finishedEpochDay: EpochDay | null;
  readonly suspendedEpochDay: EpochDay | null;
}

export type AreaStates = Readonly<Partial<Record<string, AreaState>>>;

/** While nothing has been read yet. */
export const NO_AREA_STATES: AreaStates = {};

/** Has a rule of its own for when it shows, so it never counts as hidden beside others. */
const RULED_ELSEWHERE = 'cycleEvents';

export const isAreaHidden = (area: string, states: AreaStates) => states[area]?.hidden === true;

export const areAllAreasHidden = (areas: readonly string[], states: AreaStates) =>
  areas.length > 0 && areas.every((area) => area !== RULED_ELSEWHERE && isAreaHidden(area, states));

export const isAreaQuiet = (area: string, states: AreaStates, day: EpochDay) => {
  const state = states[area];
  if (!state) return false;
  const reached = (end: EpochDay | null) => end !== null && end <= day;
  return state.hidden || reached(state.finishedEpochDay) || reached(state.suspendedEpochDay);
};
