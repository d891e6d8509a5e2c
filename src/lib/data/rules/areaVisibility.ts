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

/** Kinds of records that aren't named after the areas in which they are kept. */
const AREAS_OF_KIND: Readonly<Partial<Record<string, readonly string[]>>> = {
  appointment: ['appointments'],
  checklistItems: ['appointments', 'procedures'],
  dose: ['doseEvents'],
  dosePause: ['dosePauses'],
  doses: ['doseEvents'],
  doseSlot: ['doseEvents'],
  feltSense: ['tryouts'],
  hairRemoval: ['hairRemovalSessions'],
  letter: ['letters'],
  letterUnlock: ['letters'],
  milestone: ['milestones'],
  procedure: ['procedures'],
  procedureRecords: ['procedures'],
  progress: ['progressPhotos'],
  recovery: ['procedures'],
  regimen: ['regimenEpisodes'],
  surgery: ['procedures'],
  taperSessions: ['procedures'],
  tryout: ['tryouts'],
  tryoutPhotos: ['tryouts'],
  'wear-session': ['wearSessions'],
};

/** For whatever gathers records of several areas: those of a hidden one stay out of sight there, too. */
export const isKindHidden = (kind: string, states: AreaStates) =>
  isAreaHidden(kind, states) || areAllAreasHidden(AREAS_OF_KIND[kind] ?? [], states);

export const isAreaQuiet = (area: string, states: AreaStates, day: EpochDay) => {
  const state = states[area];
  if (!state) return false;
  const reached = (end: EpochDay | null) => end !== null && end <= day;
  return state.hidden || reached(state.finishedEpochDay) || reached(state.suspendedEpochDay);
};
