/** Side effects, with how strong they were and when they went. */
import { lastDayOnOrBefore, makeUuidTable, type JournalDatabase } from '../tables/areaTable.ts';
import { assertWholeNumber } from '../tables/validation.ts';
import type { EpochDay } from '../rules/epochDay.ts';

export interface SideEffect {
  readonly id: string;
  readonly name: string;
  /** 1 to 5; null when nobody asked. */
  readonly severity: number | null;
  readonly epochDay: EpochDay;
  /** Null while it lasts. */
  readonly resolvedEpochDay: EpochDay | null;
}

/**
 * An effect may go on the day it began: 20000 to 20000 passes, 20000 to 19999 throws. A severity
 * that nobody asked for skips the range check.
 */
const assertSideEffect = ({ severity, epochDay, resolvedEpochDay }: Omit<SideEffect, 'id'>) => {
  if (severity !== null) assertWholeNumber('severity', severity, 1, 5);
  // Without the null check, an effect that still lasts would be refused: null compares as 0, and 0
  // is less than a day such as 20000.
  if (resolvedEpochDay !== null && resolvedEpochDay < epochDay) {
    throw new Error(`side effect resolved before it began: ${resolvedEpochDay} < ${epochDay}`);
  }
};

export const makeSideEffectsArea = (db: JournalDatabase) => {
  const table = makeUuidTable<Omit<SideEffect, 'id'>>(db, {
    table: 'side_effect',
    columns: {
      name: 'name',
      severity: 'severity',
      epochDay: 'epoch_day',
      resolvedEpochDay: 'resolved_epoch_day',
    },
    guard: assertSideEffect,
  });

  return {
    getSideEffects: (): Promise<SideEffect[]> => table.read('ORDER BY epoch_day, id'),
    // Goes by the day an effect began, with both ends included. One that began on day 19990 and
    // still lasts is missing from 20000 to 20020.
    getSideEffectsInRange: (from: EpochDay, to: EpochDay): Promise<SideEffect[]> =>
      table.read('WHERE epoch_day BETWEEN ? AND ? ORDER BY epoch_day, id', [from, to]),
    lastWriteEpochDay: (day: EpochDay) => lastDayOnOrBefore(db, 'side_effect', day),
    upsertSideEffect: table.upsert,
    deleteSideEffect: table.delete,
  };
};
