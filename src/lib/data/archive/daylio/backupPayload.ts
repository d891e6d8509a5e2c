/** Reads what a Daylio backup holds. A field of another kind than expected counts as missing. */
import { decodeBase64 } from '../../rules/base64.ts';
import { isPlainRecord } from '../../rules/plainRecord.ts';
import { IMPORT_LIMITS } from './formats/importLimits.ts';
import { openZip, ZipFormatError, type ZipReader } from './formats/zipReader.ts';

/**
 * The message is built as "Daylio backup" plus the problem, so a problem has to read as a
 * predicate, such as "is not a zip file".
 */
export class DaylioBackupError extends Error {
  override readonly name = 'DaylioBackupError';

  constructor(
    /** "record": the backup contradicts itself. */
    readonly kind: 'unreadable' | 'platform' | 'record',
    problem: string,
    options?: ErrorOptions,
  ) {
    super(`Daylio backup ${problem}`, options);
  }
}

const PAYLOAD = 'backup.daylio';

/**
 * Looks for the payload's name alone and unpacks nothing, so a file that passes here can still be
 * refused by openDaylioBackup. Whatever openZip throws counts as "no".
 */
export const isDaylioBackup = (bytes: Uint8Array): boolean => {
  try {
    return openZip(bytes).names.includes(PAYLOAD);
  } catch {
    return false;
  }
};

/**
 * Peels the layers off in order: ZIP, member, base64, UTF-8, JSON, object. Each has a problem text
 * of its own, so the error tells which layer gave way. The open zip is returned with the backup
 * because readMember needs it to fetch the attachments later.
 */
export const openDaylioBackup = async (bytes: Uint8Array) => {
  const zip = await orUnreadable('is not a zip file', () => openZip(bytes));
  const packed = await orUnreadable('has a damaged ZIP member', () =>
    zip.read(PAYLOAD, IMPORT_LIMITS.backupJsonBytes),
  );
  if (!packed) throw new DaylioBackupError('unreadable', `has no ${PAYLOAD} member`);
  // The inner decoder only turns the packed bytes into base64 characters. The outer one is fatal:
  // it throws a TypeError on malformed UTF-8, which orUnreadable turns into this problem. Without
  // the flag, broken notes would get through with replacement characters in them.
  const json = await orUnreadable(`holds a ${PAYLOAD} that is not base64-encoded UTF-8`, () =>
    new TextDecoder('utf-8', { fatal: true }).decode(
      decodeBase64(new TextDecoder().decode(packed)),
    ),
  );
  // What a parser says about broken text quotes it.
  const given = parseJson(json);
  // Valid JSON can also be a bare null, number or list, and readBackup needs named fields.
  if (!isPlainRecord(given)) {
    throw new DaylioBackupError('unreadable', `holds a ${PAYLOAD} that is not a JSON object`);
  }
  return { backup: readBackup(given), zip };
};

/** Sizes over a limit stay what they are: the person is told so. */
const orUnreadable = async <Result>(problem: string, read: () => Result | Promise<Result>) => {
  try {
    // The await has to be inside the try: if the promise were returned as it is, its rejection
    // would bypass the catch.
    return await read();
  } catch (cause) {
    // Three kinds of error mean damaged data: ZipFormatError, DOMException and TypeError. Anything
    // else goes on to the caller unchanged.
    const isDamage = cause instanceof ZipFormatError || cause instanceof DOMException;
    if (!isDamage && !(cause instanceof TypeError)) throw cause;
    throw new DaylioBackupError('unreadable', problem, { cause });
  }
};

const parseJson = (json: string): unknown => {
  try {
    return JSON.parse(json);
  } catch {
    // No cause is attached here, unlike in orUnreadable, or the SyntaxError would carry diary text
    // along.
    throw new DaylioBackupError('unreadable', `holds a ${PAYLOAD} that is not valid JSON`);
  }
};

/** Through it attachments are read, too. */
export const readMember = (zip: ZipReader, name: string, prefixLength?: number) =>
  orUnreadable('has a damaged ZIP member', async () => {
    // Compared with undefined so that a prefix length of 0 still counts as given.
    const bytes = prefixLength === undefined ? zip.read(name) : zip.readPrefix(name, prefixLength);
    return (await bytes)!;
  });

// Fields

type Fields = Readonly<Record<string, unknown>>;

/**
 * Strings of digits, fractions and numbers beyond 2^53 - 1 all give undefined; nothing is
 * converted or rounded.
 */
const integer = (value: unknown) => (Number.isSafeInteger(value) ? (value as number) : undefined);
const text = (value: unknown) => (typeof value === 'string' ? value : '');
const list = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);
/**
 * Elements that aren't records are dropped before reading, so the result can be shorter than the
 * list in the file.
 */
const records = <Row>(value: unknown, read: (fields: Fields) => Row) =>
  list(value).filter(isPlainRecord).map(read);
/**
 * Order and duplicates are kept, and what isn't an integer falls out: [3, "4", 5, 5] becomes [3,
 * 5, 5].
 */
const ids = (value: unknown) =>
  list(value)
    .map(integer)
    .filter((id) => id !== undefined);

/**
 * Passes the month on as the file has it; shifting it is up to the caller.
 */
const readDate = (fields: Fields) => ({
  year: integer(fields.year),
  month: integer(fields.month),
  day: integer(fields.day),
});

/**
 * A bad field costs only itself: texts become empty, lists become empty and ids become undefined,
 * so users of the result have to expect rows without an id. For an entry's moodId and a
 * milestone's assetId, 0 stands for "none given".
 */
const readBackup = (given: Fields) => ({
  platform: isPlainRecord(given.metadata) ? text(given.metadata.platform) : '',
  version: integer(given.version),
  moods: records(given.customMoods, (mood) => ({
    id: integer(mood.id),
    /** The best moods are in group 1, the worst in group 5. */
    group: integer(mood.mood_group_id),
    name: text(mood.custom_name),
  })),
  tagGroups: records(given.tag_groups, (group) => ({
    id: integer(group.id),
    name: text(group.name),
  })),
  tags: records(given.tags, (tag) => ({
    id: integer(tag.id),
    name: text(tag.name),
    groupId: integer(tag.id_tag_group),
  })),
  scales: records(given.scales, (scale) => ({
    id: integer(scale.id),
    name: text(scale.name),
    /** From the low end to the high one. */
    values: records(isPlainRecord(scale.text_scale) && scale.text_scale.values, (value) => ({
      id: integer(value.id),
      text: text(value.value),
    })),
  })),
  entries: records(given.dayEntries, (entry) => {
    // A stored month of 1 is February and leaves as 2. A missing month stays undefined, since
    // adding 1 to it would give NaN.
    const date = readDate(entry);
    return {
      id: integer(entry.id),
      // Here January is 0, but not in a milestone.
      date: { ...date, month: date.month === undefined ? undefined : date.month + 1 },
      hour: integer(entry.hour) ?? 0,
      minute: integer(entry.minute) ?? 0,
      moodId: integer(entry.mood) ?? 0,
      noteTitle: text(entry.note_title),
      note: text(entry.note),
      tagIds: ids(entry.tags),
      scaleValues: records(entry.scaleValues, (value) => ({
        scaleId: integer(value.id_scale),
        valueId: integer(value.id_text_scale_value),
      })),
      assetIds: ids(entry.assets),
      isFavourite: entry.isFavorite === true,
    };
  }),
  milestones: records(given.milestones, (milestone) => ({
    id: integer(milestone.id),
    name: text(milestone.name),
    date: readDate(milestone),
    note: text(milestone.note),
    isAnniversary: milestone.isAnniversary === true,
    assetId: integer(milestone.assetId) ?? 0,
  })),
  assets: records(given.assets, (asset) => ({
    id: integer(asset.id),
    checksum: text(asset.checksum),
    isAudio: asset.type === 2,
    sourceName: readSourceName(text(asset.android_metadata)),
  })),
  /** How many there are of what the journal has no place for. */
  leftBehind: {
    goals: records(given.goals, Object).length,
    statistics: [given.goalSuccessWeeks, given.goalEntries].flatMap((one) => records(one, Object))
      .length,
    achievements: records(given.achievements, Object).length,
    preferences: records(given.prefs, Object).length,
    reminders: records(given.reminders, Object).length,
    templates: records(given.writingTemplates, Object).length,
  },
  hasIcons: integer(given.moodIconsPackId) !== undefined,
});

/**
 * Derived from what readBackup returns, so a field changed there changes these types with it.
 */
export type DaylioBackup = ReturnType<typeof readBackup>;
export type DaylioAsset = DaylioBackup['assets'][number];

/**
 * The metadata is a JSON text held as a string inside the backup's own JSON, hence the second
 * parse. Missing or broken metadata only costs the asset its name, never the import.
 */
const readSourceName = (metadata: string): string => {
  try {
    const read = JSON.parse(metadata) as unknown;
    return isPlainRecord(read) ? text(read.Name) : '';
  } catch {
    return '';
  }
};
