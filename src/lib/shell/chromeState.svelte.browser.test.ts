/*
 * Two effects stand in for sheets and follow one `shown` value, so a single flush opens one and
 * closes the other, and `isSheetOpen` must still answer rightly afterwards.
 */
import { flushSync } from 'svelte';
import { expect, test } from 'vitest';
import { isSheetOpen, noteOpenSheet } from './chromeState.svelte.ts';

test('a sheet counts as open when it has come while another one left', () => {
  let shown = $state('old');
  const end = $effect.root(() => {
    for (const sheet of ['new', 'old'])
      $effect(() => (shown === sheet ? noteOpenSheet() : undefined));
  });
  flushSync();
  flushSync(() => (shown = 'new'));
  expect(isSheetOpen()).toBe(true);
  flushSync(() => (shown = 'none'));
  expect(isSheetOpen()).toBe(false);
  flushSync(() => (shown = 'old'));
  expect(isSheetOpen()).toBe(true);
  end();
});
