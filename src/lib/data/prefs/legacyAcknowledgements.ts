/** Older builds kept acknowledgements in local storage; this moves them into the journal, once. */
import {
  sanitizeAcknowledgements,
  withoutExpiredSnoozes,
  type Acknowledgements,
} from './acknowledgements.ts';

const READ_LETTERS = 'tavelind-read-letter-ids';
const GREETED_LETTERS = 'tavelind-greeted-letter-ids';
const HAS_ENTRIES = 'tavelind-has-entries';
const TILE_SNOOZE = 'tavelind-tile-snooze-';

const noticesByKey: Readonly<Record<string, string>> = {
  letter_tile_snooze_until: 'ready-letter',
  'tavelind-stock-notice-snooze-until': 'stock-notice',
  stock_notice_snooze_until: 'stock-notice',
};

const noticeOf = (key: string) => noticesByKey[key] ?? key.slice(TILE_SNOOZE.length);

export const legacyAcknowledgementKeys = (storage: Storage): string[] =>
  Array.from({ length: storage.length }, (_, index) => storage.key(index) ?? '').filter(
    (key) =>
      [READ_LETTERS, GREETED_LETTERS, HAS_ENTRIES].includes(key) ||
      Object.hasOwn(noticesByKey, key) ||
      key.startsWith(TILE_SNOOZE),
  );

const readList = (text: string | null): unknown[] => {
  try {
    const list: unknown = JSON.parse(text ?? '[]');
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
};

export const mergeLegacyAcknowledgements = (
  value: Acknowledgements,
  storage: Pick<Storage, 'getItem'>,
  keys: readonly string[],
  now: number,
): Acknowledgements => {
  const lists: Record<string, unknown[]> = { [READ_LETTERS]: [], [GREETED_LETTERS]: [] };
  const snoozes: Record<string, number> = {};
  let { hasEntries } = value;

  for (const key of keys) {
    const text = storage.getItem(key);
    if (key in lists) lists[key] = readList(text);
    else if (key === HAS_ENTRIES) hasEntries ??= text === '1' ? true : text === '0' ? false : null;
    else {
      const until = Number(text || Number.NaN);
      const notice = noticeOf(key);
      const known = Object.hasOwn(value.snoozes, notice);
      if (Number.isFinite(until) && until > now && !known) snoozes[notice] = until;
    }
  }
  return sanitizeAcknowledgements({
    snoozes: { ...snoozes, ...value.snoozes },
    readLetterIds: [...value.readLetterIds, ...lists[READ_LETTERS]],
    greetedLetterIds: [...value.greetedLetterIds, ...lists[GREETED_LETTERS]],
    hasEntries,
  });
};

/** True when it saved something; the old keys go only after that. */
export const moveLegacyAcknowledgements = async (
  storage: Storage | undefined,
  value: Acknowledgements,
  save: (value: Acknowledgements) => Promise<void> | void,
  now = Date.now(),
): Promise<boolean> => {
  let keys: string[];
  try {
    keys = storage ? legacyAcknowledgementKeys(storage) : [];
    const pruned = withoutExpiredSnoozes(value, now);
    if (keys.length === 0 && pruned === value) return false;
    await save(
      storage && keys.length > 0 ? mergeLegacyAcknowledgements(pruned, storage, keys, now) : pruned,
    );
  } catch (error) {
    console.error('Could not move the acknowledgements into the journal', error);
    return false;
  }
  for (const key of keys) {
    try {
      storage?.removeItem(key);
    } catch {
      // It is merged again at the next open, which changes nothing.
    }
  }
  return true;
};
