/**
 * When the name of a regimen's drug is corrected, what the person has logged, counted and is reminded of
 * under the old one follows.
 *
 * None of it counts as changed: a dose that another device has corrected meanwhile is the later word, and
 * gets its new name there, when that device hears of it.
 */
import { drugKey, sameDrug } from '../../rules/drugKey.ts';
import { startOfDayTimestamp, todayEpochDay, type EpochDay } from '../../rules/epochDay.ts';
import { stockReminderSource } from '../../rules/reminderRules.ts';
import { makeRemindersArea } from '../reminders.ts';
import { readEpisodes } from './regimenRows.ts';
import { resolveDoseEpisode, type RegimenEpisode } from './regimenEpisode.ts';
import type { JournalDatabase } from '../../tables/areaTable.ts';

export interface NewName {
  readonly episodeId: string;
  readonly from: string;
  readonly to: string;
}

interface NamedDose {
  readonly timestamp: number;
  readonly drug?: string | null;
  readonly route: string;
  readonly autoLogEpisodeId?: string | null;
}

interface NamedReminder {
  readonly title: string;
  readonly drug?: string | null;
  readonly autoSource?: string | null;
}

/** What gets the new name, while `episodes` still have the old one. */
export const namedAfter = (
  episodes: readonly RegimenEpisode[],
  { episodeId, from, to }: NewName,
  today: EpochDay,
) => {
  const renamed = episodes.map((one) => (one.id === episodeId ? { ...one, drug: to } : one));
  const isOfRegimen = (all: readonly RegimenEpisode[], dose: NamedDose) =>
    resolveDoseEpisode(all, dose).episode?.id === episodeId;
  return {
    dose: (dose: NamedDose) => {
      if (dose.autoLogEpisodeId) return dose.autoLogEpisodeId === episodeId;
      if (!dose.drug || !sameDrug(dose.drug, from)) return false;
      // If the new name is another regimen's, a second correction couldn't tell their doses apart any more.
      return isOfRegimen(episodes, dose) && isOfRegimen(renamed, { ...dose, drug: to });
    },
    /** The drug's stock and the person's own reminders. They stay if another regimen of the drug still runs. */
    rest: !episodes.some(
      ({ id, drug, endEpochDay }) =>
        id !== episodeId && sameDrug(drug, from) && (endEpochDay === null || endEpochDay >= today),
    ),
  };
};

/** The reminder to order more is renamed together with the stock. */
export const renameReminder = <Named extends NamedReminder>(
  reminder: Named,
  { from, to }: NewName,
  followsStock: boolean,
): Named => {
  const { autoSource = null, drug = null } = reminder;
  const title = sameDrug(reminder.title, from) ? to : reminder.title;
  if (autoSource !== null) {
    const isToOrder = followsStock && autoSource === stockReminderSource(from);
    return isToOrder ? { ...reminder, title, autoSource: stockReminderSource(to) } : reminder;
  }
  if (drug === null) return title === reminder.title ? reminder : { ...reminder, title };
  return sameDrug(drug, from) ? { ...reminder, title, drug: to } : reminder;
};

/** Runs in the transaction that corrects the name, before the regimen gets the new one. */
export const followNewName = async (scope: JournalDatabase, name: NewName) => {
  const { episodeId, from, to } = name;
  const episodes = await readEpisodes(scope);
  const own = episodes.find(({ id }) => id === episodeId);
  if (!own || sameDrug(from, to)) return;
  const follows = namedAfter(episodes, name, todayEpochDay());
  await renameDoses(scope, own, name, follows.dose);
  if (!follows.rest) return;
  const hasStock = await renameStock(scope, name);
  for (const reminder of await makeRemindersArea(scope).getReminders()) {
    const renamed = renameReminder(reminder, name, hasStock);
    if (renamed === reminder) continue;
    await scope.run('UPDATE reminder SET title = ?, drug = ?, auto_source = ? WHERE uuid = ?', [
      renamed.title,
      renamed.drug,
      renamed.autoSource,
      reminder.id,
    ]);
  }
};

/** If there is a count under the new name already, both stay, and the person sees them. */
const renameStock = async (scope: JournalDatabase, { from, to }: NewName): Promise<boolean> => {
  const { changes } = await scope.run(
    `UPDATE medication_stock SET drug = ?1, drug_key = ?2,
       -- An earlier count under that name may have been deleted.
       updated_at = max(updated_at, coalesce((SELECT deleted_at + 1 FROM deletion
         WHERE tbl = 'medication_stock' AND row_key = ?2), 0))
     WHERE drug_key = ?3 AND NOT EXISTS (SELECT 1 FROM medication_stock WHERE drug_key = ?2)`,
    [to, drugKey(to), drugKey(from)],
  );
  return changes > 0;
};

const renameDoses = async (
  scope: JournalDatabase,
  { startEpochDay, endEpochDay }: RegimenEpisode,
  { episodeId, to }: NewName,
  follows: (dose: NamedDose) => boolean,
) => {
  const doses = await scope.query<NamedDose & { readonly id: string }>(
    `SELECT uuid AS id, timestamp, drug, route, auto_log_episode_uuid AS "autoLogEpisodeId"
     FROM dose_event WHERE auto_log_episode_uuid = ? OR (timestamp >= ? AND timestamp < ?)`,
    [
      episodeId,
      startOfDayTimestamp(startEpochDay),
      endEpochDay === null ? Number.MAX_SAFE_INTEGER : startOfDayTimestamp(endEpochDay + 1),
    ],
  );
  const ids = doses.filter(follows).map(({ id }) => id);
  await scope.run('UPDATE dose_event SET drug = ? WHERE uuid IN (SELECT value FROM json_each(?))', [
    to,
    JSON.stringify(ids),
  ]);
};
