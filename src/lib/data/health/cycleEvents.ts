/** Menstrual events, for people who want to see them change. */
import { lastDayOnOrBefore, makeUuidTable, type JournalDatabase } from '../tables/areaTable.ts';
import { assertCycleEventKind, type CycleEventKind } from './cycleEventKinds.ts';
import type { EpochDay } from '../rules/epochDay.ts';

export interface CycleEvent {
  readonly id: string;
  readonly kind: CycleEventKind;
  readonly epochDay: EpochDay;
}

/**
 * The guard picks only the kind out of the values it is given and holds it against
 * CYCLE_EVENT_KINDS; the day isn't checked here.
 */
export const makeCycleEventsArea = (db: JournalDatabase) => {
  const table = makeUuidTable<Omit<CycleEvent, 'id'>>(db, {
    table: 'cycle_event',
    columns: { kind: 'kind', epochDay: 'epoch_day' },
    guard: ({ kind }) => assertCycleEventKind(kind),
  });

  return {
    getCycleEvents: (): Promise<CycleEvent[]> => table.read('ORDER BY epoch_day, id'),
    // BETWEEN includes both ends, so the same day twice asks for that one day, and a range the
    // wrong way round finds nothing. The id settles the order within a day.
    getCycleEventsInRange: (from: EpochDay, to: EpochDay): Promise<CycleEvent[]> =>
      table.read('WHERE epoch_day BETWEEN ? AND ? ORDER BY epoch_day, id', [from, to]),
    lastWriteEpochDay: (day: EpochDay) => lastDayOnOrBefore(db, 'cycle_event', day),
    upsertCycleEvent: table.upsert,
    deleteCycleEvent: table.delete,
  };
};
