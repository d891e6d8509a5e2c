/** What goes into this one printout. Nothing of it is kept. */
import {
  JOURNAL_BOOK_DEFAULT_INCLUSION,
  type JournalBookPart,
} from '#lib/data/insight/journalBook.ts';
import { LastDays } from '#lib/kit/picker/lastDays.svelte.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';

const DAYS_AT_FIRST = 365;

/** What is shown only with the entries that it belongs to. */
const PARTS_OF_ENTRIES: readonly JournalBookPart[] = ['photos', 'tags', 'dysphoriaEuphoriaTags'];

export class BookChoices extends LastDays {
  parts = $state({ ...JOURNAL_BOOK_DEFAULT_INCLUSION });

  constructor(today: EpochDay) {
    super(today, DAYS_AT_FIRST);
  }

  canHave(part: JournalBookPart) {
    return this.parts.entries || !PARTS_OF_ENTRIES.includes(part);
  }

  setPart(part: JournalBookPart, on: boolean) {
    const gone = part === 'entries' && !on ? PARTS_OF_ENTRIES : [];
    this.parts = {
      ...this.parts,
      ...Object.fromEntries(gone.map((key) => [key, false])),
      [part]: on,
    };
  }
}
