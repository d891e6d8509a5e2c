/** At the last month or year an arrow can't be pressed any more. */
import { tick } from 'svelte';

/** Gives the focus to the arrow that leads back, instead of losing it to the page. */
export const keepArrowFocus = async ({ currentTarget }: MouseEvent) => {
  const arrow = currentTarget as HTMLButtonElement;
  await tick();
  if (arrow.disabled) arrow.parentElement?.querySelector<HTMLElement>('.icon-btn:enabled')?.focus();
};
