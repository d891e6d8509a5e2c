/** The pitch of short practice recordings; the sound itself isn't kept. */
import { lastDayOnOrBefore, makeUuidTable, type JournalDatabase } from '../tables/areaTable.ts';
import { assertWholeNumber } from '../tables/validation.ts';
import type { EpochDay } from '../rules/epochDay.ts';

export interface VoicePracticeTake {
  readonly id: string;
  readonly epochDay: EpochDay;
  readonly minHz: number;
  readonly maxHz: number;
  readonly medianHz: number;
  /** From 1 to 5. */
  readonly feltSense: number | null;
}

export const makeVoicePracticeTakesArea = (db: JournalDatabase) => {
  const table = makeUuidTable<Omit<VoicePracticeTake, 'id'>>(db, {
    table: 'voice_practice_take',
    columns: {
      epochDay: 'epoch_day',
      minHz: 'min_hz',
      maxHz: 'max_hz',
      medianHz: 'median_hz',
      feltSense: 'felt_sense',
    },
    // Null stands for an unanswered question and passes. A number has to be whole and from 1 to 5,
    // so 0, 6 and 2.5 are refused with an error that names the felt sense.
    guard({ feltSense }) {
      if (feltSense !== null) assertWholeNumber('felt sense', feltSense, 1, 5);
    },
  });

  return {
    // Within one day the id only settles ties, so that the order stays the same from one read to
    // the next.
    getTakes: (): Promise<VoicePracticeTake[]> => table.read('ORDER BY epoch_day DESC, id DESC'),
    getTakesOnDay: (day: EpochDay): Promise<VoicePracticeTake[]> =>
      table.read('WHERE epoch_day = ? ORDER BY id', [day]),
    // The table is named here a second time, so a rename has to reach both places.
    lastWriteEpochDay: (day: EpochDay) => lastDayOnOrBefore(db, 'voice_practice_take', day),
    addTake: table.upsert,
    deleteTake: table.delete,
  };
};
