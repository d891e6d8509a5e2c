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
 * Passes an answer on, unless the journal closes before. A read that a lock interrupts ends only in the
 * next session. Until then, the memory must hold nothing that leads from the read to the screen that asked,
 * and to the person's words on that screen.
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
