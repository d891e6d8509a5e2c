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
  const hasReminders = ({ id }: RegimenEpisode) =>
    reminders.some(
      (one) =>
        one.autoSource === doseReminderSource(id) ||
        isLinkedReminder(one, drug) ||
        isOwnReminderForDrug(one, drug),
    );
  return hadSchedule
    ? ofDrug.findLast((episode) => episode.endEpochDay === null && !hasReminders(episode))
    : undefined;
};
