/** Writes one logged dose. */
import { nowMs, randomUuid, STAMP } from '../../tables/recordIdentity.ts';
import { assertChanged } from '../../tables/sqlRows.ts';
import { isPositiveAmount } from '../../tables/validation.ts';
import { doseSiteColumns, type AutoLogSlot, type DoseEvent } from './doseEvent.ts';
import { assertDoseAmount } from './doseSchedule.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';

/** Status and source default to a dose that the person took. */
export type DoseUpsert = Pick<DoseEvent, 'timestamp' | 'route' | 'dose' | 'doseUnit'> &
  Partial<Omit<DoseEvent, 'timestamp' | 'route' | 'dose' | 'doseUnit'>>;

/**
 * What a person writes down has an amount. Only an answer to a reminder may leave it open, as 0, where
 * the regimen itself names none.
 */
export const assertAmountTaken = ({ status, dose }: DoseUpsert) => {
  if (status !== 'skipped' && !isPositiveAmount(dose)) {
    throw new RangeError('actual dose amount must be finite and positive');
  }
};

const assertAmounts = ({ dose, scheduled }: DoseUpsert) => {
  assertDoseAmount(dose);
  if (scheduled) assertDoseAmount(scheduled.dose);
};

const slotColumns = (slot?: AutoLogSlot) => [
  slot?.episodeId ?? null,
  slot?.epochDay ?? null,
  slot?.indexInDay ?? null,
];

const valuesOf = (dose: DoseUpsert, changedAt: number) => [
  dose.timestamp,
  dose.route,
  dose.dose,
  dose.doseUnit,
  ...doseSiteColumns(dose),
  dose.status ?? 'taken',
  dose.scheduled?.dose ?? null,
  dose.scheduled?.route ?? null,
  dose.scheduled?.timestamp ?? null,
  dose.drug ?? null,
  dose.source ?? 'person',
  changedAt,
];

/** Nothing happens when the journal has a dose of that id. */
export const insertDose = async (
  db: JournalDatabase,
  dose: Omit<DoseUpsert, 'id'>,
  id = randomUuid(),
  changedAt = nowMs(),
): Promise<string> => {
  assertAmounts(dose);
  await db.run(
    `INSERT INTO dose_event (timestamp, route, dose, dose_unit, injection_site, vehicle,
       application_site, status, scheduled_dose, scheduled_route, scheduled_timestamp, drug,
       source, updated_at, auto_log_episode_uuid, auto_log_epoch_day, auto_log_index, uuid)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?) ON CONFLICT (uuid) DO NOTHING`,
    [...valuesOf(dose, changedAt), ...slotColumns(dose.autoLogSlot), id],
  );
  return id;
};

export const updateDose = async (
  db: JournalDatabase,
  dose: DoseUpsert,
  id: string,
): Promise<string> => {
  assertAmounts(dose);
  // A dose that the person saves as their own stops being tied to a schedule's slot.
  const keepsSlot = dose.source === 'schedule' && !dose.autoLogSlot;
  const result = await db.run(
    `UPDATE dose_event SET timestamp = ?, route = ?, dose = ?, dose_unit = ?,
       injection_site = ?, vehicle = ?, application_site = ?, status = ?, scheduled_dose = ?,
       scheduled_route = ?, scheduled_timestamp = ?, drug = ?, source = ?, ${STAMP}
       ${keepsSlot ? '' : ', auto_log_episode_uuid = ?, auto_log_epoch_day = ?, auto_log_index = ?'}
     WHERE uuid = ?`,
    [...valuesOf(dose, nowMs()), ...(keepsSlot ? [] : slotColumns(dose.autoLogSlot)), id],
  );
  assertChanged(result, `dose event: ${id}`);
  return id;
};
