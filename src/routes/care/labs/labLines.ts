/** What a result says in the list and in its chart. */
import type { LabResult } from '#lib/data/care/labs/labs.ts';
import { describeLabTiming } from '#lib/care/labTexts.ts';
import { describeCost } from '#lib/kit/form/cost/costDraft.ts';
import { formatDayFull } from '#lib/kit/format/days.ts';
import { formatPlainNumber } from '#lib/kit/format/numbers.ts';
import { analyteLabel } from '#lib/messages/vocabularyNames.ts';
import { texts } from './texts.ts';

const line = (parts: readonly (string | null | undefined)[]) => parts.filter(Boolean).join(' · ');

/** 165 pg/mL */
export const labValueText = ({ value, unit }: Pick<LabResult, 'value' | 'unit'>) =>
  `${formatPlainNumber(value)} ${unit}`.trim();

/** Under which conditions the blood was drawn: what else a value depends on. */
export const drawLine = ({ timing, provider }: LabResult) =>
  line([timing && describeLabTiming(timing), provider.trim()]);

export const labLines = (result: LabResult) => [
  line([formatDayFull(result.epochDay), result.note, describeCost(result.cost)]),
  drawLine(result),
];

/** Screen readers read this in place of the row's text, so it must say all of that. */
export const labRowName = (result: LabResult) => {
  const row = texts.editRow(
    analyteLabel(result.analyte),
    labValueText(result),
    formatDayFull(result.epochDay),
  );
  return line([row, result.note, describeCost(result.cost), drawLine(result)]);
};
