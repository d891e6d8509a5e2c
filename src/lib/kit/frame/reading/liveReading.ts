/**
 * Reads what a screen shows about days, scales or choices that can change. The last answer stays
 * until the next one is there, together with what it answers: its headings and labels are taken from
 * that.
 */
import { liveQuery, type Journal, type LiveList, type LiveValue } from '#lib/data/journal.ts';
import { structurallyEqual } from '#lib/data/rules/structurallyEqual.ts';

export interface Answered<Question, Value> {
  readonly question: Question;
  readonly value: Value;
}

export interface LiveReading<Question, Value> extends LiveList<Answered<Question, Value>> {
  readonly answer: Answered<Question, Value> | undefined;
  /** The answer is to what is asked now. */
  readonly isCurrent: boolean;
}

interface ReadingOptions {
  /** What has to be read before anything can be asked: it fails and is retried together with this. */
  readonly after?: Pick<LiveValue<unknown>, 'failed' | 'retry'>;
  /** The last answer stays when the next read fails, too: the screen looks at `isCurrent`. */
  readonly outlivesFailure?: boolean;
}

/**
 * For a component's setup. A `ReadGate` takes the result as it is. While there is no question,
 * nothing is read and nothing shown.
 */
export const liveReading = <Question, Value>(
  ask: () => Question | undefined,
  reader: (journal: Journal, question: Question) => Promise<Value>,
  { after, outlivesFailure = false }: ReadingOptions = {},
): LiveReading<Question, Value> => {
  const live = liveQuery(async (journal): Promise<Answered<Question, Value> | undefined> => {
    const question = ask();
    return question === undefined
      ? undefined
      : { question, value: await reader(journal, question) };
  });
  const isCurrent = () => live.value !== undefined && structurallyEqual(live.value.question, ask());
  /** An earlier visit may have left the answer to another question. */
  let hasAnswered = false;
  const answer = () => {
    if (ask() === undefined) return undefined;
    if (isCurrent()) hasAnswered = true;
    // When the next read fails, figures of other days must not pass for its last result.
    else if (!hasAnswered || (live.failed && !outlivesFailure)) return undefined;
    return live.value;
  };
  const failed = () => live.failed || after?.failed === true;

  return {
    get answer() {
      return answer();
    },
    get isCurrent() {
      return isCurrent();
    },
    get rows() {
      const answered = answer();
      return answered ? [answered] : [];
    },
    get loading() {
      return !failed() && answer() === undefined;
    },
    empty: false,
    get failed() {
      return failed();
    },
    get stale() {
      return failed() && answer() !== undefined;
    },
    retry() {
      if (after?.failed) after.retry();
      if (live.failed) live.retry();
    },
  };
};
