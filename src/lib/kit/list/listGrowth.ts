/** Tells the rows of a long list that they come as part of a further batch. */
import { getContext, setContext } from 'svelte';

const CONTEXT = Symbol('list growth');

export const setListGrowth = (isGrowing: () => boolean) => setContext(CONTEXT, isGrowing);

export const getListGrowth = (): (() => boolean) =>
  getContext<(() => boolean) | undefined>(CONTEXT) ?? (() => false);
