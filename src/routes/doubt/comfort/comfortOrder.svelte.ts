/** The list in the order that the person has just given it, before the journal has it, too. */
import { untrack } from 'svelte';
import { journal } from '#lib/data/journal.ts';
import type { ComfortItem } from '#lib/data/transition/comfortItems.ts';
import { attemptSave } from '#lib/kit/record/saveRunners.svelte.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';

const idsOf = (items: readonly ComfortItem[]) => items.map(({ id }) => id);

/** For a component's setup. */
export const followComfortOrder = (stored: () => readonly ComfortItem[]) => {
  let pending = $state.raw<readonly string[]>();

  const items = $derived.by(() => {
    const moved = pending?.flatMap((id) => stored().find((item) => item.id === id) ?? []);
    return moved?.length === stored().length ? moved : stored();
  });

  $effect.pre(() => {
    const ids = idsOf(stored());
    const wanted = untrack(() => pending);
    if (wanted?.length !== ids.length || wanted.join() === ids.join()) pending = undefined;
  });

  return {
    get items() {
      return items;
    },
    get ids() {
      return idsOf(items);
    },
    async change(order: readonly string[]) {
      pending = order;
      const isSaved = await attemptSave(
        () => journal.comfortItems.reorder(order),
        kitMessages.couldNotSaveThat,
      );
      // A later order may still succeed.
      if (!isSaved && pending === order) pending = undefined;
    },
  };
};
