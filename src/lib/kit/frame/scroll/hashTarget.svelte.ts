/** An address can point at a row of a list: `/care/regimen#<id>`. */
import { page } from '$app/state';
import { replaceRoute } from '#lib/shell/navigation/navigation.ts';
import { readHashTarget, scrollToHashTarget } from '#lib/shell/pageMemory/scrollMemory.ts';

export const currentHashTarget = () => readHashTarget(page.url.hash);

/**
 * Brings it into sight. For the setup of the component that draws the rows: they must be there. Looks again when
 * what `arrived` reads changes, as the row may come later than the others.
 */
export const showHashTarget = (arrived?: () => unknown) => {
  const forgetHash = (address: string) =>
    void replaceRoute(address, { noScroll: true, keepFocus: true });
  $effect(() => {
    arrived?.();
    scrollToHashTarget(forgetHash, page.url.hash);
  });
};
