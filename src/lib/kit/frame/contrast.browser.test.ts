/*
 * Renders the controls once per theme, then switches the palettes in place and expects no faint
 * text under any of them.
 */
import { expect, test } from 'vitest';
import { tick } from 'svelte';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { refreshBrandMotif } from '#lib/theme/brandMotif.svelte.ts';
import { palettes } from '#lib/theme/palettes.ts';
import { findFaintTexts } from '../../../../test/faintTexts.ts';
import EveryControl from './EveryControl.test.svelte';

const ALL_PALETTES_MS = 60_000;

test.each(['light', 'dark'])(
  'every palette can be read in the %s theme',
  { timeout: ALL_PALETTES_MS },
  async (theme) => {
    const { dataset } = document.documentElement;
    Object.assign(dataset, { theme, a11yMotion: 'reduce' });
    await page.viewport(2000, 1800);
    await render(EveryControl);
    // Measuring starts only when all three pills are shown.
    await expect.poll(() => document.querySelectorAll('.segment-pill.is-shown').length).toBe(3);

    for (const { name } of palettes) {
      dataset.palette = name;
      // The motif is refreshed after the palette is set, and `tick` lets Svelte update the page
      // before texts are measured.
      refreshBrandMotif(document);
      await tick();
      expect(findFaintTexts(), name).toEqual([]);
    }
  },
);
