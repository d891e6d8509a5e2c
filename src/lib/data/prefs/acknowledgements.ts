/** What the person has seen or put off: letters read, notices snoozed. */
import { isPlainRecord } from '../rules/plainRecord.ts';

export interface Acknowledgements {
  /** Until when each notice is put off, in milliseconds. */
  readonly snoozes: Readonly<Record<string, number>>;
  readonly readLetterIds: readonly string[];
  readonly greetedLetterIds: readonly string[];
  /** Null while nobody has looked. */
  readonly hasEntries: boolean | null;
}

export const SNOOZE_DAY_MS = 24 * 60 * 60 * 1000;

export const emptyAcknowledgements: Acknowledgements = {
  snoozes: {},
  readLetterIds: [],
  greetedLetterIds: [],
  hasEntries: null,
};

const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/i;

const cleanUuidList = (value: unknown): string[] =>
  Array.isArray(value)
    ? [...new Set(value.filter((id): id is string => typeof id === 'string' && UUID.test(id)))]
    : [];

const keepSnoozes = (snoozes: unknown, keep: (until: number) => boolean) =>
  Object.fromEntries(
    Object.entries(isPlainRecord(snoozes) ? snoozes : {}).filter(
      (entry): entry is [string, number] => Number.isFinite(entry[1]) && keep(entry[1] as number),
    ),
  );

export const sanitizeAcknowledgements = (value: unknown): Acknowledgements => {
  const record = isPlainRecord(value) ? value : {};
  return {
    snoozes: keepSnoozes(record.snoozes, () => true),
    readLetterIds: cleanUuidList(record.readLetterIds),
    greetedLetterIds: cleanUuidList(record.greetedLetterIds),
    hasEntries: typeof record.hasEntries === 'boolean' ? record.hasEntries : null,
  };
};

export const isSnoozed = ({ snoozes }: Acknowledgements, notice: string, now = Date.now()) =>
  Object.hasOwn(snoozes, notice) && snoozes[notice] > now;

export const withoutExpiredSnoozes = (value: Acknowledgements, now: number): Acknowledgements => {
  const snoozes = keepSnoozes(value.snoozes, (until) => until > now);
  const same = Object.keys(snoozes).length === Object.keys(value.snoozes).length;
  return same ? value : { ...value, snoozes };
};

export const withSnooze = (value: Acknowledgements, notice: string, until: number, now: number) => {
  const { snoozes } = withoutExpiredSnoozes(value, now);
  return { ...value, snoozes: { ...snoozes, [notice]: until } };
};

const withId =
  (list: 'readLetterIds' | 'greetedLetterIds') => (value: Acknowledgements, id: string) =>
    value[list].includes(id) ? value : { ...value, [list]: [...value[list], id] };

export const withLetterRead = withId('readLetterIds');
export const withLetterGreeted = withId('greetedLetterIds');

export const withHasEntries = (value: Acknowledgements, hasEntries: boolean) =>
  value.hasEntries === hasEntries ? value : { ...value, hasEntries };

export interface AcknowledgementStore {
  read(): Acknowledgements;
  write(value: Acknowledgements): void;
}

export const isNoticeSnoozed = (
  notice: string,
  store: Pick<AcknowledgementStore, 'read'>,
  now = Date.now(),
) => isSnoozed(store.read(), notice, now);

export const snoozeNotice = (
  notice: string,
  store: AcknowledgementStore,
  now = Date.now(),
  days = 1,
) => store.write(withSnooze(store.read(), notice, now + days * SNOOZE_DAY_MS, now));
