/** Lets an entry's card grow into the entry's screen. */
import { flushSync } from 'svelte';
import { isMotionReduced } from './tokens.ts';

const opening = $state({ entryId: undefined as number | undefined });

/** The next screen change must find the mark on the card, so it is drawn at once. */
export const markEntryOpening = (entryId: number) => {
  if (!isMotionReduced()) flushSync(() => (opening.entryId = entryId));
};

export const entryOpenTransitionName = (entryId: number | undefined) =>
  entryId !== undefined && opening.entryId === entryId ? 'entry-open' : undefined;

export const clearEntryOpening = () => {
  if (opening.entryId !== undefined) flushSync(() => (opening.entryId = undefined));
};
