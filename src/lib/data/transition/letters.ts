/** Letters to the person's future self; screens decide from today whether one may be read. */
import { lastDayOnOrBefore, makeUuidTable, type JournalDatabase } from '../tables/areaTable.ts';
import type { EpochDay } from '../rules/epochDay.ts';

export interface Letter {
  readonly id: string;
  readonly epochDay: EpochDay;
  readonly text: string;
  /** The first day on which it may be read. */
  readonly unlockEpochDay: EpochDay;
}

export type LetterSeal = Omit<Letter, 'text'>;

export const makeLettersArea = (db: JournalDatabase) => {
  const seal = { epochDay: 'epoch_day', unlockEpochDay: 'unlock_epoch_day' };
  const letters = makeUuidTable<Omit<Letter, 'id'>>(db, {
    table: 'letter',
    columns: { ...seal, text: 'text' },
    guard({ text }) {
      if (!text.trim()) throw new Error('a letter needs some text');
    },
  });
  const seals = makeUuidTable<Omit<LetterSeal, 'id'>>(db, { table: 'letter', columns: seal });
  const newest = 'ORDER BY epoch_day DESC, id DESC LIMIT ?';

  return {
    getLetters: (limit: number): Promise<Letter[]> => letters.read(newest, [limit]),
    getLetterSeals: (limit: number): Promise<LetterSeal[]> => seals.read(newest, [limit]),
    lastWriteEpochDay: (day: EpochDay) => lastDayOnOrBefore(db, 'letter', day),
    hasAny: async () => (await db.query('SELECT 1 FROM letter LIMIT 1')).length > 0,
    getLetter: async (id: string): Promise<Letter | null> =>
      (await letters.read('WHERE uuid = ?', [id]))[0] ?? null,

    async getUnlockDaysInRange(from: EpochDay, to: EpochDay): Promise<EpochDay[]> {
      const rows = await db.query<{ day: number }>(
        `SELECT DISTINCT unlock_epoch_day AS day FROM letter
         WHERE unlock_epoch_day BETWEEN ? AND ? ORDER BY day`,
        [from, to],
      );
      return rows.map(({ day }) => day);
    },

    addLetter: ({ epochDay, text, unlockEpochDay }: Omit<Letter, 'id'>) =>
      letters.upsert({ epochDay, text, unlockEpochDay }),
    deleteLetter: letters.delete,
  };
};
