/** Counted medication, and reminders: among them the one to order more of a drug. */
import { COUNT_MOMENT } from '../../care/stock/countMoments.ts';
import { PAID_DAY } from '../../care/stock/paidDays.ts';
import { drugKey } from '../../rules/drugKey.ts';
import { isPlainRecord } from '../../rules/plainRecord.ts';
import {
  isValidReminderRule,
  REMINDER_RECURRENCES,
  reminderRuleKey,
  STOCK_REMINDER_SOURCE_PREFIX,
  stockReminderSource,
} from '../../rules/reminderRules.ts';
import { writePrefRow } from '../../tables/prefRows.ts';
import { column, fixed, flag, maybe, uuid, type Field } from '../rows/fields.ts';
import { nameOf } from '../rows/lives.ts';
import { loadChanges, loadRowFates } from '../rows/rowFates.ts';
import { tableSection } from '../rows/tableSection.ts';
import { wins } from '../rows/twins.ts';
import {
  anyDay,
  epochDay,
  listOf,
  mapOf,
  nonBlankText,
  number,
  oneOf,
  optional,
  orNull,
  text,
  timestamp,
} from '../rows/valueKinds.ts';
import { costFields, hasWholeCost } from './cost.ts';
import { forgetDeletions } from './deletions.ts';
import type { TransactionScope } from '../../sqlite/driver.ts';
import type { ArchivedRow } from '../rows/archiveSection.ts';

interface Count extends ArchivedRow {
  readonly id: string;
  readonly drug: string;
}

/** Each drug has one count, whatever the capitals of its name. */
const countsByDrug = <Row extends Count>(counts: readonly Row[]) =>
  new Map(counts.map((count) => [drugKey(count.drug), count]));

const drugOfRunOutReminder = (source: string | null | undefined) =>
  source?.startsWith(STOCK_REMINDER_SOURCE_PREFIX)
    ? drugKey(source.slice(STOCK_REMINDER_SOURCE_PREFIX.length))
    : undefined;

export const reminders = tableSection({
  table: 'reminder',
  owner: {
    table: 'medication_stock',
    field: 'autoSource',
    prefix: STOCK_REMINDER_SOURCE_PREFIX,
    isOptional: true,
    isKeptByApp: true,
  },
  fields: {
    id: uuid,
    title: column('title', text),
    time: column('time', text),
    recurrence: column('recurrence', orNull(oneOf(REMINDER_RECURRENCES))),
    interval: column('interval', orNull(number)),
    anchorEpochDay: column('anchor_epoch_day', orNull(epochDay)),
    epochDay: column('epoch_day', orNull(anyDay)),
    enabled: flag('enabled'),
    autoSource: maybe(column('auto_source', orNull(text))),
    drug: maybe(column('drug', orNull(text))),
  },
  agree: isValidReminderRule,

  // Each device keeps reminders by itself for what both have: the same ones, not more of them.
  onlyOneOf(reminder) {
    const { autoSource } = reminder;
    if (autoSource == null) return undefined;
    const isRunOut = drugOfRunOutReminder(autoSource) !== undefined;
    return isRunOut ? autoSource : [autoSource, reminderRuleKey(reminder)].join('\n');
  },

  /** The reminder to order goes by the later count: where that has none, the person wants none. */
  async prepare(context, rows) {
    const { db, mode, journal } = context;
    const counts = countsByDrug(journal.medicationStock as readonly Count[]);
    const fateOf = await loadRowFates(context, 'medication_stock');
    const countedAt = await loadChanges(db, 'medication_stock');
    const here = await db.query<{ source: string }>(
      'SELECT auto_source AS source FROM reminder WHERE auto_source IS NOT NULL',
    );
    const wanted = rows.flatMap((reminder) => {
      const drug = drugOfRunOutReminder(reminder.autoSource);
      if (drug === undefined) return [reminder];
      const autoSource = stockReminderSource(drug);
      const count = counts.get(drug);
      const isOutdated =
        count !== undefined &&
        count.updatedAt !== countedAt.get(drug) &&
        fateOf(drug, count.updatedAt) === 'keep';
      const isWanted = !isOutdated || here.some(({ source }) => source === autoSource);
      return isWanted ? [{ ...reminder, autoSource }] : [];
    });
    if (mode === 'replace') return wanted;

    const outdated = [...counts].flatMap(([drug, { updatedAt }]) => {
      const source = stockReminderSource(drug);
      const isThere = wanted.some(({ autoSource }) => autoSource === source);
      return fateOf(drug, updatedAt) === 'update' && !isThere ? [source] : [];
    });
    const gone = await db.query<{ id: string }>(
      `DELETE FROM reminder WHERE auto_source IN (SELECT value FROM json_each(?))
       RETURNING uuid AS id`,
      [JSON.stringify(outdated)],
    );
    // Nobody has deleted them: a third device may have counted since, and need its own.
    await forgetDeletions(
      db,
      gone.map(({ id }) => nameOf({ table: 'reminder', id })),
    );
    return wanted;
  },
});

const drug: Field<string> = {
  accepts: nonBlankText,
  select: 'drug',
  columns: [
    { name: 'drug', write: (name) => name },
    { name: 'drug_key', write: drugKey },
  ],
};

/**
 * What stands beside a count among the preferences. Older releases neither write nor read it, and nothing
 * in it may keep a backup from being restored: what isn't readable is left out.
 */
const beside = (prefix: string): Field<unknown> => ({
  accepts: (_given): _given is unknown => true,
  select: `(SELECT value FROM pref WHERE key = '${prefix}' || medication_stock.uuid)`,
  read: (stored) => (stored === null ? null : (JSON.parse(stored as string) as unknown)),
});

const isCountMoment = (value: unknown) =>
  isPlainRecord(value) &&
  number(value.quantity) &&
  epochDay(value.recordedEpochDay) &&
  orNull(timestamp)(value.at) &&
  optional(listOf(text))(value.dosesBefore) &&
  optional(mapOf(listOf(text)))(value.dueTimes);

const isPaidDay = (value: unknown) => isPlainRecord(value) && epochDay(value.epochDay);

const stock = tableSection({
  after: ['reminders'],
  table: 'medication_stock',
  identity: ({ drug: name }) => drugKey(name as string),
  orderBy: 'drug',
  fields: {
    id: fixed(uuid),
    drug,
    quantity: column('quantity', number),
    unit: column('unit', text),
    recordedEpochDay: column('recorded_epoch_day', epochDay),
    reminderEverCreated: flag('reminder_ever_created'),
    reminderDismissed: flag('reminder_dismissed'),
    openedEpochDay: maybe(column('opened_epoch_day', orNull(epochDay))),
    inUseWindowDays: maybe(column('in_use_window_days', orNull(number))),
    inUseEndEpochDay: maybe(column('in_use_end_epoch_day', orNull(epochDay))),
    leadTimeDays: maybe(column('lead_time_days', orNull(number))),
    dosesPerUnit: maybe(column('doses_per_unit', orNull(number))),
    expiryEpochDay: maybe(column('expiry_epoch_day', orNull(epochDay))),
    pharmacyNote: maybe(column('pharmacy_note', orNull(text))),
    ...costFields,
    countMoment: beside(COUNT_MOMENT),
    paidDay: beside(PAID_DAY),
  },
  agree: hasWholeCost,
  discardFirst: [COUNT_MOMENT, PAID_DAY].map(
    (prefix) => `DELETE FROM pref WHERE key GLOB '${prefix}*'`,
  ),

  async prepare({ db, mode }, rows) {
    const counts = [...countsByDrug(rows)].map(([key, count]) => ({ ...count, drugKey: key }));
    return mode === 'merge' ? followNewNames(db, counts) : counts;
  },

  async finish({ db }, written) {
    // The same count may have another id here.
    const ids = await db.query<{ id: string; key: string }>(
      'SELECT uuid AS id, drug_key AS key FROM medication_stock',
    );
    for (const { id, key } of ids) {
      const { countMoment, paidDay } = written.find((one) => drugKey(one.drug) === key) ?? {};
      if (isCountMoment(countMoment)) await writePrefRow(db, COUNT_MOMENT + id, countMoment);
      if (isPaidDay(paidDay)) await writePrefRow(db, PAID_DAY + id, paidDay);
    }
  },
});

/** Older backups may hold two counts of one drug. */
export const medicationStock: typeof stock = { ...stock, identityOf: ({ id }) => id };

/**
 * A count that got another name for its drug on the other device stays the same count. Where both
 * devices have counted a drug, they get the same id for it: a later name is followed from there.
 */
const followNewNames = async <Row extends Count & { readonly drugKey: string }>(
  db: TransactionScope,
  counts: readonly Row[],
): Promise<Row[]> => {
  let here = await db.query<{ id: string; key: string; updatedAt: number }>(
    'SELECT uuid AS id, drug_key AS key, updated_at AS "updatedAt" FROM medication_stock',
  );
  const incomingIds = new Set(counts.map(({ id }) => id));
  const followed: Row[] = [];
  for (const count of counts) {
    const { id, drugKey: key, updatedAt = 0 } = count;
    const renamed = here.find((one) => one.id === id && one.key !== key);
    const twin = here.find((one) => one.id !== id && one.key === key);
    const isTwinElsewhere = twin !== undefined && incomingIds.has(twin.id);
    if (renamed && (updatedAt <= renamed.updatedAt || isTwinElsewhere)) continue;

    if (renamed && twin) {
      await leaveName(db, renamed.key, updatedAt);
      here = here.filter((one) => one !== renamed);
    } else if (renamed) {
      await db.run('UPDATE medication_stock SET drug_key = ? WHERE uuid = ?', [key, id]);
    }
    if (twin && !isTwinElsewhere && wins(count, twin)) {
      await db.run('UPDATE medication_stock SET uuid = ? WHERE uuid = ?', [id, twin.id]);
    }
    followed.push(count);
  }
  return followed;
};

/** The drug was counted under its new name, too. Only one count stays. */
const leaveName = async (db: TransactionScope, key: string, moment: number) => {
  await db.run('DELETE FROM medication_stock WHERE drug_key = ?', [key]);
  await db.run(
    "UPDATE deletion SET deleted_at = ? WHERE tbl = 'medication_stock' AND row_key = ?",
    [moment, key],
  );
};
