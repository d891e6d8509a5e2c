/** Live reads about something that can change under the screen, such as the day it shows. */
import { structurallyEqual } from '../rules/structurallyEqual.ts';
import { liveQuery, type LiveValue } from './liveQuery.svelte.ts';
import type { Journal } from '../journal/journalRegistry.ts';

interface Answer<Question, Value> {
  readonly question: Question | undefined;
  readonly value?: Value;
}

/**
 * The value is undefined until it belongs to the present question: never Monday's entries under
 * Tuesday's heading. While there is no question, nothing is read.
 */
export const liveAnswer = <Question, Value>(
  ask: () => Question | undefined,
  reader: (journal: Journal, question: Question) => Promise<Value>,
): LiveValue<Value> => {
  const live = liveQuery(async (journal): Promise<Answer<Question, Value>> => {
    const question = ask();
    return question === undefined
      ? { question }
      : { question, value: await reader(journal, question) };
  });
  const answer = () => {
    const question = ask();
    const answered = live.value;
    if (question === undefined || !answered) return undefined;
    return structurallyEqual(answered.question, question) ? answered : undefined;
  };

  return {
    get value() {
      return answer()?.value;
    },
    get loading() {
      return !answer() && !live.failed;
    },
    get running() {
      return live.running;
    },
    get failed() {
      return live.failed;
    },
    get stale() {
      return live.failed && answer() !== undefined;
    },
    retry: () => live.retry(),
  };
};
