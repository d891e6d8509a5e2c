/** Lab results, changes and side effects, surgeries and visits, and what was done with the body. */
import { HAIR_REMOVAL_AREAS } from '../../body/hairRemovalAreas.ts';
import {
  HAIR_REMOVAL_METHODS,
  PAIN_RATING_MAX,
  PAIN_RATING_MIN,
  SESSION_MINUTES_MAX,
  SESSION_MINUTES_MIN,
} from '../../body/hairRemoval.ts';
import { CYCLE_EVENT_KINDS } from '../../health/cycleEventKinds.ts';
import { isTaperStages } from '../../health/taperPlan.ts';
import { parseCostText } from '../../rules/costText.ts';
import { defaultCurrency } from '../../rules/currencies.ts';
import { appendLegacyCostToNote } from '../../schema/steps/legacyHairRemovalCost.ts';
import {
  column,
  columnOr,
  fixed,
  flag,
  link,
  maybe,
  rowsOf,
  uuid,
  type Field,
} from '../rows/fields.ts';
import { tableSection } from '../rows/tableSection.ts';
import {
  anyDay,
  epochDay,
  LAST_INSTANT,
  nonBlankText,
  number,
  oneOf,
  optional,
  orNull,
  text,
  timeOfDay,
  timestamp,
  wholeNumber,
} from '../rows/valueKinds.ts';
import { costFields, hasWholeCost } from './cost.ts';
import { noteOrNothing } from './entries.ts';

/**
 * Describes the health tables to tableSection: which columns make up a record, what each may hold,
 * and which rows hang below it. Where fields depend on each other, agree checks the record as a
 * whole, and onlyOneOf names what may exist just once. Two sections change their rows in prepare:
 * hair removal turns a typed cost into an amount or a line in the note, and wear sessions are
 * compared with those stored on the device. Links to surgeries and providers are the reason some
 * sections wait for others.
 */
export const labResults = tableSection({
  table: 'lab_result',
  orderBy: 'epoch_day',
  fields: {
    id: uuid,
    epochDay: column('epoch_day', anyDay),
    analyte: column('analyte', text),
    value: column('value', number),
    unit: column('unit', text),
    note: noteOrNothing,
    drawTime: maybe(column('draw_time', orNull(text))),
    provider: columnOr('provider', text, ''),
    timingRoute: maybe(column('timing_route', orNull(text))),
    timingHours: maybe(column('timing_hours', orNull(number))),
    timingDayOfInterval: maybe(column('timing_day_of_interval', orNull(number))),
    ...costFields,
  },
  agree: hasWholeCost,
});

export const sideEffects = tableSection({
  table: 'side_effect',
  orderBy: 'epoch_day',
  fields: {
    id: uuid,
    name: column('name', text),
    severity: column('severity', orNull(wholeNumber(1, 5))),
    epochDay: column('epoch_day', epochDay),
    resolvedEpochDay: maybe(column('resolved_epoch_day', orNull(epochDay))),
  },
  // The loose comparison lets both null and a missing day pass as unresolved. With a start on day
  // 100, an end on day 100 is fine and one on day 99 is not.
  agree: ({ epochDay: start, resolvedEpochDay: end }) => end == null || end >= start,
});

/**
 * A record is identified by its effect instead of its id, so the same effect noted under two ids
 * is one and the same.
 */
export const personalEffects = tableSection({
  after: ['personalEffectTypes'],
  table: 'personal_effect',
  identity: ['effect'],
  orderBy: 'effect',
  fields: {
    id: uuid,
    effect: fixed(column('effect', nonBlankText)),
    firstNoticedEpochDay: column('first_noticed_epoch_day', epochDay),
  },
});

export const cycleEvents = tableSection({
  table: 'cycle_event',
  orderBy: 'epoch_day',
  fields: {
    id: uuid,
    kind: column('kind', oneOf(CYCLE_EVENT_KINDS)),
    epochDay: column('epoch_day', epochDay),
  },
});

const datedPhoto = {
  id: uuid,
  epochDay: column('epoch_day', epochDay),
  fileName: column('file_path', text),
};

/**
 * 'IS NULL' yields 0 or 1 and is sorted first, which puts surgeries without a day after the dated
 * ones.
 */
export const procedures = tableSection({
  table: 'procedure',
  orderBy: 'surgery_epoch_day IS NULL, surgery_epoch_day',
  fields: {
    id: uuid,
    name: column('name', text),
    surgeryEpochDay: column('surgery_epoch_day', orNull(epochDay)),
    notes: column('notes', text),
    photos: rowsOf({
      table: 'procedure_photo',
      owner: { table: 'procedure', column: 'procedure_id' },
      orderBy: 'epoch_day',
      fields: datedPhoto,
    }),
    kind: columnOr('kind', text, 'custom'),
    dilationOptIn: flag('dilation_opt_in'),
    archived: flag('archived'),
    ...costFields,
  },
  agree: hasWholeCost,
});

/**
 * Checks the stages by parsing them, but the field keeps the text itself, so what is stored is
 * exactly what was given.
 */
const taperStages = (value: unknown): value is string => {
  try {
    // The text check has to come first, so that JSON.parse is only handed strings.
    return text(value) && isTaperStages(JSON.parse(value));
  } catch {
    // Text that isn't JSON makes JSON.parse throw. Here that means a value that isn't accepted,
    // like stages of the wrong shape.
    return false;
  }
};

export const taper = tableSection({
  after: ['procedures'],
  table: 'taper',
  owner: { table: 'procedure', field: 'procedureId' },
  fields: {
    id: uuid,
    procedureId: link('procedure_id', 'procedure', text),
    startEpochDay: column('start_epoch_day', epochDay),
    stagesJson: column('stages', taperStages),
  },
  // The app shows one schedule, whatever surgery it belongs to.
  onlyOneOf: () => 'taper',
});

/**
 * A session holds no link to a taper or a surgery, so it waits for no other section.
 */
export const taperSessions = tableSection({
  table: 'taper_session',
  orderBy: 'epoch_day',
  fields: { id: uuid, epochDay: column('epoch_day', epochDay), note: column('note', text) },
});

export const providers = tableSection({
  table: 'provider',
  fields: {
    id: uuid,
    name: column('name', nonBlankText),
    contact: column('contact', orNull(text)),
    competence: column('competence', orNull(text)),
    impressions: column('impressions', orNull(text)),
  },
});

/** Who waits for an appointment knows no time yet. */
const time: Field<string | null | undefined> = {
  accepts: optional(orNull(timeOfDay)),
  select: 'time_of_day',
  columns: [
    {
      name: 'time_of_day',
      // Looks at the whole row, because the time depends on the day: '09:30' with a null epochDay
      // is stored as null. A missing time becomes null as well.
      write: (value, row) =>
        (row as { readonly epochDay: number | null }).epochDay === null ? null : (value ?? null),
    },
  ],
};

/**
 * Surgeries and providers come first, since both can be linked. Either link may be null, so an
 * appointment can stand by itself.
 */
export const appointments = tableSection({
  after: ['procedures', 'providers'],
  table: 'appointment',
  owner: { table: 'procedure', field: 'procedureId', isOptional: true },
  orderBy: 'epoch_day IS NULL, epoch_day',
  fields: {
    id: uuid,
    epochDay: column('epoch_day', orNull(epochDay)),
    procedureId: link('procedure_id', 'procedure', orNull(text)),
    kind: column('kind', orNull(text)),
    place: column('place', orNull(text)),
    note: column('note', orNull(text)),
    referredEpochDay: maybe(column('referred_epoch_day', orNull(epochDay))),
    statuses: maybe(
      rowsOf({
        table: 'appointment_status',
        owner: { table: 'appointment', column: 'appointment_id' },
        orderBy: 'epoch_day',
        fields: {
          id: uuid,
          epochDay: column('epoch_day', epochDay),
          status: column('status', text),
        },
      }),
    ),
    time,
    providerId: maybe(link('provider_id', 'provider', orNull(text))),
    ...costFields,
  },
  agree: hasWholeCost,
  // It names rows of this device.
  discardFirst: ['DELETE FROM appointment_debrief'],
});

/** Nothing is kept there any more. */
const retiredDay: Field<number | null | undefined> = {
  accepts: optional(orNull(epochDay)),
  select: 'NULL',
};

/**
 * The owner is kept as plain text in owner_uuid, beside a kind that says what it belongs to, and
 * not as a link to a row id.
 */
export const checklists = tableSection({
  after: ['procedures'],
  table: 'checklist',
  owner: { table: 'procedure', field: 'ownerId', isOptional: true },
  fields: {
    id: uuid,
    ownerKind: column('owner_kind', orNull(text)),
    ownerId: column('owner_uuid', orNull(text)),
    appointmentEpochDay: retiredDay,
    items: rowsOf({
      table: 'checklist_item',
      owner: { table: 'checklist', column: 'checklist_id' },
      orderBy: 'order_index',
      newRows: 'at the end',
      fields: {
        id: uuid,
        content: column('content', text),
        checked: flag('checked'),
        carriedForward: flag('carried_forward'),
      },
    }),
  },
  // Kind and id are either both null or both set: an owner of unknown kind is refused, and so is a
  // kind without an owner.
  agree: ({ ownerKind, ownerId }) => (ownerKind === null) === (ownerId === null),
  // The pair as JSON can't be confused with another pair, as joined strings could. Checklists
  // without an owner all give '[null,null]' and so count as the same one.
  onlyOneOf: ({ ownerKind, ownerId }) => JSON.stringify([ownerKind, ownerId]),
});

/**
 * Without a select or columns, this text is accepted from an archive but has no place in the
 * table. Its content survives only through withCostOfText.
 */
const costText: Field<string | undefined> = { accepts: optional(text) };

/** A cost was once typed as text: what can't be read as an amount goes to the note. */
const withCostOfText = <
  Session extends {
    readonly cost?: string;
    readonly costAmount?: number | null;
    readonly costRefunded?: boolean;
    readonly note?: string | null;
  },
>(
  session: Session,
): Session => {
  const cost = session.cost?.trim();
  // An amount given as a number wins over the text, even an amount of 0. A blank text or a
  // refunded cost leaves the session as it is, too.
  if (!cost || session.costAmount != null || session.costRefunded) return session;
  const priced = parseCostText(cost, defaultCurrency());
  // Both branches copy the session instead of changing it. The note may be missing or null, and an
  // existing one is handed on to be added to, not replaced.
  return priced
    ? { ...session, costAmount: priced.amount, costCurrency: priced.currency }
    : { ...session, note: appendLegacyCostToNote(session.note ?? null, cost) };
};

export const hairRemovalSessions = tableSection({
  table: 'hair_removal_session',
  orderBy: 'epoch_day',
  fields: {
    id: uuid,
    epochDay: column('epoch_day', epochDay),
    area: column('area', oneOf(HAIR_REMOVAL_AREAS)),
    method: column('method', oneOf(HAIR_REMOVAL_METHODS)),
    painRating: column('pain_rating', orNull(wholeNumber(PAIN_RATING_MIN, PAIN_RATING_MAX))),
    minutes: maybe(
      column('minutes', orNull(wholeNumber(SESSION_MINUTES_MIN, SESSION_MINUTES_MAX))),
    ),
    cost: costText,
    provider: column('provider', text),
    photos: rowsOf({
      table: 'hair_removal_photo',
      owner: { table: 'hair_removal_session', column: 'session_id' },
      fields: { id: uuid, fileName: column('file_path', text) },
    }),
    note: maybe(column('note', orNull(text))),
    ...costFields,
  },
  agree: hasWholeCost,
  // The context isn't needed: the outcome depends on the session alone, whether the archive is
  // merged or replaces what is here.
  prepare: async (_, sessions) => sessions.map(withCostOfText),
});

/** Older journals may hold a mistyped one with more digits than a backup can carry. */
const durationMs: Field<number | null> = {
  ...column('duration_ms', orNull(number)),
  select: `min(duration_ms, ${LAST_INSTANT})`,
};

/**
 * updatedAt may be missing in an archive. wasStopped then reckons with 0.
 */
interface WearRow {
  readonly startTimestamp: number;
  readonly durationMs: number | null;
  readonly updatedAt?: number;
}

/** A busy phone takes its time to save it. */
const STOP_MS = 60_000;

/** Not one whose length was typed in, or corrected since. */
const wasStopped = ({ startTimestamp, durationMs, updatedAt = 0 }: WearRow) =>
  durationMs !== null && Math.abs(startTimestamp + durationMs - updatedAt) < STOP_MS;

export const wearSessions = tableSection({
  table: 'wear_session',
  orderBy: 'start_timestamp',
  fields: {
    id: uuid,
    kind: columnOr('kind', text, 'binder'),
    startTimestamp: column('start_timestamp', timestamp),
    durationMs,
    note: column('note', orNull(text)),
  },

  /** On a device that hasn't heard of its end, a session seems to go on for days: the first stop holds. */
  async prepare({ db, mode }, sessions) {
    // When everything is replaced, no stop on this device is left to hold against the archive's.
    if (mode === 'replace') return sessions;
    // The aliases give stored rows the field names of archive records, so that prepare can return
    // one in place of the other. Sessions still running are left out, as they have no stop to
    // compare.
    const here = await db.query<(typeof sessions)[number] & { readonly updatedAt: number }>(
      `SELECT uuid AS id, kind, start_timestamp AS "startTimestamp", duration_ms AS "durationMs",
         note, updated_at AS "updatedAt" FROM wear_session WHERE duration_ms IS NOT NULL`,
    );
    // A start at 1,000,000 with a length of 600,000 ends at 1,600,000. Saved at 1,605,000 it is
    // 5,000 off and counts as stopped, but saved at 1,700,000 it is 100,000 off and doesn't.
    const stoppedHere = new Map(here.filter(wasStopped).map((session) => [session.id, session]));
    return sessions.map((session) => {
      const own = stoppedHere.get(session.id);
      // Also covers a session not found here, whose start is undefined. Where the starts differ,
      // or the archive's length wasn't set by a stop, the two lengths aren't comparable and the
      // archive's row goes on unchanged.
      if (own?.startTimestamp !== session.startTimestamp || !wasStopped(session)) return session;
      if (own.durationMs === session.durationMs) return session;
      // The later row provides the kind and the note. At equal times it is the archive's.
      const later = own.updatedAt > session.updatedAt! ? own : session;
      // If one device stopped after 600,000 and the other after 900,000, the session keeps
      // 600,000, even when the longer one was saved later.
      const durationMs = Math.min(own.durationMs!, session.durationMs!);
      // One more than the later time makes the joined row newer than both it came from. Minimum
      // and maximum don't depend on which side is merged into which, so both devices reach the
      // same length and time.
      return { ...later, durationMs, updatedAt: later.updatedAt! + 1 };
    });
  },
});
