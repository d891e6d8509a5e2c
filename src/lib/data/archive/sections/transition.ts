/** Milestones, tryouts, the roadmap, letters, eras, papers, and the voice. */
import { DOCUMENT_TARGET_KINDS } from '../../transition/documents.ts';
import { STAMP } from '../../tables/recordIdentity.ts';
import { INSTITUTION_CHANGE_STATUSES, type RoadmapGoalStatus } from '../../transition/roadmap.ts';
import {
  normalizeArchivedRoadmapCheck,
  ROADMAP_CATEGORY_TRACKS,
} from '../../transition/roadmapCatalogue.ts';
import { RETIRED_TRYOUT_KINDS, TRYOUT_KINDS } from '../../transition/tryouts.ts';
import { isValidPitchTrack } from '../../voice/track.ts';
import {
  column,
  columnOr,
  fixed,
  link,
  maybe,
  rowOf,
  rowsOf,
  uuid,
  uuidLink,
  type Field,
} from '../rows/fields.ts';
import { loadRowFates } from '../rows/rowFates.ts';
import { tableSection } from '../rows/tableSection.ts';
import {
  epochDay,
  nonBlankText,
  number,
  oneOf,
  optional,
  orNull,
  text,
  timestamp,
  trueOrFalse,
  wholeNumber,
} from '../rows/valueKinds.ts';
import { photoFields } from './entries.ts';

/**
 * Shared by the photos of tryouts and by progressPhotos, so a change here alters the rows of both.
 * In a backup the file goes by fileName, while the database keeps it in file_path.
 */
const datedPhoto = {
  id: uuid,
  epochDay: column('epoch_day', epochDay),
  fileName: column('file_path', text),
};

/** Only said where the person doesn't want to celebrate. */
const celebrate: Field<false | undefined> = {
  accepts: optional((value): value is false => value === false),
  select: 'celebrate',
  // Only a stored 0 is told, as false; for other values the field is left undefined. Writing turns
  // this round: false becomes 0 and a missing field becomes 1, so a backup without the field gives
  // a milestone that is celebrated.
  read: (stored) => (stored === 0 ? false : undefined),
  columns: [{ name: 'celebrate', write: (value) => (value === false ? 0 : 1) }],
};

/**
 * Tryouts and procedures come first because tryoutId and procedureId point to rows of those
 * tables. A milestone has one photo, not a list; the order puts the photo that was updated last in
 * front and settles ties by uuid. Rows may lack the fields under maybe, and a missing description
 * counts as an empty text.
 */
export const milestones = tableSection({
  after: ['tryouts', 'procedures'],
  table: 'milestone',
  orderBy: 'epoch_day',
  fields: {
    id: uuid,
    name: column('name', text),
    epochDay: column('epoch_day', epochDay),
    description: columnOr('description', text, ''),
    templateKey: column('template_key', orNull(text)),
    roadmapGoalKey: maybe(column('roadmap_goal_key', orNull(text))),
    procedureId: uuidLink('procedure_uuid', 'procedure'),
    tryoutId: uuidLink('tryout_uuid', 'tryout'),
    celebrate,
    photo: maybe(
      rowOf({
        table: 'photo',
        owner: { table: 'milestone', column: 'milestone_id', isFixed: true },
        orderBy: 'updated_at DESC, uuid',
        fields: photoFields,
      }),
    ),
  },
});

export const documents = tableSection({
  table: 'document',
  orderBy: 'epoch_day',
  fields: {
    id: uuid,
    epochDay: column('epoch_day', epochDay),
    title: column('title', text),
    fileName: column('file_path', text),
    targetKind: maybe(column('target_kind', orNull(oneOf(DOCUMENT_TARGET_KINDS)))),
    targetId: maybe(column('target_id', orNull(text))),
  },
  // A target needs both its kind and its id, or neither. The loose comparison treats null and
  // undefined alike: a null kind with a missing id gives true === true and agrees, while a kind
  // without an id gives false === true and doesn't.
  agree: ({ targetKind, targetId }) => (targetKind == null) === (targetId == null),
});

/**
 * Retired kinds are accepted here on purpose. validateArchiveJournal has to read such rows before
 * it can take them out together with their feelings and the links of milestones; with TRYOUT_KINDS
 * alone, one old row would make the whole backup unreadable.
 */
export const tryouts = tableSection({
  table: 'tryout',
  orderBy: 'start_epoch_day',
  fields: {
    id: uuid,
    kind: column('kind', oneOf([...TRYOUT_KINDS, ...RETIRED_TRYOUT_KINDS])),
    label: column('label', text),
    description: column('description', orNull(text)),
    startEpochDay: column('start_epoch_day', epochDay),
    endEpochDay: column('end_epoch_day', orNull(epochDay)),
    photos: rowsOf({
      table: 'tryout_photo',
      owner: { table: 'tryout', column: 'tryout_id' },
      orderBy: 'epoch_day',
      fields: datedPhoto,
    }),
  },
});

/**
 * Each feeling belongs to a tryout, so tryouts are handled first and tryoutId has to be a text.
 * Older rows that name a milestone instead of a tryout are dropped by the journal's validation
 * before this rule is applied to them.
 */
export const feltSenseEntries = tableSection({
  after: ['tryouts'],
  table: 'felt_sense',
  owner: { table: 'tryout', field: 'tryoutId' },
  orderBy: 'epoch_day',
  fields: {
    id: uuid,
    tryoutId: link('tryout_id', 'tryout', text),
    epochDay: column('epoch_day', epochDay),
    mood: column('mood', wholeNumber(1, 5)),
    note: column('note', orNull(text)),
  },
});

/**
 * The same fields as a tryout's photo plus the pose, but in a section of its own, as these photos
 * have no owner.
 */
export const progressPhotos = tableSection({
  table: 'progress_photo',
  orderBy: 'epoch_day',
  fields: { ...datedPhoto, pose: column('pose', text) },
});

/** Only said of steps that the person hid. */
const hidden: Field<boolean | undefined> = {
  accepts: optional(trueOrFalse),
  select: 'hidden',
  // Gives true or undefined, not false, so a step that shows leaves the field out. A backup may
  // still say false: it is written as 0, just like a missing field, and comes back as undefined.
  read: (stored) => stored === 1 || undefined,
  columns: [{ name: 'hidden', write: (value) => (value ? 1 : 0) }],
};

/**
 * A check has no uuid: the pack and the goal together tell it apart, so both are fixed and must
 * not be blank. The status is taken as any text here, because prepare passes each row through
 * normalizeArchivedRoadmapCheck, which may change it or drop it.
 */
export const roadmapChecks = tableSection({
  table: 'roadmap_check',
  identity: ['packKey', 'goalKey'],
  orderBy: 'pack_key, goal_key',
  fields: {
    packKey: fixed(column('pack_key', nonBlankText)),
    goalKey: fixed(column('goal_key', nonBlankText)),
    status: column('status', text),
    hidden,
  },

  // Turns the archived checks into the rows to be written, and on the way may update steps that
  // this device already has. The defaults for hidden and updatedAt only serve the normalizing,
  // which needs both.
  async prepare(context, rows) {
    const checks = rows.flatMap((check) => {
      const { status, hidden: isHidden = false, updatedAt = context.now } = check;
      const known = { ...check, status: status as RoadmapGoalStatus, hidden: isHidden, updatedAt };
      const normalized = normalizeArchivedRoadmapCheck(known);
      // Puts back the date that the backup gave, even if that is undefined. Otherwise a row
      // without a date would seem to have been changed just now. Rows for which the normalizing
      // gives nothing are left out by the empty list.
      return normalized ? [{ ...normalized, updatedAt: check.updatedAt }] : [];
    });
    // A step that was done on one device isn't undone by hiding it on the other.
    const fateOf = await loadRowFates(context, 'roadmap_check');
    // Looks at the rows that lose against the device's own. Say the device hid a step later and
    // still has it as 'unchecked', while the backup has another status: the device's row stays
    // hidden, but takes over that status.
    for (const { packKey, goalKey, status, updatedAt } of checks) {
      // The key joins the two parts of the identity with a line break, pack before goal, as the
      // section's identity lists them.
      const stays = fateOf(`${packKey}\n${goalKey}`, updatedAt) === 'keep';
      if (!stays || status === 'unchecked') continue;
      // The condition on 'unchecked' leaves a status alone that the device has set itself. STAMP
      // holds a placeholder of its own between the status and the keys, so context.now must stay
      // second in the list of values.
      await context.db.run(
        `UPDATE roadmap_check SET status = ?, ${STAMP}
         WHERE pack_key = ? AND goal_key = ? AND status = 'unchecked'`,
        [status, context.now, packKey, goalKey],
      );
    }
    return checks;
  },
});

/**
 * The name may be empty, unlike that of an institution: finish of roadmapGoals stores categories
 * with an empty name.
 */
export const roadmapCategories = tableSection({
  table: 'roadmap_category',
  fields: { id: uuid, name: column('name', text) },
});

/**
 * A goal's track is the uuid of its category. After the goals, finish adds the missing rows for
 * tracks in ROADMAP_CATEGORY_TRACKS; a track outside that list gets none. Grouping gives one row
 * for each track however many goals it holds, and min(id) adds them in the order of their first
 * goals. Tracks that have a row are skipped, so running it again adds nothing.
 */
export const roadmapGoals = tableSection({
  after: ['roadmapCategories'],
  table: 'roadmap_goal',
  owner: { table: 'roadmap_category', field: 'track', isOptional: true },
  fields: {
    id: uuid,
    track: column('track', text),
    text: column('text', text),
    status: column('status', text),
  },

  /**
   * The app names these categories itself, and stores one as soon as it holds a step. Its date is before that
   * of any name that a person gives it.
   */
  finish: ({ db }) =>
    db.run(
      `INSERT INTO roadmap_category (uuid, name, updated_at)
       SELECT track, '', 0 FROM roadmap_goal
       WHERE track IN (SELECT value FROM json_each(?))
         AND track NOT IN (SELECT uuid FROM roadmap_category)
       GROUP BY track ORDER BY min(id)`,
      [JSON.stringify(ROADMAP_CATEGORY_TRACKS)],
    ),
});

export const roadmapInstitutions = tableSection({
  table: 'roadmap_institution',
  fields: { id: uuid, name: column('name', nonBlankText) },
});

/**
 * Institutions are handled first, since a change names its institution as an owner. The owner is
 * marked as optional, but the text that names it must not be blank.
 */
export const roadmapInstitutionChanges = tableSection({
  after: ['roadmapInstitutions'],
  table: 'roadmap_institution_change',
  owner: { table: 'roadmap_institution', field: 'institution', isOptional: true },
  fields: {
    id: uuid,
    institution: column('institution', nonBlankText),
    status: column('status', oneOf(INSTITUTION_CHANGE_STATUSES)),
    epochDay: column('epoch_day', epochDay),
    note: column('note', orNull(text)),
  },
});

export const letters = tableSection({
  table: 'letter',
  orderBy: 'epoch_day',
  fields: {
    id: uuid,
    epochDay: column('epoch_day', epochDay),
    text: column('text', text),
    unlockEpochDay: column('unlock_epoch_day', epochDay),
  },
});

/**
 * Either end of an era may be null, whereas a tryout must have a start day.
 */
export const eras = tableSection({
  table: 'era',
  orderBy: 'start_epoch_day',
  fields: {
    id: uuid,
    name: column('name', text),
    startEpochDay: column('start_epoch_day', orNull(epochDay)),
    endEpochDay: column('end_epoch_day', orNull(epochDay)),
  },
});

/**
 * The era's uuid is both the identity and the only field: that the row exists is all it says.
 */
export const eraMutes = tableSection({
  table: 'era_mute',
  identity: ['eraUuid'],
  fields: { eraUuid: fixed(column('era_uuid', nonBlankText)) },
});

export const voicePracticeTakes = tableSection({
  table: 'voice_practice_take',
  orderBy: 'epoch_day',
  fields: {
    id: uuid,
    epochDay: column('epoch_day', epochDay),
    minHz: column('min_hz', number),
    maxHz: column('max_hz', number),
    medianHz: column('median_hz', number),
    feltSense: column('felt_sense', orNull(number)),
  },
});

/**
 * The check for text comes first, so isValidPitchTrack is only handed strings. Null is let through
 * by orNull where this is used.
 */
const pitchTrack = (value: unknown): value is string => text(value) && isValidPitchTrack(value);

/**
 * A missing passageKey counts as 'builtin'. The last four fields are under maybe, so a benchmark
 * without them is still accepted; the passage's file and the main measures are required.
 */
export const voiceBenchmarks = tableSection({
  table: 'voice_benchmark',
  orderBy: 'epoch_day',
  fields: {
    id: uuid,
    epochDay: column('epoch_day', epochDay),
    timestamp: column('timestamp', timestamp),
    passageKey: columnOr('passage_key', text, 'builtin'),
    passageFileName: column('passage_file_path', text),
    vowelFileName: column('vowel_file_path', orNull(text)),
    f0MedianHz: column('f0_median_hz', number),
    f0P10Hz: column('f0_p10_hz', number),
    f0P90Hz: column('f0_p90_hz', number),
    semitoneSd: column('semitone_sd', number),
    wordsPerMinute: column('words_per_minute', number),
    f1Hz: column('f1_hz', orNull(number)),
    f2Hz: column('f2_hz', orNull(number)),
    snrDb: column('snr_db', orNull(number)),
    note: column('note', orNull(text)),
    pitchTrack: maybe(column('pitch_track', orNull(pitchTrack))),
    captureChain: maybe(column('capture_chain', orNull(text))),
    resonanceScale: maybe(column('resonance_scale', orNull(number))),
    analyzerVersion: maybe(column('analyzer_version', orNull(number))),
  },
});
