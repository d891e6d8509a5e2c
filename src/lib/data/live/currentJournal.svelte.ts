/** The published journal: there exactly while the session is open. */
import type { Journal } from '../journal/journalRegistry.ts';

interface Asker {
  resolve(answer: unknown): void;
  reject(error: unknown): void;
}

let current = $state.raw<Journal>();
const askers = new Map<symbol, Asker>();

export const publishJournal = (journal: Journal | undefined) => {
  current = journal;
  if (!journal) askers.clear();
};

/** Reading it inside a reactive computation runs that again when the journal opens or closes. */
export const currentJournal = () => current;

const takeAsker = (name: symbol) => {
  const asker = askers.get(name);
  askers.delete(name);
  return asker;
};

/**
 * The same answer, which never comes once the journal has closed. A read that a lock interrupts ends in
 * the next session: until then nothing may lead from it to the screen that asked, and to its words.
 */
export const whilePublished = <Answer>(answer: Promise<Answer>) =>
  new Promise<Answer>((resolve, reject) => {
    const name = Symbol('asker');
    if (current) askers.set(name, { resolve: resolve as Asker['resolve'], reject });
    answer.then(
      (value) => takeAsker(name)?.resolve(value),
      (error: unknown) => takeAsker(name)?.reject(error),
    );
  });
