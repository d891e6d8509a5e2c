/** Takes a regimen out of sight, and back. */
import { journal } from '#lib/data/journal.ts';
import { attemptSave } from '#lib/kit/record/saveRunners.svelte.ts';
import { offerUndo, runUndoableDelete } from '#lib/kit/record/undoWindow.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { regimenTexts as texts } from './texts.ts';

interface NamedEpisode {
  readonly id: string;
  readonly drug: string;
}

/** Its reminders go with it. Undo brings them back as they were; showing it again later doesn't. */
export const hideEpisode = ({ id, drug }: NamedEpisode) =>
  attemptSave(async () => {
    const handle = await runUndoableDelete(({ regimen }) => regimen.setEpisodeHidden(id, true));
    offerUndo(handle, texts.hidden(drug), {
      kind: 'episode-hidden',
      restored: texts.shownAgain(drug),
      couldNotUndo: texts.couldNotUndoHiding,
    });
  }, kitMessages.couldNotSaveThat);

export const showEpisodeAgain = ({ id, drug }: NamedEpisode) =>
  attemptSave(async () => {
    await journal.regimen.setEpisodeHidden(id, false);
    showToast(texts.shownAgain(drug));
  }, kitMessages.couldNotSaveThat);
