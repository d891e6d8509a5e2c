/** A drug's name may have been corrected on one device only: both dose logs then take the later name. */
import {
  followNewName,
  namedAfter,
  renameReminder,
  type NewName,
} from '../../../care/doses/drugNames.ts';
import { sameDrug } from '../../../rules/drugKey.ts';
import { todayEpochDay } from '../../../rules/epochDay.ts';
import type { RegimenEpisode } from '../../../care/doses/regimenEpisode.ts';
import type { TransactionScope } from '../../../sqlite/driver.ts';
import type { ArchiveJournal } from '../../archiveSections.ts';

export const agreeOnNames = async (
  scope: TransactionScope,
  journal: ArchiveJournal,
): Promise<ArchiveJournal> => {
  const rows = await scope.query<{ id: string; drug: string; updatedAt: number }>(
    'SELECT uuid AS id, drug, updated_at AS "updatedAt" FROM regimen_episode',
  );
  let agreed = journal;
  for (const { id: episodeId, drug, updatedAt } of rows) {
    const there = journal.regimenEpisodes.find(({ id }) => id === episodeId);
    if (!there || sameDrug(there.drug, drug)) continue;
    if ((there.updatedAt ?? 0) > updatedAt) {
      await followNewName(scope, { episodeId, from: drug, to: there.drug });
      await scope.run('UPDATE regimen_episode SET drug = ? WHERE uuid = ?', [
        there.drug,
        episodeId,
      ]);
    } else {
      agreed = withNewName(agreed, { episodeId, from: there.drug, to: drug });
    }
  }
  return agreed;
};

const withNewName = (journal: ArchiveJournal, name: NewName): ArchiveJournal => {
  const { regimenEpisodes, doseEvents, medicationStock, reminders } = journal;
  const { episodeId, from, to } = name;
  const episodes = regimenEpisodes.filter(({ hidden }) => !hidden) as unknown as RegimenEpisode[];
  const follows = namedAfter(episodes, name, todayEpochDay());
  const followsStock = follows.rest && !medicationStock.some(({ drug }) => sameDrug(drug, to));
  return {
    ...journal,
    regimenEpisodes: regimenEpisodes.map((one) =>
      one.id === episodeId ? { ...one, drug: to } : one,
    ),
    doseEvents: doseEvents.map((dose) => (follows.dose(dose) ? { ...dose, drug: to } : dose)),
    medicationStock: medicationStock.map((count) =>
      followsStock && sameDrug(count.drug, from) ? { ...count, drug: to } : count,
    ),
    reminders: reminders.map((one) =>
      follows.rest ? renameReminder(one, name, followsStock) : one,
    ),
  };
};
