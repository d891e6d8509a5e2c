/** Takes a regimen out of sight, and back. */
import { journal } from '#lib/data/journal.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { attemptSave } from '#lib/kit/record/saveRunners.svelte.ts';
import { offerUndo, runUndoableDelete } from '#lib/kit/record/undoWindow.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { isNative } from '#lib/native/platform.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { readScheduleDraft } from './scheduleDraft.ts';
import { regimenTexts as texts } from './texts.ts';
import type { RegimenEpisode } from '#lib/data/care/doses/regimenEpisode.ts';

interface NamedEpisode {
  readonly id: string;
  readonly drug: string;
}

/** Its reminders go with it. Undo brings them back as they were; showing it again later doesn't. */
export const hideEpisode = ({ id, drug }: NamedEpisode) =>
  attemptSave(async () => {
    const handle = await runUndoableDelete(async ({ regimen, labs }) => {
      await regimen.setEpisodeHidden(id, true);
      // Blood results that wait for a dose get their timing by this, and must wait again after an undo.
      await labs.settleOpenTimings();
    });
    offerUndo(handle, texts.hidden(drug), {
      kind: 'episode-hidden',
      restored: texts.shownAgain(drug),
      couldNotUndo: texts.couldNotUndoHiding,
    });
  }, kitMessages.couldNotSaveThat);

export const showEpisodeAgain = ({ id, drug, endEpochDay }: RegimenEpisode) =>
  attemptSave(async () => {
    await journal.regimen.setEpisodeHidden(id, false);
    const isRunning = endEpochDay === null || endEpochDay > todayEpochDay();
    const isSilent = isNative() && isRunning && !(await readScheduleDraft({ id, drug })).remind;
    const message = texts.shownAgain(drug);
    showToast(isSilent ? `${message} ${texts.remindersAreOff}` : message);
  }, kitMessages.couldNotSaveThat);
