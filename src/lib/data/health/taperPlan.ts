/**
 * A plan for dilation after surgery that thins out over months: stages that follow each other, each
 * with so many sessions a day, or one every so many days.
 */
import type { AreaStates } from '../rules/areaVisibility.ts';
import type { EpochDay } from '../rules/epochDay.ts';

export interface TaperStage {
  /** How long the stage lasts. */
  readonly days: number;
  /** 0 for a rest. */
  readonly everyNDays: number;
  readonly timesPerDay?: number;
}

export interface TaperPlan {
  readonly startEpochDay: EpochDay;
  readonly stages: readonly TaperStage[];
}

const MAX_TAPER_STAGES = 200;
const MAX_TAPER_DAYS = 36_525;
const MAX_TAPER_TIMES_PER_DAY = 10;

/** As the person typed it. */
export interface TypedTaperStage {
  readonly days: unknown;
  readonly everyNDays?: unknown;
  readonly timesPerDay?: unknown;
}

const readWhole = (value: unknown, min: number, max: number): number | null => {
  const text = typeof value === 'number' ? value : String(value ?? '').trim();
  const number = text === '' ? Number.NaN : Number(text);
  return Number.isInteger(number) && number >= min && number <= max ? number : null;
};

const normalizeStage = (stage: TypedTaperStage): TaperStage | null => {
  const days = readWhole(stage.days, 1, MAX_TAPER_DAYS);
  if (days === null) return null;
  if ('timesPerDay' in stage) {
    const timesPerDay = readWhole(stage.timesPerDay, 1, MAX_TAPER_TIMES_PER_DAY);
    return timesPerDay === null ? null : { days, everyNDays: 1, timesPerDay };
  }
  const everyNDays = readWhole(stage.everyNDays, 0, MAX_TAPER_DAYS);
  return everyNDays === null ? null : { days, everyNDays };
};

/** Whole days only: after half a day, no later stage would ever meet a day again. */
export const normalizeTaperStages = (typed: readonly TypedTaperStage[]): TaperStage[] | null => {
  if (typed.length === 0 || typed.length > MAX_TAPER_STAGES) return null;
  const stages = typed.map(normalizeStage).filter((stage) => stage !== null);
  const total = stages.reduce((sum, { days }) => sum + days, 0);
  return stages.length === typed.length && total <= MAX_TAPER_DAYS ? stages : null;
};

const isBetween = (value: unknown, min: number, max: number) =>
  typeof value === 'number' && value >= min && value <= max;

/** For stages that come from outside. Older plans may hold half days. */
export const isTaperStages = (value: unknown): value is TaperStage[] =>
  Array.isArray(value) &&
  isBetween(value.length, 1, MAX_TAPER_STAGES) &&
  value.every(
    (stage: Partial<TaperStage> | null) =>
      isBetween(stage?.days, Number.MIN_VALUE, MAX_TAPER_DAYS) &&
      isBetween(stage?.everyNDays, 0, MAX_TAPER_DAYS) &&
      (stage?.timesPerDay === undefined ||
        readWhole(stage.timesPerDay, 1, MAX_TAPER_TIMES_PER_DAY) === stage.timesPerDay),
  ) &&
  value.reduce((sum, { days }) => sum + days, 0) <= MAX_TAPER_DAYS;

interface PlacedStage {
  readonly stage: TaperStage;
  readonly firstDay: EpochDay;
}

/** Each stage with the day on which it begins. */
const placeStages = ({ startEpochDay, stages }: TaperPlan): PlacedStage[] => {
  let firstDay = startEpochDay;
  return stages
    .filter(({ days }) => days >= 1)
    .map((stage) => {
      const placed = { stage, firstDay };
      // Older plans may hold half days.
      firstDay += Math.ceil(stage.days);
      return placed;
    });
};

const taperStageAt = (plan: TaperPlan, day: EpochDay): PlacedStage | undefined =>
  placeStages(plan).find(({ stage, firstDay }) => firstDay <= day && day < firstDay + stage.days);

export const taperStageOnDay = (plan: TaperPlan, day: EpochDay): TaperStage | null =>
  taperStageAt(plan, day)?.stage ?? null;

export const stageTimesPerDay = ({ timesPerDay = 1 }: Pick<TaperStage, 'timesPerDay'>): number =>
  Number.isInteger(timesPerDay) && timesPerDay >= 1
    ? Math.min(timesPerDay, MAX_TAPER_TIMES_PER_DAY)
    : 1;

export const taperSessionsDue = (plan: TaperPlan, day: EpochDay): number => {
  const placed = taperStageAt(plan, day);
  if (!placed || placed.stage.everyNDays < 1) return 0;
  const isSessionDay = (day - placed.firstDay) % placed.stage.everyNDays === 0;
  return isSessionDay ? stageTimesPerDay(placed.stage) : 0;
};

export const taperSessionDays = (plan: TaperPlan, lastDay: EpochDay): EpochDay[] => {
  const days: EpochDay[] = [];
  for (const { stage, firstDay } of placeStages(plan)) {
    if (stage.everyNDays < 1) continue;
    const end = firstDay + stage.days;
    for (let day = firstDay; day < end; day += stage.everyNDays) {
      if (day > lastDay || days.length >= MAX_TAPER_DAYS) return days;
      // Older plans may step by half days: nothing is due in between.
      if (Number.isInteger(day)) days.push(day);
    }
  }
  return days;
};

export interface SessionSlot {
  /** From 1. */
  readonly index: number;
  readonly count: number;
}

/** Sessions take the day's places in the order in which they were logged. */
export const pairSessionsWithSlots = <Session>(
  sessions: readonly Session[],
  due: number,
): { session: Session | null; slot: SessionSlot | null }[] =>
  Array.from({ length: Math.max(sessions.length, due) }, (_, index) => ({
    session: sessions[index] ?? null,
    slot: due > 1 && index < due ? { index: index + 1, count: due } : null,
  }));

interface DilationQuestion {
  readonly kind: string;
  readonly dilationOptIn: boolean;
}

export const procedureNeedsDilation = ({ kind, dilationOptIn }: DilationQuestion) =>
  kind === 'vaginoplasty' || (kind === 'custom' && dilationOptIn);

/** Who doesn't need to dilate isn't shown where to log it. */
export const hideTaperSessionsWithoutDilation = (
  states: AreaStates,
  procedures: readonly DilationQuestion[],
): AreaStates => {
  if (procedures.some(procedureNeedsDilation)) return states;
  const { finishedEpochDay = null, suspendedEpochDay = null } = states.taperSessions ?? {};
  return { ...states, taperSessions: { finishedEpochDay, suspendedEpochDay, hidden: true } };
};
