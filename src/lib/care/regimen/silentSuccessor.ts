/**
 * Reminders go with the end of their regimen, and the one that takes its place doesn't inherit them:
 * whoever was used to being reminded must be told.
 */
import { journal } from '#lib/data/journal.ts';
import { sameDrug } from '#lib/data/rules/drugKey.ts';
import {
  doseReminderSource,
  isLinkedReminder,
  isOwnReminderForDrug,
} from '#lib/data/rules/reminderRules.ts';
import { isNative } from '#lib/native/platform.ts';
import { regimenTexts as texts } from './texts.ts';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';

/** The drug's regimen that goes on without reminders, after one with a schedule that ends. */
export const findSilentSuccessor = async (drug: string): Promise<RegimenEpisode | undefined> => {
  if (!isNative()) return undefined;
  const [episodes, schedules, reminders] = await Promise.all([
    journal.regimen.getEpisodes(),
    journal.doses.getSchedules(),
    journal.reminders.getReminders(),
  ]);
  const ofDrug = episodes.filter((episode) => sameDrug(episode.drug, drug));
  const hadSchedule = ofDrug.some(
    ({ id, endEpochDay }) =>
      endEpochDay !== null && schedules.some(({ episodeId }) => episodeId === id),
  );
  const isOwnRinging = reminders.some(
    (one) =>
      one.enabled &&
      one.recurrence !== null &&
      (isLinkedReminder(one, drug) || isOwnReminderForDrug(one, drug)),
  );
  if (!hadSchedule || isOwnRinging) return undefined;
  const hasReminders = ({ id }: RegimenEpisode) =>
    reminders.some(({ autoSource }) => autoSource === doseReminderSource(id));
  return ofDrug.findLast((episode) => episode.endEpochDay === null && !hasReminders(episode));
};

export interface Successor {
  readonly episode: RegimenEpisode;
  /** What the person must know of the new regimen. */
  readonly lines: readonly string[];
}

/**
 * A dose is raised with a new regimen. Until that has a schedule, its doses are neither expected nor logged by
 * themselves. And a stock that was counted in the old doses may last only half as long.
 */
export const describeSuccessor = async (id: string): Promise<Successor | undefined> => {
  const [episodes, schedules, stock] = await Promise.all([
    journal.regimen.getEpisodes(),
    journal.doses.getSchedules(),
    journal.stock.getEntries(),
  ]);
  const episode = episodes.find((one) => one.id === id);
  if (!episode || episode.endEpochDay !== null) return undefined;
  const { drug, dose, doseUnit } = episode;
  const others = episodes.filter((one) => one !== episode && sameDrug(one.drug, drug));
  // The regimen before may not have been ended yet.
  const hadSchedule = others.some(({ id: other }) =>
    schedules.some(({ episodeId }) => episodeId === other),
  );
  const before = others.at(-1);
  const isOtherDose = before && (before.dose !== dose || before.doseUnit !== doseUnit);
  const isSilent = (await findSilentSuccessor(drug))?.id === id;
  const lines = [
    isSilent ? texts.noRemindersYet : hadSchedule && texts.noScheduleYet,
    isOtherDose && stock.some((entry) => sameDrug(entry.drug, drug)) && texts.countStock,
  ].filter((line) => typeof line === 'string');
  return lines.length > 0 ? { episode, lines } : undefined;
};
