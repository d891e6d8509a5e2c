/** Menstrual events, for people who want to see them change. */
import { lastDayOnOrBefore, makeUuidTable, type JournalDatabase } from '../tables/areaTable.ts';
import { assertOneOf } from '../tables/validation.ts';
import type { EpochDay } from '../rules/epochDay.ts';

/** "Nothing this month" is something noticed, not the lack of an event. */
export const CYCLE_EVENT_KINDS = ['period_occurred', 'spotting', 'nothing_this_month'] as const;
export type CycleEventKind = (typeof CYCLE_EVENT_KINDS)[number];

export interface CycleEvent {
  readonly id: string;
  readonly kind: CycleEventKind;
  readonly epochDay: EpochDay;
}

export const assertCycleEventKind = (kind: unknown) =>
  assertOneOf(CYCLE_EVENT_KINDS, 'cycle event kind', kind);

export const makeCycleEventsArea = (db: JournalDatabase) => {
  const table = makeUuidTable<Omit<CycleEvent, 'id'>>(db, {
    table: 'cycle_event',
    columns: { kind: 'kind', epochDay: 'epoch_day' },
    guard: ({ kind }) => assertCycleEventKind(kind),
  });

  return {
    getCycleEvents: (): Promise<CycleEvent[]> => table.read('ORDER BY epoch_day, id'),
    getCycleEventsInRange: (from: EpochDay, to: EpochDay): Promise<CycleEvent[]> =>
      table.read('WHERE epoch_day BETWEEN ? AND ? ORDER BY epoch_day, id', [from, to]),
    lastWriteEpochDay: (day: EpochDay) => lastDayOnOrBefore(db, 'cycle_event', day),
    upsertCycleEvent: table.upsert,
    deleteCycleEvent: table.delete,
  };
};
