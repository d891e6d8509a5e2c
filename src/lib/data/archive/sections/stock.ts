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
import { column, flag, maybe, uuid, type Field } from '../rows/fields.ts';
import { tableSection } from '../rows/tableSection.ts';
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
import type { TransactionScope } from '../../sqlite/driver.ts';
import type { ArchivedRow } from '../rows/archiveSection.ts';

interface Count extends ArchivedRow {
  readonly id: string;
  readonly drug: string;
}

/** Each drug has one count, whatever the capitals of its name. */
const countsByDrug = <Row extends Count>(counts: readonly Row[]) =>
  new Map(counts.map((count) => [drugKey(count.drug), count]));

const isRunOutSource = (source: string | null | undefined) =>
  source?.startsWith(STOCK_REMINDER_SOURCE_PREFIX) ?? false;

export const reminders = tableSection({
  table: 'reminder',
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
    if (autoSource == null || isRunOutSource(autoSource)) return autoSource ?? undefined;
    return [autoSource, reminderRuleKey(reminder)].join('\n');
  },

  /** Older backups write the drug's name as it was typed. */
  prepare: async (_, rows) =>
    rows.map((reminder) => {
      const { autoSource } = reminder;
      if (!isRunOutSource(autoSource)) return reminder;
      const drug = autoSource!.slice(STOCK_REMINDER_SOURCE_PREFIX.length);
      return { ...reminder, autoSource: stockReminderSource(drug) };
    }),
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
    // The later change decides the id, too: so both devices know the count even when its drug is renamed.
    id: column('uuid', nonBlankText),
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
    // Here, the count may have another id than in the backup.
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
 * A count that got another name for its drug on the other device stays the same count. If the drug is counted under
 * its new name here, too, the later count stays.
 */
const followNewNames = async <Row extends Count & { readonly drugKey: string }>(
  db: TransactionScope,
  counts: readonly Row[],
): Promise<Row[]> => {
  const here = await db.query<{ id: string; key: string; updatedAt: number }>(
    'SELECT uuid AS id, drug_key AS key, updated_at AS "updatedAt" FROM medication_stock',
  );
  const followed: Row[] = [];
  for (const count of counts) {
    const { id, drugKey: key, updatedAt = 0 } = count;
    const known = here.find((one) => one.id === id && one.key !== key);
    if (known && updatedAt <= known.updatedAt) {
      // Otherwise the old name would come back once another count has taken this one's place here.
      if (updatedAt < known.updatedAt) {
        await db.run(
          `INSERT INTO deletion (tbl, row_key, deleted_at) VALUES ('medication_stock', ?, ?)
           ON CONFLICT DO NOTHING`,
          [key, updatedAt],
        );
      }
      continue;
    }
    if (known && here.some((one) => one.key === key)) {
      await db.run('DELETE FROM medication_stock WHERE uuid = ?', [id]);
      // Whoever has counted anew under the old name since then keeps that count.
      await db.run(
        "UPDATE deletion SET deleted_at = ? WHERE tbl = 'medication_stock' AND row_key = ?",
        [known.updatedAt, known.key],
      );
    } else if (known) {
      await db.run('UPDATE medication_stock SET drug_key = ? WHERE uuid = ?', [key, id]);
    }
    followed.push(count);
  }
  return followed;
};
