/**
 * Reads what a screen shows about days, or scales, that can change. The last answer stays until the
 * next one is there, together with what it answers: its headings and labels are taken from that.
 */
import { liveQuery, type Journal, type LiveList } from '#lib/data/journal.ts';
import { structurallyEqual } from '#lib/data/rules/structurallyEqual.ts';

export interface Answered<Question, Value> {
  readonly question: Question;
  readonly value: Value;
}

export interface LiveReading<Question, Value> extends LiveList<Answered<Question, Value>> {
  readonly answer: Answered<Question, Value> | undefined;
}

/** For a component's setup. A `ReadGate` takes the result as it is. */
export const liveReading = <Question, Value>(
  ask: () => Question,
  reader: (journal: Journal, question: Question) => Promise<Value>,
): LiveReading<Question, Value> => {
  const live = liveQuery(async (journal) => {
    const question = ask();
    return { question, value: await reader(journal, question) };
  });
  /** An earlier visit may have left the answer to another question. */
  let hasAnswered = false;
  /** When the next read fails, figures of other days must not pass for its last result. */
  const answer = () => {
    const isCurrent = live.value && structurallyEqual(live.value.question, ask());
    if (isCurrent) hasAnswered = true;
    return isCurrent || (hasAnswered && !live.failed) ? live.value : undefined;
  };

  return {
    get answer() {
      return answer();
    },
    get rows() {
      const answered = answer();
      return answered ? [answered] : [];
    },
    get loading() {
      return !live.failed && answer() === undefined;
    },
    empty: false,
    get failed() {
      return live.failed;
    },
    get stale() {
      return live.failed && answer() !== undefined;
    },
    retry: () => live.retry(),
  };
};
