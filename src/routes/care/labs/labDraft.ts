/** A lab result while it is being typed. */
import { whyNoAmount } from '#lib/care/typedAmounts.ts';
import { analyteKey, analyteName } from '#lib/data/rules/analyteKey.ts';
import {
  epochDayFromIsoDateOrToday,
  isoDateOfEpochDay,
  todayEpochDay,
} from '#lib/data/rules/epochDay.ts';
import { preferredLabUnit } from '#lib/data/health/labUnits.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import {
  blankCostDraft,
  costDraftFromCost,
  costFromDraft,
  isCostAmountValid,
  type CostDraft,
} from '#lib/kit/form/cost/costDraft.ts';
import { formatPlainNumber, parseDecimal } from '#lib/kit/format/numbers.ts';
import { texts } from './texts.ts';
import type { LabTiming } from '#lib/data/care/labs/labTiming.ts';
import type { LabResult } from '#lib/data/care/labs/labs.ts';
import type { LabLog } from './labLog.ts';

/** Chosen in place of an analyte. No stored name begins with a blank. */
export const OWN_ANALYTE = ' own';

export interface LabDraft {
  id?: string;
  /** One of those offered, or `OWN_ANALYTE`; empty while none is chosen. */
  analyte: string;
  ownAnalyte: string;
  value: string;
  unit: string;
  /** The unit that the form filled in by itself, for the analyte that was chosen then. */
  readonly givenUnit: string;
  provider: string;
  date: string;
  time: string;
  note: string;
  cost: CostDraft;
  /** As it was saved last; it can't be edited. */
  readonly timing: LabTiming | null;
  readonly awaitsDose: boolean;
}

const preferredUnit = (analyte: string) => preferredLabUnit(analyte, prefs.preferredLabUnits);

/** What a new result begins with: the preferred unit, or that of the analyte's last result. */
const usualUnit = (analyte: string, { lastUnits }: Pick<LabLog, 'lastUnits'>): string =>
  preferredUnit(analyte) ?? lastUnits.get(analyteKey(analyte)) ?? '';

export const newLabDraft = (log: Pick<LabLog, 'analyte' | 'lastUnits'>): LabDraft => {
  const { analyte } = log;
  const unit = usualUnit(analyte, log);
  return {
    analyte,
    ownAnalyte: '',
    value: '',
    unit,
    givenUnit: unit,
    provider: '',
    date: isoDateOfEpochDay(todayEpochDay()),
    time: '',
    note: '',
    cost: blankCostDraft(),
    timing: null,
    awaitsDose: false,
  };
};

export const labDraftOf = ({
  epochDay,
  drawTime,
  value,
  cost,
  analyte,
  ...result
}: LabResult): LabDraft => ({
  ...result,
  analyte: analyteName(analyte),
  ownAnalyte: '',
  givenUnit: '',
  value: formatPlainNumber(value),
  date: isoDateOfEpochDay(epochDay),
  time: drawTime ?? '',
  cost: costDraftFromCost(cost),
});

export const analyteOfDraft = ({ analyte, ownAnalyte }: LabDraft): string =>
  analyteName((analyte === OWN_ANALYTE ? ownAnalyte : analyte).trim());

/**
 * The unit goes along, unless the person has typed one of their own: with that of another hormone, a
 * value would be wrong by a power of ten.
 */
export const chooseAnalyte = (
  draft: LabDraft,
  analyte: string,
  log: Pick<LabLog, 'lastUnits'>,
): Pick<LabDraft, 'analyte' | 'unit' | 'givenUnit'> => {
  const { unit, givenUnit } = draft;
  // Tapping the chosen analyte again must not change its unit.
  if (analyte === draft.analyte) return { analyte, unit, givenUnit };
  const isSame = (other: string) => unit.trim().toLowerCase() === other.trim().toLowerCase();
  const ownOfForm = ['', givenUnit, preferredUnit(analyteOfDraft(draft)) ?? ''];
  if (!ownOfForm.some(isSame)) return { analyte, unit, givenUnit };
  const given = usualUnit(analyte, log);
  return { analyte, unit: given, givenUnit: given };
};

export const isLabValueValid = ({ value }: LabDraft) => parseDecimal(value) >= 0;

/** What it still needs. The field of the cost speaks for itself. */
export const missingFromLab = (draft: LabDraft): string[] =>
  [
    !analyteOfDraft(draft) && texts.chooseAnalyte,
    !isLabValueValid(draft) && whyNoAmount(draft.value, texts.enterValue),
  ].filter((line) => line !== false);

export const canSaveLab = (draft: LabDraft) =>
  missingFromLab(draft).length === 0 && isCostAmountValid(draft.cost);

export const labResultFromDraft = (draft: LabDraft) => ({
  ...(draft.id !== undefined && { id: draft.id }),
  epochDay: epochDayFromIsoDateOrToday(draft.date),
  analyte: analyteOfDraft(draft),
  value: parseDecimal(draft.value),
  unit: draft.unit,
  note: draft.note,
  provider: draft.provider,
  drawTime: draft.time || null,
  cost: costFromDraft(draft.cost),
});
