/** Regimens, their rhythms and pauses, and the doses that were logged. */
import { classifyDrug } from '../../rules/classifyDrug.ts';
import { replaceContent } from '../rows/contentRows.ts';
import { column, columnOr, flag, link, maybe, uuid, type Field } from '../rows/fields.ts';
import { tableSection } from '../rows/tableSection.ts';
import {
  epochDay,
  instant,
  listOf,
  nonBlankText,
  nonNegativeNumber,
  number,
  oneOf,
  optional,
  orNull,
  text,
  timestamp,
  wholeNumber,
} from '../rows/valueKinds.ts';
import { isPlainRecord } from '../../rules/plainRecord.ts';
import { isValidDosesPerDay, type DoseAmount } from '../../care/doses/doseSchedule.ts';
import { SELECT_ZONE } from '../../care/doses/doseZones.ts';
import { SELECT_WORDS, type RegimenWord } from '../../care/doses/regimenWords.ts';
import { loadRowIds } from '../rows/writeRecords.ts';

const drugClass: Field<string | undefined> = {
  accepts: optional(text),
  select: 'drug_class',
  columns: [
    {
      name: 'drug_class',
      // An older row may lack the class, so it is worked out from the drug in the same row; the
      // row writer passes the whole row as the second argument for this. Only a missing value is
      // replaced: an empty text stays as it was given.
      write: (value, row) => value ?? classifyDrug((row as { readonly drug: string }).drug),
    },
  ],
};

/**
 * Checks one word by itself, so that `wordsOf` can drop a bad one and keep its neighbours.
 */
const isWord = (value: unknown): value is RegimenWord =>
  isPlainRecord(value) &&
  [value.id, value.episodeId].every(nonBlankText) &&
  instant(value.at) &&
  epochDay(value.day) &&
  optional(text)(value.zone) &&
  acceptsSaid(value.kind, value.said);

/**
 * What was said must be a row that the section of its kind would accept, its `agree` rule
 * included. Only a pause may be null, and an unknown kind fails. The sections are declared further
 * down, which works because this is called only once the module has loaded.
 */
const acceptsSaid = (kind: unknown, said: unknown) =>
  (kind === 'episode' && regimenEpisodes.accepts(said)) ||
  (kind === 'schedule' && doseSchedules.accepts(said)) ||
  (kind === 'pause' && orNull(dosePauses.accepts)(said));

/**
 * What was said of the regimen until now. Older releases neither write nor read it, and nothing in it
 * may keep a backup from being restored: what isn't readable is left out.
 */
const words: Field<unknown> = {
  // Accepts everything, since a refusal here would refuse the whole regimen; `wordsOf` does the
  // sorting out. Without `columns`, the row writer passes over this field.
  accepts: (_given): _given is unknown => true,
  select: SELECT_WORDS,
  // The words arrive as one JSON text and are parsed, so that the backup holds them as values and
  // not as text within text.
  read: (stored) => JSON.parse(stored as string) as unknown,
};

/**
 * A regimen whose words are missing or aren't a list adds nothing. Of a list with one good and one
 * broken word, the good one stays.
 */
export const wordsOf = (regimens: readonly { readonly words?: unknown }[]): RegimenWord[] =>
  regimens.flatMap(({ words: given }) => (Array.isArray(given) ? given.filter(isWord) : []));

/**
 * Schedules and pauses name this collection in `after`, because their rows are written only where
 * their regimen is already in the table.
 */
export const regimenEpisodes = tableSection({
  table: 'regimen_episode',
  orderBy: 'start_epoch_day',
  fields: {
    id: uuid,
    drug: column('drug', text),
    drugClass,
    ester: column('ester', orNull(text)),
    dose: column('dose', nonNegativeNumber),
    doseUnit: column('dose_unit', text),
    route: column('route', text),
    interval: column('interval', text),
    startEpochDay: column('start_epoch_day', epochDay),
    endEpochDay: maybe(column('end_epoch_day', orNull(epochDay))),
    endReason: maybe(column('end_reason', orNull(text))),
    hidden: flag('hidden'),
    words,
  },
  // Notes of the automatic log on regimens, and the reminders that went when a regimen ended.
  discardFirst: [
    `DELETE FROM pref
     WHERE key GLOB 'autoLog*' OR key = 'remindersOfEnded'`,
  ],
});

/**
 * The column itself takes any number as index; here it must be whole and not negative, so 0 passes
 * while -1 and 1.5 don't.
 */
const isScheduledSlot = (episode: unknown, day: unknown, index: unknown) =>
  nonBlankText(episode) && Number.isInteger(day) && wholeNumber(0, Number.MAX_SAFE_INTEGER)(index);

/** The time zone in which the dose was taken. Older releases neither write nor read it. */
const zone: Field<string | null | undefined> = {
  accepts: optional(orNull(text)),
  select: SELECT_ZONE,
};

export const doseEvents = tableSection({
  table: 'dose_event',
  orderBy: 'timestamp',
  fields: {
    id: uuid,
    timestamp: column('timestamp', timestamp),
    route: column('route', text),
    dose: column('dose', nonNegativeNumber),
    doseUnit: column('dose_unit', text),
    injectionSite: column('injection_site', orNull(text)),
    vehicle: column('vehicle', orNull(text)),
    applicationSite: column('application_site', orNull(text)),
    status: column('status', text),
    scheduledDose: column('scheduled_dose', orNull(nonNegativeNumber)),
    scheduledRoute: column('scheduled_route', orNull(text)),
    scheduledTimestamp: column('scheduled_timestamp', orNull(timestamp)),
    drug: maybe(column('drug', orNull(text))),
    source: columnOr('source', text, 'person'),
    autoLogEpisodeId: maybe(column('auto_log_episode_uuid', orNull(text))),
    autoLogEpochDay: maybe(column('auto_log_epoch_day', orNull(epochDay))),
    autoLogIndex: maybe(column('auto_log_index', orNull(number))),
    zone,
  },
  // The three parts of a slot come together or not at all, null and undefined both counting as
  // absent. A dose with episode, day and index but the source 'person' is refused.
  agree: ({ source, autoLogEpisodeId, autoLogEpochDay, autoLogIndex }) =>
    [autoLogEpisodeId, autoLogEpochDay, autoLogIndex].every((part) => part == null) ||
    (source === 'schedule' && isScheduledSlot(autoLogEpisodeId, autoLogEpochDay, autoLogIndex)),
  // Episode e1, day 20000 and index 0 give "e1\n20000\n0". If two devices logged that slot, both
  // rows have this key and `joinTwins` makes them one. Doses without a slot give undefined and are
  // never joined.
  onlyOneOf: ({ autoLogEpisodeId, autoLogEpochDay, autoLogIndex }) =>
    autoLogEpisodeId == null
      ? undefined
      : [autoLogEpisodeId, autoLogEpochDay, autoLogIndex].join('\n'),
  // The time zones in which doses were taken.
  discardFirst: ["DELETE FROM pref WHERE key = 'doseZones'"],
});

const weekday = wholeNumber(0, 6);

const weekdays: Field<readonly number[] | null> = {
  accepts: orNull(listOf(weekday)),
  content: {
    select: `
      SELECT schedule_id AS owner, weekday FROM dose_schedule_weekday ORDER BY weekday`,
    // No stored rows read as null, so a schedule saved with an empty list comes back with null.
    gather: (rows) => (rows.length > 0 ? rows.map((row) => row.weekday as number) : null),
  },
};

const doseAmount = (value: unknown): value is DoseAmount =>
  isPlainRecord(value) && nonNegativeNumber(value.dose) && text(value.doseUnit);

/**
 * The order of the amounts counts: `finish` stores each one's index as its position, and the query
 * sorts by it.
 */
const doseAmounts: Field<readonly DoseAmount[] | null> = {
  accepts: orNull(listOf(doseAmount)),
  content: {
    select: `
      SELECT schedule_id AS owner, dose, dose_unit FROM dose_schedule_dose_amount
      ORDER BY position`,
    gather: (rows) =>
      rows.length > 0
        ? rows.map((row) => ({ dose: row.dose as number, doseUnit: row.dose_unit as string }))
        : null,
  },
};

const dosesPerDay = (value: unknown): value is number => isValidDosesPerDay(value as number);

/**
 * The owner isn't optional, so a new or changed schedule is left out when its regimen isn't in the
 * journal. Weekdays and amounts lie in tables of their own, which `finish` fills.
 */
export const doseSchedules = tableSection({
  after: ['regimenEpisodes'],
  table: 'dose_schedule',
  owner: { table: 'regimen_episode', field: 'episodeId' },
  fields: {
    id: uuid,
    episodeId: link('episode_id', 'regimen_episode', text),
    recurrenceKind: column('recurrence_kind', oneOf(['everyNDays', 'weekdays'])),
    everyNDays: column('every_n_days', orNull(number)),
    weekdays,
    dosesPerDay: column('doses_per_day', dosesPerDay),
    doseAmounts,
    autoLogFromEpochDay: maybe(column('auto_log_from_epoch_day', orNull(epochDay))),
  },
  // The interval is set exactly when the kind is 'everyNDays'. No weekday may occur twice: [1, 1]
  // makes a set of one against a length of two. Null weekdays count as zero on both sides.
  agree: ({ recurrenceKind, everyNDays, weekdays: days }) =>
    (everyNDays !== null) === (recurrenceKind === 'everyNDays') &&
    new Set(days).size === (days?.length ?? 0),
  // A regimen has one schedule. Where two devices each made their own, the one changed last stays.
  onlyOneOf: ({ episodeId }) => episodeId,

  async finish({ db }, written) {
    // Loaded after the rows are written, so that newly inserted schedules have their ids in the
    // map too.
    const ids = await loadRowIds(db, 'dose_schedule');
    const owner = 'schedule_id';
    // Schedules without weekdays are passed with an empty list, not left out, so that days from
    // before a change of rhythm don't stay behind.
    await replaceContent(
      db,
      { table: 'dose_schedule_weekday', owner, columns: ['weekday'] },
      new Map(
        written.map(({ id, weekdays: days }) => [ids.get(id)!, (days ?? []).map((day) => [day])]),
      ),
    );
    await replaceContent(
      db,
      { table: 'dose_schedule_dose_amount', owner, columns: ['position', 'dose', 'dose_unit'] },
      new Map(
        written.map(({ id, doseAmounts: amounts }) => [
          ids.get(id)!,
          (amounts ?? []).map(({ dose, doseUnit }, position) => [position, dose, doseUnit]),
        ]),
      ),
    );
  },
});

/**
 * There is no `onlyOneOf` here: a regimen can have several pauses, and those made on two devices
 * stay separate records.
 */
export const dosePauses = tableSection({
  after: ['regimenEpisodes'],
  table: 'dose_pause',
  owner: { table: 'regimen_episode', field: 'episodeId' },
  orderBy: 'start_epoch_day',
  fields: {
    id: uuid,
    episodeId: link('episode_id', 'regimen_episode', text),
    startEpochDay: column('start_epoch_day', epochDay),
    endEpochDay: column('end_epoch_day', orNull(epochDay)),
    reason: column('reason', text),
  },
});
