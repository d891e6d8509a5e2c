/** The surgeon's schedule while it is copied into the app. */
import {
  normalizeTaperStages,
  stageTimesPerDay,
  type TaperStage,
} from '#lib/data/health/taperPlan.ts';
import { isoDateOfEpochDay, type EpochDay } from '#lib/data/rules/epochDay.ts';
import type { Taper } from '#lib/data/health/taper.ts';

export type StageKind = 'every' | 'perDay';

export interface StageDraft {
  kind: StageKind;
  /** Every how many days, or how many times a day. */
  frequency: string;
  days: string;
}

export interface ScheduleDraft {
  procedureId: string;
  startDay: string;
  stages: StageDraft[];
}

export const blankStage = (): StageDraft => ({ kind: 'every', frequency: '', days: '' });

const draftOfStage = (stage: TaperStage): StageDraft => ({
  kind: stage.timesPerDay === undefined ? 'every' : 'perDay',
  frequency: String(stage.timesPerDay === undefined ? stage.everyNDays : stageTimesPerDay(stage)),
  days: String(stage.days),
});

export const draftOfSchedule = (
  taper: Taper | null,
  procedures: readonly { readonly id: string }[],
  today: EpochDay,
): ScheduleDraft => {
  const stages = taper?.stages.map(draftOfStage) ?? [];
  return {
    procedureId: taper?.procedureId ?? (procedures.length === 1 ? procedures[0].id : ''),
    startDay: isoDateOfEpochDay(taper?.startEpochDay ?? today),
    stages: stages.length > 0 ? stages : [blankStage()],
  };
};

/** Null while one of them can't be followed. */
export const stagesOfDraft = (stages: readonly StageDraft[]): TaperStage[] | null =>
  normalizeTaperStages(
    stages.map(({ kind, frequency, days }) =>
      kind === 'perDay' ? { timesPerDay: frequency, days } : { everyNDays: frequency, days },
    ),
  );

/** Which fields of a stage hold something that can't be meant. */
export const problemsOfStage = (stage: StageDraft) => ({
  frequency: stage.frequency.trim() !== '' && stagesOfDraft([{ ...stage, days: '1' }]) === null,
  days:
    stage.days.trim() !== '' &&
    stagesOfDraft([{ kind: 'every', frequency: '0', days: stage.days }]) === null,
});
