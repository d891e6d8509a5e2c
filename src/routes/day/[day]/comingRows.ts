/** What is planned for a day, as far as it isn't recorded there already. */
import { careMessages } from '#lib/care/careMessages.ts';
import type { DueDoseSlot } from '#lib/data/care/doses/doseSlots.ts';
import type { DayRecords } from '#lib/data/insight/day.ts';
import type { DayAheadMark } from '#lib/data/insight/dayAhead.ts';
import { comingMarksToRows } from '#lib/journal-views/agenda/agendaMarks.ts';
import { formatPlainNumber } from '#lib/kit/format/numbers.ts';
import { joinParts, type DayRow } from './dayRows.ts';

/** `slots` are the doses that are due, where that is known. */
export const comingRows = (
  marks: readonly DayAheadMark[],
  slots: readonly DueDoseSlot[],
  record: DayRecords | undefined,
): DayRow[] => {
  // Tells by kind whether the day already holds the thing itself. A referral or a change of status
  // doesn't make an appointment recorded; only a visit does. Kinds that aren't named here stay
  // undefined, as does everything without a record, and their marks are kept.
  const isRecorded = {
    appointment: record?.appointments.some(({ event }) => event === 'visit'),
    milestone: record?.milestones.length,
  } as Partial<Record<DayAheadMark['kind'], unknown>>;
  const rows = comingMarksToRows(marks.filter(({ kind }) => !isRecorded[kind]));
  // The single row for doses gives way to one row per slot. Without known slots it stays, so the
  // day still says that doses are planned.
  return rows.flatMap((row) =>
    row.key === 'coming-doseSlot' && slots.length > 0
      ? slots.map((slot) => slotRow(slot, row))
      : row,
  );
};

/**
 * The key takes in episode and index, because several slots grow out of one row and would
 * otherwise share its key. `indexInDay` counts from 0: index 1 with two doses a day reads as dose
 * 2 of 2. A single daily dose gets no count.
 */
const slotRow = (
  { episodeId, drug, amount, indexInDay, dosesPerDay }: DueDoseSlot,
  row: DayRow,
): DayRow => ({
  ...row,
  key: `coming-dose-${episodeId}-${indexInDay}`,
  title: drug,
  subtitle: joinParts(
    amount && careMessages.doseExpected(formatPlainNumber(amount.dose), amount.doseUnit),
    dosesPerDay > 1 && careMessages.doseIndexOfCount(indexInDay + 1, dosesPerDay),
  ),
});
