/** Turns a Daylio backup into records of the journal, and says beforehand what would be added. */
import {
  epochDayOfYmd,
  isValidEpochDay,
  timestampOfDayAndTime,
  type EpochDay,
} from '../../rules/epochDay.ts';
import { foldText } from '../../rules/foldText.ts';
import { nameBasedUuid } from '../../tables/recordIdentity.ts';
import { makeAttachmentImport, type ImportedAttachment } from './attachments.ts';
import { DaylioBackupError, openDaylioBackup, type DaylioBackup } from './backupPayload.ts';
import { entryIdentity, joinNote, makeEntryIds } from './entryIdentity.ts';
import { makeTagImport } from './importedTags.ts';
import { assertWithinLimit, IMPORT_LIMITS } from './formats/importLimits.ts';
import { toPlainNote } from './formats/plainNote.ts';
import type { ArchiveJournal } from '../archiveSections.ts';
import type { JournalHere } from './journalHere.ts';

/**
 * Holds both what the person is shown and what a commit writes. The counts speak of what is new,
 * while the rows under `journal` may include records that are here already.
 */
export interface DaylioBackupPreview {
  /**
   * Can be lower than the number of rows in `journal.entries`: an entry that is here already gets
   * a row when the backup has attachments for it that are new.
   */
  readonly entryCount: number;
  readonly milestoneCount: number;
  readonly matchedTagCount: number;
  readonly newTagCount: number;
  readonly dimensionCount: number;
  readonly photoCount: number;
  readonly audioCount: number;
  readonly moods: readonly MappedMood[];
  /** While there are any, nothing can be imported. */
  readonly unmappedMoods: readonly MappedMood[];
  readonly leftBehind: readonly LeftBehind[];
  /** Where the backup is of another version than this reader was made for. */
  readonly unexpectedVersion: number | null;
  readonly journal: Pick<ArchiveJournal, 'dimensions' | 'tagGroups' | 'entries' | 'milestones'>;
  /**
   * Only files that are neither here nor deleted earlier. Their full bytes are not read for the
   * preview; each is fetched through its `read`.
   */
  readonly attachments: readonly ImportedAttachment[];
}

export interface MappedMood {
  /** Only moods that the person has named have one. */
  readonly name: string | null;
  /**
   * From 1 to 5, or null where the diary's mood group lies outside its five.
   */
  readonly mood: number | null;
}

/**
 * Kinds whose count is 0 don't appear at all.
 */
export interface LeftBehind {
  readonly kind:
    | keyof DaylioBackup['leftBehind']
    | 'scales'
    | 'anniversaries'
    | 'days'
    | 'icons'
    | 'unnamed'
    | 'assets';
  /** None for what isn't counted. */
  readonly count?: number;
}

/**
 * A backup that names no version is taken to be of this one.
 */
const KNOWN_VERSION = 15;

/**
 * Writes nothing. Tags, moods and scales are mapped first, since entries refer to them by the
 * diary's ids. Any contradiction throws, so there is no preview of a part of a backup.
 */
export const previewDaylioBackup = async (
  bytes: Uint8Array,
  here: JournalHere,
): Promise<DaylioBackupPreview> => {
  const { backup, zip } = await openDaylioBackup(bytes);
  if (backup.platform !== 'android') {
    const platform = backup.platform || 'an unnamed platform';
    const problem = `came from ${platform}, and this app reads Android backups only`;
    throw new DaylioBackupError('platform', problem);
  }

  // Entries and milestones share this one, so a file that is left out counts once, even if both
  // name it.
  const attachments = makeAttachmentImport(backup.assets, zip);
  const moods = mapMoods(backup);
  const tags = await mapTags(backup, here);
  const scales = await mapScales(backup, here);
  const entries = await mapEntries(backup, here, { moods, tags, scales, attachments });
  const milestones = await mapMilestones(backup, here, attachments);

  const found = [...entries.attachments, ...milestones.attachments];
  const countOf = (kind: ImportedAttachment['kind']) =>
    found.filter((one) => one.kind === kind).length;
  // Built after entries and milestones are mapped, because the count of left-out assets grows
  // while they look for their files. The order of the keys is the order in which the person sees
  // them. Icons can't be counted: `undefined` passes the filter below and lists them without a
  // number, while 0 drops them.
  const counted = {
    scales: scales.unreadableCount,
    anniversaries: milestones.anniversaryCount,
    ...backup.leftBehind,
    icons: backup.hasIcons ? undefined : 0,
    days: entries.outOfRangeCount + milestones.outOfRangeCount,
    unnamed: tags.unnamedCount + milestones.unnamedCount,
    assets: attachments.leftOutCount(),
  };
  const mapped = [...moods.values()];
  const { version = KNOWN_VERSION } = backup;
  return {
    entryCount: entries.newCount,
    milestoneCount: milestones.rows.length,
    ...tags.counts,
    dimensionCount: scales.newCount,
    photoCount: countOf('photo'),
    audioCount: countOf('audio'),
    moods: mapped,
    unmappedMoods: mapped.filter(({ mood }) => mood === null),
    leftBehind: Object.entries(counted)
      .filter(([, count]) => count !== 0)
      .map(([kind, count]) => ({ kind: kind as LeftBehind['kind'], count })),
    unexpectedVersion: version === KNOWN_VERSION ? null : version,
    journal: {
      dimensions: scales.rows,
      tagGroups: tags.groups,
      entries: entries.rows,
      milestones: milestones.rows,
    },
    attachments: found,
  };
};

const contradiction = (problem: string) => new DaylioBackupError('record', problem);

// Words

const mapMoods = ({ moods }: DaylioBackup) =>
  new Map(
    moods
      .filter(({ id }) => id !== undefined)
      .map(({ id, group = 0, name }): [number, MappedMood] => {
        // The diary's groups run from best to worst and the journal's scale the other way: group 1
        // becomes 5, group 5 becomes 1. A missing group counts as 0 and gives null, which blocks
        // the import later on.
        const mood = group >= 1 && group <= 5 ? 6 - group : null;
        return [id!, { name: name.trim() || null, mood }];
      }),
  );

/**
 * Gives two views of the tags: `ids` lead to the journal's tags, and `names` help to tell entries
 * of the same minute apart.
 */
const mapTags = async ({ tags, tagGroups }: DaylioBackup, here: JournalHere) => {
  const groupNames = new Map(tagGroups.map(({ id, name }) => [id, name]));
  const imported = makeTagImport(here);
  /** Nothing for tags that are left out. */
  const ids = new Map<number, string | undefined>();
  // Trimmed names by the diary's ids. Tags without a name are missing here, though they have a key
  // in `ids`.
  const names = new Map<number, string>();
  let unnamedCount = 0;
  for (const { id, name, groupId = -1 } of tags) {
    if (id === undefined) continue;
    // Looked up only when asked for, so a missing group is an error only where the tag import
    // needs the group's name. A negative id means no group.
    const findGroupName = () => {
      if (groupId < 0 || groupNames.has(groupId)) return groupNames.get(groupId);
      throw contradiction(
        `tag ${id} names tag group ${groupId}, which the backup has no group for`,
      );
    };
    if (name.trim() === '') unnamedCount += 1;
    else names.set(id, name.trim());
    // An unnamed tag gets its key all the same, with no value. Entries that name it then lose just
    // this tag, instead of being refused for naming an unknown one.
    ids.set(id, name.trim() ? await imported.idFor(name, findGroupName) : undefined);
  }
  // Counts and groups are taken after the loop, when every tag has passed through the import.
  return { ids, names, unnamedCount, counts: imported.counts(), groups: imported.groups() };
};

interface MappedScale {
  readonly key: string;
  /** From the diary's ids of the values to their places on the scale. */
  readonly places: ReadonlyMap<number | undefined, number>;
}

/**
 * A scale needs a name and at least two values that all have ids. Others are counted as left
 * behind, and the values that entries hold for them are dropped.
 */
const mapScales = async ({ scales }: DaylioBackup, here: JournalHere) => {
  const mapped = new Map<number | undefined, MappedScale>();
  const rows = new Map<string, ArchiveJournal['dimensions'][number]>();
  let unreadableCount = 0;
  for (const { id, name, values } of scales) {
    if (id === undefined) continue;
    const isReadable = values.length >= 2 && values.every((value) => value.id !== undefined);
    if (name.trim() === '' || !isReadable) {
      unreadableCount += 1;
      continue;
    }
    // Made from the folded name, so a later import of the same scale finds the one that is already
    // here.
    const key = await nameBasedUuid(['daylio-scale', foldText(name)]);
    // Two scales of one name are refused while the scale is new. Where the journal has it already,
    // both lead to the same key.
    if (rows.has(key) && !here.has('gender_dimension', key)) {
      throw contradiction(`repeats scale ${id}`);
    }
    // Places count from 1 in the order of the backup: of three values with ids 70, 71 and 72, the
    // last gets place 3, which is also the row's `max`.
    mapped.set(id, { key, places: new Map(values.map((value, index) => [value.id, index + 1])) });
    // One that is here already goes along, since entries may only name what comes with them.
    rows.set(key, {
      key,
      name,
      low: values[0].text || '1',
      high: values.at(-1)!.text || String(values.length),
      min: 1,
      max: values.length,
      builtIn: false,
      hidden: false,
    });
  }
  // The rows include scales that are here already, so their number can't serve as the count.
  const newCount = [...rows.keys()].filter((key) => !here.has('gender_dimension', key)).length;
  return { mapped, rows: [...rows.values()], newCount, unreadableCount };
};

// Records

type Attachments = ReturnType<typeof makeAttachmentImport>;

interface Words {
  readonly moods: ReturnType<typeof mapMoods>;
  readonly tags: Awaited<ReturnType<typeof mapTags>>;
  readonly scales: Awaited<ReturnType<typeof mapScales>>;
  readonly attachments: Attachments;
}

const photoRow = ({ id, fileName }: ImportedAttachment) => ({
  id,
  fileName,
  starred: false,
  epochDayOverride: null,
});

/**
 * Goes through each entry in a fixed order: check its references, find its identity, skip what is
 * known or deleted, and only then collect its files. The checks come before the range of days, so
 * a contradiction stops the import even in an entry that would be left out.
 */
const mapEntries = async (
  backup: DaylioBackup,
  here: JournalHere,
  { moods, tags, scales, attachments }: Words,
) => {
  const rows: ArchiveJournal['entries'][number][] = [];
  const allFound: ImportedAttachment[] = [];
  // An entry that is here counts as present, even if a deletion of its id is also on record.
  const wasDeleted = (id: string) => !here.has('entry', id) && here.wasDeleted('entry', id);
  const chooseId = makeEntryIds((id) => here.has('entry', id) || wasDeleted(id));
  let newCount = 0;
  let outOfRangeCount = 0;
  for (const entry of backup.entries) {
    const name = entry.id === undefined ? 'an entry with no id' : `entry ${entry.id}`;
    const epochDay = readDay(entry.date, name);
    // Three outcomes: null for an entry without a mood, or whose mood has no place on the scale; a
    // number for a mapped mood; and undefined where the backup has no such mood, which is an
    // error.
    const mood = entry.moodId > 0 ? moods.get(entry.moodId)?.mood : null;
    if (mood === undefined) {
      throw contradiction(
        `${name} names mood ${entry.moodId}, which the backup has no mood row for`,
      );
    }
    const noteParts = [entry.noteTitle, entry.note];
    // Measured on the raw text, before any markup is converted, so an oversized note is never
    // parsed.
    for (const { length } of noteParts) {
      assertWithinLimit('characters of a note', length, IMPORT_LIMITS.fieldChars);
    }
    const note = joinNote(noteParts.map(toPlainNote));
    const unknownTag = entry.tagIds.find((id) => !tags.ids.has(id));
    if (unknownTag !== undefined) {
      throw contradiction(`${name} names tag ${unknownTag}, which the backup has no tag row for`);
    }
    if (!isValidEpochDay(epochDay)) {
      outOfRangeCount += 1;
      continue;
    }

    // Hour 7 and minute 5 become "07:05". The text goes into the identity as well as the
    // timestamp, so changing its form would make known entries look new.
    const time = [entry.hour, entry.minute].map((part) => String(part).padStart(2, '0')).join(':');
    // Day, time, mood and note can be the same for several entries. The names of the tags and the
    // ids of the assets then help to choose among them; names, because a CSV import knows no ids
    // of tags.
    const uuid = await chooseId(
      await entryIdentity({ epochDay, time, mood, noteParts }),
      entry.tagIds.flatMap((id) => tags.names.get(id) ?? []),
      entry.assetIds,
    );
    if (uuid === undefined || wasDeleted(uuid)) continue;
    const isHere = here.has('entry', uuid);

    const attached: ImportedAttachment[] = [];
    // An asset named twice by an entry is attached once.
    for (const assetId of new Set(entry.assetIds)) {
      const attachment = await attachments.find(assetId, { id: uuid, name, epochDay });
      if (attachment) attached.push(attachment);
    }
    // `attached` is all that the entry has in the backup, `found` only what the journal lacks.
    // Both are needed: the first tells whether the entry ever held anything, the second what to
    // add.
    const found = attached.filter((attachment) => !isKnown(here, attachment));
    // The diary's CSV brought the entry, but not its photos.
    if (isHere && found.length === 0) continue;
    // Judged by the ids in the backup, so an entry whose only tag has no name isn't bare.
    const isBare = !entry.moodId && !note && entry.tagIds.length === 0;
    if (isBare && attached.length === 0) {
      throw contradiction(`${name} has no mood, tags, note or attachment`);
    }
    // The person has deleted all photos of this entry, which held nothing else.
    if (isBare && found.length === 0) continue;
    // Counted after the last reason to skip, and not for entries that only gain attachments.
    if (!isHere) newCount += 1;

    // Unnamed tags fall out here. Two tags of the diary may lead to one tag of the journal, so the
    // row below removes repeats.
    const tagIds = entry.tagIds.map((id) => tags.ids.get(id)).filter((id) => id !== undefined);
    allFound.push(...found);
    rows.push({
      uuid,
      epochDay,
      timestamp: timestampOfDayAndTime(epochDay, time),
      mood,
      note,
      dims: readScaleValues(entry.scaleValues, scales.mapped),
      tags: [...new Set(tagIds)],
      photos: found.filter(({ kind }) => kind === 'photo').map(photoRow),
      recordings: found
        .filter(({ kind }) => kind === 'audio')
        .map(({ id, fileName }) => ({ id, fileName })),
      starred: entry.isFavourite,
      presentationId: null,
    });
  }
  return { rows, attachments: allFound, newCount, outOfRangeCount };
};

/**
 * A deleted file counts as known, so it doesn't come back with the next import.
 */
const isKnown = (here: JournalHere, { kind, id }: ImportedAttachment) => {
  const table = kind === 'photo' ? 'photo' : 'voice_recording';
  return here.has(table, id) || here.wasDeleted(table, id);
};

const readScaleValues = (
  values: DaylioBackup['entries'][number]['scaleValues'],
  scales: ReadonlyMap<number | undefined, MappedScale>,
) =>
  Object.fromEntries(
    values.flatMap(({ scaleId, valueId }) => {
      // Values of a scale that was left behind, or with an unknown id, are passed over without an
      // error. A place is defined only where its scale was found, so the key can be read then.
      const scale = scales.get(scaleId);
      const place = scale?.places.get(valueId);
      return place === undefined ? [] : [[scale!.key, place]];
    }),
  );

/**
 * Unlike entries, milestones that are here already are skipped whole, even if the backup has a
 * photo that they lack.
 */
const mapMilestones = async (backup: DaylioBackup, here: JournalHere, attachments: Attachments) => {
  const rows = new Map<string, ArchiveJournal['milestones'][number]>();
  const allFound: ImportedAttachment[] = [];
  const count = { unnamedCount: 0, anniversaryCount: 0, outOfRangeCount: 0 };
  for (const milestone of backup.milestones) {
    const name =
      milestone.id === undefined ? 'a milestone with no id' : `milestone ${milestone.id}`;
    if (milestone.name.trim() === '') {
      count.unnamedCount += 1;
      continue;
    }
    const epochDay = readDay(milestone.date, name);
    if (!isValidEpochDay(epochDay)) {
      count.outOfRangeCount += 1;
      continue;
    }
    // The milestone is imported all the same; only its being an anniversary stays behind. Counted
    // before known milestones are skipped, so a repeated import reports it again.
    if (milestone.isAnniversary) count.anniversaryCount += 1;

    // Name and day make the identity, so renaming or moving a milestone in the diary makes it a
    // new one here.
    const id = await nameBasedUuid(['daylio-milestone', milestone.name, epochDay]);
    if (rows.has(id)) throw contradiction(`repeats ${name}`);
    if (here.has('milestone', id) || here.wasDeleted('milestone', id)) continue;
    // Only photos are accepted: a recording named here is counted among the assets left out, and
    // the milestone comes without it.
    const photo =
      milestone.assetId > 0
        ? await attachments.find(milestone.assetId, { id, name, epochDay }, ['photo'])
        : undefined;
    if (photo) allFound.push(photo);
    rows.set(id, {
      id,
      name: milestone.name,
      epochDay,
      description: milestone.note,
      templateKey: null,
      photo: photo ? photoRow(photo) : null,
    });
  }
  return { rows: [...rows.values()], attachments: allFound, ...count };
};

/** The journal may not reach as far back as the day lies. */
const readDay = (
  { year, month, day }: DaylioBackup['milestones'][number]['date'],
  name: string,
) => {
  const isWhole = year !== undefined && month !== undefined && day !== undefined;
  // Years below 100 count as unreadable, as do days that their month doesn't have.
  const epochDay: EpochDay | undefined =
    isWhole && year >= 100 ? epochDayOfYmd(year, month, day) : undefined;
  if (epochDay === undefined) throw contradiction(`${name} has no readable date`);
  return epochDay;
};
