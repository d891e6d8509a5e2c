/** Lets what is typed into a working copy come back after a lock. */
import { onDestroy, tick, untrack } from 'svelte';
import { deepClone } from './editorModel.ts';
import { createFormKeeper } from './formKeeper.svelte.ts';
import type { WorkingCopy } from './workingCopy.svelte.ts';

interface Keeping<Value extends object> {
  /** Tells the forms of a screen apart. */
  readonly form: string;
  /** Of the record; a new one has none. */
  readonly id?: string;
  /** For a form that the person opens first: what it begins with; nothing while that isn't read. */
  blank?(): Value | undefined;
  /** The person has left the form, so that nothing of it is kept. */
  isLeft(): boolean;
}

/** For a component's setup. */
export const keepWorkingCopy = <Value extends object>(
  copy: WorkingCopy<Value | null>,
  { form, id, blank, isLeft }: Keeping<Value>,
) => {
  const keeper = createFormKeeper(form);
  let hasResumed = false;
  $effect(() => {
    if (hasResumed || !keeper.ready) return;
    if (!copy.value && blank && keeper.taken?.id === id) copy.value = blank() ?? null;
    if (!copy.value) return;
    hasResumed = true;
    untrack(() => {
      if (!copy.changed) copy.change(keeper.resume(id, copy.value!, true));
    });
  });
  $effect(() => {
    const value = deepClone(copy.value);
    const isKept = copy.changed && !isLeft();
    untrack(() => {
      if (value && isKept) keeper.keep(id, value, copy.saved ?? {});
      else keeper.forget();
    });
  });
  // A save can take the form away at once, before the effect above hears of it.
  onDestroy(() => {
    if (isLeft()) keeper.forget();
    // Until then, the copy reads as it was before the save.
    else void tick().then(() => copy.changed || keeper.forget());
  });
};
