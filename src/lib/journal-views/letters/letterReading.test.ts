import { expect, test, vi } from 'vitest';
import {
  emptyAcknowledgements,
  type Acknowledgements,
  SNOOZE_DAY_MS,
} from '#lib/data/prefs/acknowledgements.ts';
import {
  excerptLetter,
  getReadLetterIds,
  isReadyLetterSnoozed,
  lettersOnDay,
  lettersWrittenInSpan,
  listUnreadOpenedLetters,
  markLetterRead,
  pickReadyLetter,
  snoozeReadyLetter,
  sortOpenedLetters,
} from './letterReading.ts';

const TODAY = 100;
const letter = (id: string, epochDay: number, unlockEpochDay: number) => ({
  id,
  epochDay,
  unlockEpochDay,
});
const letters = [
  letter('sealed', 60, TODAY + 1),
  letter('b', 50, TODAY),
  letter('A', 50, TODAY),
  letter('younger', 70, TODAY),
  letter('old', 10, 60),
  letter('same day', 60, 60),
];
const ids = (list: readonly { readonly id: string }[]) => list.map(({ id }) => id);

test('a letter opens on its day, and the oldest unseen one greets', () => {
  expect(pickReadyLetter(letters, TODAY, new Set())?.id).toBe('A');
  expect(pickReadyLetter(letters, TODAY, new Set(['A', 'b']))?.id).toBe('younger');
  expect(pickReadyLetter(letters, TODAY + 2, new Set())).toBeUndefined();
  expect(ids(listUnreadOpenedLetters(letters, TODAY, ['A']))).toEqual([
    'old',
    'same day',
    'b',
    'younger',
  ]);
  expect(ids(sortOpenedLetters(letters, TODAY))).toEqual(['younger', 'b', 'A', 'same day', 'old']);
});

test('a day has the letters written and opened on it, each once, and no sealed one', () => {
  const moments = lettersOnDay(letters, 60, TODAY).map(({ letter: { id }, kind }) => [id, kind]);
  expect(moments).toEqual([
    ['old', 'opened'],
    ['same day', 'written'],
  ]);
  const written = lettersWrittenInSpan(letters, 50, 60, TODAY).map((moment) => moment.letter);
  expect(ids(written)).toEqual(['b', 'A', 'same day']);
});

test('what was seen is remembered, and written only when it is news', () => {
  let value: Acknowledgements = { ...emptyAcknowledgements, snoozes: { 'stock-notice': 5 } };
  const store = { read: () => value, write: vi.fn((next: Acknowledgements) => (value = next)) };
  markLetterRead('a', store);
  markLetterRead('a', store);
  expect(store.write).toHaveBeenCalledTimes(1);
  expect(getReadLetterIds(store)).toEqual(new Set(['a']));

  snoozeReadyLetter(store, 10);
  expect(value.snoozes).toEqual({ 'ready-letter': 10 + SNOOZE_DAY_MS });
  const isSnoozedAt = (now: number) => isReadyLetterSnoozed(store, now);
  expect([isSnoozedAt(9 + SNOOZE_DAY_MS), isSnoozedAt(10 + SNOOZE_DAY_MS)]).toEqual([true, false]);
});

test.each([
  ['a\n\n b ', 3, 'a b'],
  ['one two three', 9, 'one two…'],
  ['onetwothree', 6, 'onetwo…'],
  ['oneß😀two', 5, 'oneß…'],
])('%j begins, in %i characters, with %j', (text, limit, excerpt) => {
  expect(excerptLetter(text, limit)).toBe(excerpt);
});
