/** A procedure as its form edits it. */
import type { Procedure, ProcedureUpsert } from '#lib/data/health/procedures.ts';
import { epochDayFromIsoDate, isoDateOfEpochDay } from '#lib/data/rules/epochDay.ts';
import {
  blankCostDraft,
  costDraftFromCost,
  costFromDraft,
  isCostAmountValid,
  type CostDraft,
} from '#lib/kit/form/cost/costDraft.ts';

export interface ProcedureDraft {
  name: string;
  /** Empty until one is chosen. */
  kind: string;
  /** "YYYY-MM-DD", or empty. */
  date: string;
  cost: CostDraft;
  /** Only asked about, and only stored, where the kind doesn't say it already. */
  dilationOptIn: boolean;
  archived: boolean;
}

/**
 * A new object on each call, so two forms never edit the same draft.
 */
export const blankProcedure = (): ProcedureDraft => ({
  name: '',
  kind: '',
  date: '',
  cost: blankCostDraft(),
  dilationOptIn: false,
  archived: false,
});

/**
 * A procedure without a date gets an empty field, which `procedureFromDraft` turns back into null.
 */
export const draftOfProcedure = ({
  name,
  kind,
  surgeryEpochDay,
  cost,
  dilationOptIn,
  archived,
}: Procedure): ProcedureDraft => ({
  name,
  kind,
  date: surgeryEpochDay === null ? '' : isoDateOfEpochDay(surgeryEpochDay),
  cost: costDraftFromCost(cost),
  dilationOptIn,
  archived,
});

/**
 * The date isn't checked, since a procedure may be saved before it has one.
 */
export const canSaveProcedure = ({ name, kind, cost }: ProcedureDraft): boolean =>
  name.trim() !== '' && kind !== '' && isCostAmountValid(cost);

/**
 * A date that can't be read is stored as null. The opt-in counts for the kind "custom" alone:
 * ticked there and then switched to another kind, it is stored as false, though the draft keeps
 * the tick.
 */
export const procedureFromDraft = (draft: ProcedureDraft): ProcedureUpsert => ({
  name: draft.name.trim(),
  kind: draft.kind,
  surgeryEpochDay: epochDayFromIsoDate(draft.date) ?? null,
  dilationOptIn: draft.kind === 'custom' && draft.dilationOptIn,
  archived: draft.archived,
  cost: costFromDraft(draft.cost),
});
