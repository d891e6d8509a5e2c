/** Which letters to the future self may be read, which have been, and to which days they belong. */
import {
  isNoticeSnoozed,
  snoozeNotice,
  withLetterGreeted,
  withLetterRead,
  type AcknowledgementStore,
  type Acknowledgements,
} from '#lib/data/prefs/acknowledgements.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { LetterSeal } from '#lib/data/transition/letters.ts';

/** How many letters are read for a look back. */
export const LETTERS_READ_LIMIT = 200;
export const LETTER_EXCERPT_LIMIT = 200;

const READY_LETTER = 'ready-letter';

type Reading = Pick<AcknowledgementStore, 'read'>;

export interface LetterMoment<Letter extends LetterSeal = LetterSeal> {
  readonly letter: Letter;
  /** What happened to the letter on that day. */
  readonly kind: 'written' | 'opened';
}

/** On its unlock day a letter is open. */
export const isLetterSealed = (letter: Pick<LetterSeal, 'unlockEpochDay'>, today: EpochDay) =>
  letter.unlockEpochDay > today;

const openLetters = <Letter extends LetterSeal>(letters: readonly Letter[], today: EpochDay) =>
  letters.filter((letter) => !isLetterSealed(letter, today));

const byWritten = (a: LetterSeal, b: LetterSeal) => a.epochDay - b.epochDay;
const byUnlocked = (a: LetterSeal, b: LetterSeal) => a.unlockEpochDay - b.unlockEpochDay;

// What the person has seen

export const getReadLetterIds = (store: Reading) => new Set(store.read().readLetterIds);
export const getGreetedLetterIds = (store: Reading) => new Set(store.read().greetedLetterIds);

const markWith =
  (mark: (value: Acknowledgements, id: string) => Acknowledgements) =>
  (id: string, store: AcknowledgementStore) => {
    const before = store.read();
    const after = mark(before, id);
    if (after !== before) store.write(after);
  };

export const markLetterRead = markWith(withLetterRead);
/** The person has put away what greeted them on the day when it opened. */
export const markLetterGreeted = markWith(withLetterGreeted);

export const isReadyLetterSnoozed = (store: Reading, now = Date.now()) =>
  isNoticeSnoozed(READY_LETTER, store, now);

/** For a day. */
export const snoozeReadyLetter = (store: AcknowledgementStore, now = Date.now()) =>
  snoozeNotice(READY_LETTER, store, now);

// Which letters to show

/** The letter that opens today and isn't to be skipped, the oldest first. */
export const pickReadyLetter = <Letter extends LetterSeal>(
  letters: readonly Letter[],
  today: EpochDay,
  skipped: ReadonlySet<string>,
): Letter | undefined =>
  letters
    .filter(({ id, unlockEpochDay }) => unlockEpochDay === today && !skipped.has(id))
    .sort((a, b) => byWritten(a, b) || a.id.localeCompare(b.id))
    .at(0);

export const listUnreadOpenedLetters = <Letter extends LetterSeal>(
  letters: readonly Letter[],
  today: EpochDay,
  readIds: Iterable<string>,
): Letter[] => {
  const read = new Set(readIds);
  return openLetters(letters, today)
    .filter(({ id }) => !read.has(id))
    .sort((a, b) => byUnlocked(a, b) || byWritten(a, b));
};

/** Newest first. */
export const sortOpenedLetters = <Letter extends LetterSeal>(
  letters: readonly Letter[],
  today: EpochDay,
): Letter[] =>
  openLetters(letters, today).sort(
    (a, b) => byUnlocked(b, a) || byWritten(b, a) || (a.id < b.id ? 1 : -1),
  );

export const lettersOnDay = <Letter extends LetterSeal>(
  letters: readonly Letter[],
  day: EpochDay,
  today: EpochDay,
): LetterMoment<Letter>[] =>
  openLetters(letters, today)
    .filter(({ epochDay, unlockEpochDay }) => epochDay === day || unlockEpochDay === day)
    .sort(byWritten)
    .map((letter) => ({ letter, kind: letter.epochDay === day ? 'written' : 'opened' }));

export const lettersWrittenInSpan = <Letter extends LetterSeal>(
  letters: readonly Letter[],
  first: EpochDay,
  last: EpochDay,
  today: EpochDay,
): LetterMoment<Letter>[] =>
  openLetters(letters, today)
    .filter(({ epochDay }) => epochDay >= first && epochDay <= last)
    .sort(byWritten)
    .map((letter) => ({ letter, kind: 'written' }));

// How they are shown

/** How a letter begins, in one line that ends with a whole word. */
export const excerptLetter = (text: string, limit = LETTER_EXCERPT_LIMIT): string => {
  const line = text.replace(/\s+/g, ' ').trim();
  if (line.length <= limit) return line;
  // Half of an emoji can't be drawn.
  const beginning = line.slice(0, limit).replace(/[\uD800-\uDBFF]$/, '');
  const lastSpace = beginning.lastIndexOf(' ');
  return `${lastSpace > 0 ? beginning.slice(0, lastSpace) : beginning}…`;
};

/** Stands under a letter. */
export const msgWrittenOn = (date: string) =>
  LOCALE === 'pl' ? `Napisano ${date}` : `Written ${date}`;
