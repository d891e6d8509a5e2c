/** Reads regimen episodes, as they are now. */
import type { JournalDatabase } from '../../tables/areaTable.ts';
import type { RegimenEpisode } from './regimenEpisode.ts';

interface EpisodeRow {
  readonly uuid: string;
  readonly drug: string;
  readonly drug_class: string;
  readonly ester: string | null;
  readonly dose: number;
  readonly dose_unit: string;
  readonly route: string;
  readonly interval: string;
  readonly start_epoch_day: number;
  readonly end_epoch_day: number | null;
  readonly end_reason: string | null;
}

const toRegimenEpisode = (row: EpisodeRow): RegimenEpisode => ({
  id: row.uuid,
  drug: row.drug,
  drugClass: row.drug_class === 'hrt' ? 'hrt' : 'other',
  ester: row.ester,
  dose: row.dose,
  doseUnit: row.dose_unit,
  route: row.route,
  interval: row.interval,
  startEpochDay: row.start_epoch_day,
  endEpochDay: row.end_epoch_day,
  endReason: row.end_reason,
});

export const readEpisodes = async (db: JournalDatabase, hidden = false) => {
  const rows = await db.query<EpisodeRow>(
    `SELECT uuid, drug, drug_class, ester, dose, dose_unit, route, interval, start_epoch_day,
       end_epoch_day, end_reason
     FROM regimen_episode WHERE hidden = ? ORDER BY start_epoch_day, id`,
    [Number(hidden)],
  );
  return rows.map(toRegimenEpisode);
};
