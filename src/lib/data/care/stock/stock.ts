/** Medication as the person last counted it, one count for each drug, with its reminder to order. */
import { drugKey, sameDrug } from '../../rules/drugKey.ts';
import {
  epochDayOfTimestamp,
  startOfDayTimestamp,
  timestampOfDayAndTime,
  type EpochDay,
} from '../../rules/epochDay.ts';
import { stockReminderSource, type Reminder } from '../../rules/reminderRules.ts';
import {
  inTransaction,
  makeUuidTable,
  NOTHING_WRITTEN,
  price,
  yesNo,
  type JournalDatabase,
} from '../../tables/areaTable.ts';
import { nowMs } from '../../tables/recordIdentity.ts';
import { trimOrNull } from '../../tables/validation.ts';
import { autoLogTimestamp } from '../doses/doseAutoLog.ts';
import { makeDosesArea, type DosesArea } from '../doses/doses.ts';
import { remindedMoment } from '../doses/doseTimes.ts';
import { makeRegimenArea, type RegimenArea } from '../doses/regimen.ts';
import { resolveDoseDrug } from '../doses/regimenEpisode.ts';
import { makeRemindersArea } from '../reminders.ts';
import {
  forgetCountMoment,
  isSameCount,
  noteCountMoment,
  readCountMoments,
  readNewMoment,
  startOfMinute,
} from './countMoments.ts';
import { forgetPaidDay, notePaidDay, readPaidDay } from './paidDays.ts';
import { plannedUse } from './plannedDoses.ts';
import {
  decideRunOutReminder,
  projectStocks,
  reorderByEpochDay,
  type CountedStock,
  type RunOutDecision,
  type StockKnowledge,
  type StockProjection,
} from './stockProjection.ts';
import { NO_COST, normalizeCost, type Cost } from '../../rules/cost.ts';
import type { SqlValue } from '../../sqlite/driver.ts';
import type { DoseEvent } from '../doses/doseEvent.ts';
import type { DoseSchedule } from '../doses/doseSchedule.ts';

interface StockDetails {
  readonly openedEpochDay: EpochDay | null;
  /** How long a pack may be used once opened, or until when, as the person entered it. */
  readonly inUseWindowDays: number | null;
  readonly inUseEndEpochDay: EpochDay | null;
  readonly leadTimeDays: number | null;
  readonly dosesPerUnit: number | null;
  readonly expiryEpochDay: EpochDay | null;
  readonly pharmacyNote: string | null;
  readonly cost: Cost;
}

export interface MedicationStockEntry extends CountedStock, StockDetails {
  readonly id: string;
  readonly unit: string;
  readonly reminderEverCreated: boolean;
  readonly reminderDismissed: boolean;
}

type StockUpsert = Pick<MedicationStockEntry, 'drug' | 'quantity' | 'unit' | 'recordedEpochDay'> &
  Partial<Omit<StockDetails, 'cost'>> & {
    readonly id?: string;
    readonly cost?: Partial<Cost> | null;
    /**
     * When the person counted. Given also if they came to the same number as before. The count may be saved only
     * after midnight.
     */
    readonly countedAt?: number;
  };

export interface StockItem {
  readonly entry: MedicationStockEntry;
  readonly projection: StockProjection;
  readonly reorderByEpochDay: EpochDay | null;
}

const NO_DETAILS: StockDetails = {
  openedEpochDay: null,
  inUseWindowDays: null,
  inUseEndEpochDay: null,
  leadTimeDays: null,
  dosesPerUnit: null,
  expiryEpochDay: null,
  pharmacyNote: null,
  cost: NO_COST,
};

const makeStockTable = (db: JournalDatabase) =>
  makeUuidTable<Omit<MedicationStockEntry, 'id'>>(db, {
    table: 'medication_stock',
    columns: {
      // Two spellings of a name are one drug.
      drug: {
        names: ['drug', 'drug_key'],
        write: (drug) => [drug, drugKey(drug)],
        read: (row) => String(row.drug),
      },
      quantity: 'quantity',
      unit: 'unit',
      recordedEpochDay: 'recorded_epoch_day',
      reminderEverCreated: yesNo('reminder_ever_created'),
      reminderDismissed: yesNo('reminder_dismissed'),
      openedEpochDay: 'opened_epoch_day',
      inUseWindowDays: 'in_use_window_days',
      inUseEndEpochDay: 'in_use_end_epoch_day',
      leadTimeDays: 'lead_time_days',
      dosesPerUnit: 'doses_per_unit',
      expiryEpochDay: 'expiry_epoch_day',
      pharmacyNote: 'pharmacy_note',
      cost: price,
    },
  });

const findReminder = (reminders: readonly Reminder[], drug: string) =>
  reminders.find(({ autoSource }) => autoSource === stockReminderSource(drug));

const remove = async (scope: JournalDatabase, id: string) => {
  await makeStockTable(scope).delete(id);
  await forgetCountMoment(scope, id);
  await forgetPaidDay(scope, id);
};

const hasPrice = (cost: StockUpsert['cost']) => cost?.amount != null || cost?.refunded === true;

/** A refill of a drug that is there already: what isn't filled in stays as it was. */
const keepWhatIsEmpty = (given: StockUpsert, known: MedicationStockEntry): StockUpsert => {
  const opened = given.openedEpochDay == null ? known : given;
  const [unit, knownUnit] = [given, known].map((one) => one.unit.trim().toLowerCase());
  return {
    ...given,
    openedEpochDay: opened.openedEpochDay,
    inUseWindowDays: opened.inUseWindowDays,
    inUseEndEpochDay: opened.inUseEndEpochDay,
    leadTimeDays: given.leadTimeDays ?? known.leadTimeDays,
    // Ten doses in a vial aren't ten in a tablet.
    dosesPerUnit: given.dosesPerUnit ?? (unit === knownUnit ? known.dosesPerUnit : null),
    expiryEpochDay: given.expiryEpochDay ?? known.expiryEpochDay,
    pharmacyNote: trimOrNull(given.pharmacyNote) ?? known.pharmacyNote,
    cost: hasPrice(given.cost) ? given.cost : known.cost,
  };
};

/** A price keeps the day on which it was paid, also with a new count. If only the count's day is corrected, it follows. */
const findPaidDay = async (
  scope: JournalDatabase,
  given: StockUpsert,
  { cost }: StockUpsert,
  counted: MedicationStockEntry | undefined,
  replaced: MedicationStockEntry | undefined,
): Promise<EpochDay> => {
  const isBought = given.id === undefined && hasPrice(given.cost);
  const { amount, currency } = normalizeCost(cost);
  const priced = [counted, replaced].find(
    (one) => one && one.cost.amount === amount && one.cost.currency === currency,
  );
  if (isBought || !priced) return given.recordedEpochDay;
  const paidDay = await readPaidDay(scope, priced.id);
  const isNewCount = given.countedAt !== undefined || given.quantity !== priced.quantity;
  const isCorrected = !isNewCount && paidDay === priced.recordedEpochDay;
  return isCorrected ? given.recordedEpochDay : paidDay;
};

/** A dose that a schedule has logged was taken at the time of its reminder, until the person corrects it. */
const momentTaken = (
  { timestamp, autoLogSlot: slot }: DoseEvent,
  schedules: readonly DoseSchedule[],
): number => {
  const schedule = schedules.find(({ episodeId }) => episodeId === slot?.episodeId);
  if (!slot || !schedule) return timestamp;
  const logged = autoLogTimestamp({ ...slot, amount: null }, schedule.dosesPerDay);
  return (timestamp === logged && remindedMoment(slot, schedules)) || timestamp;
};

export const makeStockArea = (
  db: JournalDatabase,
  doses: Pick<
    DosesArea,
    | 'countConsumingDosesByDrug'
    | 'getTakenDoses'
    | 'getDosesForSlots'
    | 'getSchedules'
    | 'getPauses'
  >,
  regimen: Pick<RegimenArea, 'getEpisodes' | 'getHiddenEpisodes'>,
) => {
  const getEntries = (): Promise<MedicationStockEntry[]> =>
    makeStockTable(db).read('ORDER BY drug');

  const getProjections = async (today: EpochDay): Promise<StockItem[]> => {
    const entries = await getEntries();
    if (entries.length === 0) return [];
    const [episodes, hidden, schedules, pauses, near, momentOf] = await Promise.all([
      regimen.getEpisodes(),
      regimen.getHiddenEpisodes(),
      doses.getSchedules(),
      doses.getPauses(),
      doses.getDosesForSlots(today, today),
      readCountMoments(db),
    ]);
    const care = { episodes, schedules, pauses, doses: near };
    /** With hidden regimens, if there are no others: they may have ended, and then the stock needs no refill. */
    const regimensOf = (name: string) => {
      const [shown, others] = [episodes, hidden].map((all) =>
        all.filter(({ drug }) => sameDrug(drug, name)),
      );
      return shown.length > 0 ? shown : others;
    };

    /** The last day with a logged dose, taken or skipped. */
    const readLastLogged = async (name: string, countedAt: number): Promise<EpochDay> => {
      const logged = await db.query<{ drug: string | null; last: number }>(
        'SELECT drug, max(timestamp) AS last FROM dose_event WHERE timestamp > ? GROUP BY drug',
        [countedAt],
      );
      const own = logged.filter(({ drug }) => !drug || sameDrug(drug, name));
      return epochDayOfTimestamp(Math.max(countedAt, ...own.map(({ last }) => last)));
    };

    /** All doses since the count, down to the hour. */
    const readCount = async (entry: MedicationStockEntry): Promise<StockKnowledge> => {
      const moment = momentOf(entry);
      const countedAt = moment?.at ?? startOfDayTimestamp(entry.recordedEpochDay);
      const loggedUntil = await readLastLogged(entry.drug, countedAt);
      const known = {
        planned: plannedUse(entry.drug, care, today, countedAt, loggedUntil),
        regimens: regimensOf(entry.drug),
      };
      if (!moment) return { countedDay: entry.recordedEpochDay, takenBefore: 0, ...known };
      const { at, dosesBefore, dueTimes } = moment;
      const countedDay = epochDayOfTimestamp(at);
      const then = schedules.map((one) => ({
        ...one,
        times: dueTimes[one.episodeId] ?? one.times,
      }));
      const inCount = (await doses.getTakenDoses(countedDay, countedDay)).filter((dose) => {
        const isBefore =
          momentTaken(dose, then) < startOfMinute(at) || dosesBefore.includes(dose.id);
        const { drug } = resolveDoseDrug(episodes, dose);
        return isBefore && dose.status !== 'skipped' && sameDrug(drug ?? '', entry.drug);
      });
      return { countedDay, takenBefore: inCount.length, ...known };
    };
    const projections = await projectStocks(
      entries,
      await Promise.all(entries.map(readCount)),
      episodes,
      today,
      (segments) => doses.countConsumingDosesByDrug(segments),
    );
    return entries.map((entry, index) => ({
      entry,
      projection: projections[index],
      reorderByEpochDay: reorderByEpochDay(projections[index].runOutEpochDay, entry.leadTimeDays),
    }));
  };

  return {
    getEntries,
    getProjections,

    /** A new count of a drug takes the place of the last one, and asks for its reminder anew. */
    upsertEntry: (given: StockUpsert): Promise<string> =>
      inTransaction(db, async (scope) => {
        const table = makeStockTable(scope);
        const reminders = makeRemindersArea(scope);
        const all = await reminders.getReminders();
        const drug = given.drug.trim();
        const [namesake] = await table.read('WHERE drug_key = ?', [drugKey(drug)]);

        const findCounted = async () => {
          if (given.id === undefined) return namesake;
          const [stored] = await table.read('WHERE uuid = ?', [given.id]);
          if (!stored) throw new Error(`unknown stock entry ${given.id}`);
          if (sameDrug(stored.drug, drug)) return stored;
          const outdated = findReminder(all, stored.drug);
          if (outdated) await reminders.deleteReminder(outdated.id);
          return stored;
        };

        const counted = await findCounted();
        // Whoever changes something else hasn't counted anew.
        const isOldCount =
          given.id !== undefined &&
          given.countedAt === undefined &&
          counted &&
          isSameCount(counted, given);
        const moment = isOldCount
          ? (await readCountMoments(scope))(counted)
          : await readNewMoment(scope, given, given.countedAt);
        // Another count of the drug is there already: this one takes its place.
        const replaced = namesake?.id === given.id ? undefined : namesake;
        const entry = replaced ? keepWhatIsEmpty(given, replaced) : given;
        const paidDay = await findPaidDay(scope, given, entry, counted, replaced);
        if (replaced && replaced.id !== counted?.id) await remove(scope, replaced.id);
        const id = await table.upsert({
          ...NO_DETAILS,
          ...entry,
          id: counted?.id,
          drug,
          pharmacyNote: trimOrNull(entry.pharmacyNote),
          cost: { ...NO_COST, ...entry.cost },
          reminderEverCreated: findReminder(all, drug) !== undefined,
          reminderDismissed: false,
        });
        await noteCountMoment(scope, id, given, moment);
        await notePaidDay(scope, id, normalizeCost(entry.cost), paidDay);
        return id;
      }),

    deleteEntry: (id: string): Promise<void> =>
      inTransaction(db, async (scope) => {
        const table = makeStockTable(scope);
        const [stored] = await table.read('WHERE uuid = ?', [id]);
        if (!stored) return;
        const reminders = makeRemindersArea(scope);
        const reminder = findReminder(await reminders.getReminders(), stored.drug);
        if (reminder) await reminders.deleteReminder(reminder.id);
        await remove(scope, id);
      }),

    /** Brings the reminders to order in line with what the doses say. */
    reconcileRunOutReminders: (today: EpochDay): Promise<void | typeof NOTHING_WRITTEN> =>
      inTransaction(db, async (scope) => {
        const regimenNow = makeRegimenArea(scope);
        const stockNow = makeStockArea(scope, makeDosesArea(scope, regimenNow), regimenNow);
        const items = await stockNow.getProjections(today);
        if (items.length === 0) return NOTHING_WRITTEN;

        const all = await makeRemindersArea(scope).getReminders();
        const isTooLateToday = timestampOfDayAndTime(today, REMINDER_TIME) <= nowMs();
        let wrote = false;
        for (const { entry, projection } of items) {
          const reminder = findReminder(all, entry.drug);
          const { reminderEverCreated: everCreated, reminderDismissed: dismissed } = entry;
          const decision = decideRunOutReminder(
            { everCreated, dismissed },
            projection,
            reminder ? { id: reminder.id, epochDay: reminder.epochDay ?? today } : null,
            today,
            isTooLateToday,
          );
          // A reminder that is switched off stays: a new one would ring again.
          const isKept = decision.kind === 'clear' && !reminder!.enabled;
          if (decision.kind === 'none' || isKept) continue;
          await carryOut(scope, entry, decision);
          wrote = true;
        }
        return wrote ? undefined : NOTHING_WRITTEN;
      }),
  };
};

const REMINDER_TIME = '09:00';

/**
 * The app does this by itself, and may not know yet what the person did on another device. So the time of change
 * moves on by only 1 to 3 ms, and any change by the person wins in a merge. Of two devices, the one that knows
 * more of the reminder wins.
 */
const carryOut = async (
  scope: JournalDatabase,
  { id, drug }: MedicationStockEntry,
  decision: RunOutDecision,
) => {
  const reminders = makeRemindersArea(scope);
  const note = async (flags: Readonly<Record<string, SqlValue>>, ageing: number) => {
    const columns = Object.keys(flags).map((column) => `${column} = ?`);
    await scope.run(
      `UPDATE medication_stock SET ${columns.join(', ')}, updated_at = updated_at + ? WHERE uuid = ?`,
      [...Object.values(flags), ageing, id],
    );
  };

  switch (decision.kind) {
    case 'mark-dismissed':
      return note({ reminder_dismissed: 1 }, 3);
    case 'clear':
      await reminders.deleteReminder(decision.reminderId);
      // The deletion must not reach other devices, which may know of doses that make the reminder necessary.
      await scope.run("DELETE FROM deletion WHERE tbl = 'reminder' AND row_key = ?", [
        decision.reminderId,
      ]);
      return note({ reminder_ever_created: 0, reminder_dismissed: 0 }, 1);
    case 'update':
      await scope.run(
        `UPDATE reminder SET epoch_day = ?, auto_source = ?, updated_at = updated_at + 1
         WHERE uuid = ?`,
        [decision.epochDay, stockReminderSource(drug), decision.reminderId],
      );
      return undefined;
    case 'create':
      await reminders.upsertReminder({
        title: drug,
        time: REMINDER_TIME,
        recurrence: null,
        interval: null,
        anchorEpochDay: null,
        epochDay: decision.epochDay,
        enabled: true,
        autoSource: stockReminderSource(drug),
      });
      return note({ reminder_ever_created: 1, reminder_dismissed: 0 }, 2);
  }
};
