/** The published journal: there exactly while the session is open. */
import type { Journal } from '../journal/journalRegistry.ts';

let current = $state.raw<Journal>();

export const publishJournal = (journal: Journal | undefined) => {
  current = journal;
};

/** Reading it inside a reactive computation runs that again when the journal opens or closes. */
export const currentJournal = () => current;
