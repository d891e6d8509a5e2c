/** The entry about an appointment: when it is offered, and what it can begin with. */
import type { LabResult } from '#lib/data/care/labs/labs.ts';
import type { DebriefState } from '#lib/data/health/checklists.ts';
import type { SideEffect } from '#lib/data/health/sideEffects.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import { formatPlainNumber } from '#lib/kit/format/numbers.ts';
import { analyteLabel } from '#lib/messages/vocabularyNames.ts';

/** Later nobody is asked any more: the questions on the list are those for the next visit. */
const DEBRIEF_DAYS = 7;

/** Takes what is known of the latest appointment, and its day. */
export const isDebriefOffered = (
  { itemCount, dismissed, debriefEntryId }: DebriefState,
  visitDay: EpochDay,
  today: EpochDay,
): boolean =>
  today - visitDay <= DEBRIEF_DAYS && itemCount > 0 && !dismissed && debriefEntryId === null;

export interface DebriefRecordLine {
  readonly epochDay: EpochDay;
  readonly text: string;
}

/** What was measured and felt since the appointment, the oldest first. */
export const buildDebriefRecordLines = (
  labResults: readonly Pick<LabResult, 'epochDay' | 'analyte' | 'value' | 'unit'>[],
  sideEffects: readonly Pick<SideEffect, 'epochDay' | 'name' | 'severity'>[],
): DebriefRecordLine[] =>
  [
    ...labResults.map(({ epochDay, analyte, value, unit }) => ({
      epochDay,
      text: `${analyteLabel(analyte)} ${formatPlainNumber(value)} ${unit}`.trim(),
    })),
    ...sideEffects.map(({ epochDay, name, severity }) => ({
      epochDay,
      text: severity === null ? name : `${name} (${severity}/5)`,
    })),
  ].sort((a, b) => a.epochDay - b.epochDay);
