import { liveAnswer } from '#lib/data/journal.ts';
import { buildAgenda, readAgendaInputs } from '#lib/journal-views/agenda/agenda.ts';
import { trackTodayEpochDay } from '#lib/shell/dayClock.svelte.ts';

/** What comes up, for a component's setup. Doses that a tile already shows are left out. */
export const readAgenda = (areDosesTold: () => boolean, isLateDoseTold: () => boolean) => {
  const inputs = liveAnswer(trackTodayEpochDay, readAgendaInputs);

  // Where the last dose has just gone, its days are read anew before they show.
  let tellsDoses = $state(false);
  $effect.pre(() => {
    if (areDosesTold()) tellsDoses = false;
    else if (!inputs.running) tellsDoses = true;
  });

  const agenda = $derived.by(() => {
    if (!inputs.value) return undefined;
    const marks = inputs.value.marks.filter(({ kind }) => tellsDoses || kind !== 'doseSlot');
    const doses = isLateDoseTold() ? ({ reason: 'noEpisode' } as const) : inputs.value.doses;
    return buildAgenda({ ...inputs.value, marks, doses });
  });

  return {
    get ready() {
      return !inputs.loading;
    },
    get value() {
      return agenda;
    },
  };
};
