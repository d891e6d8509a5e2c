/*
 * Renders the calendar's controls in a browser at three widths and picks each option of the
 * combobox in turn. The container must have the same height whichever name is shown.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { openJournal } from '../../../test/openJournal.ts';
import CalendarControls from './CalendarControls.svelte';

/** The columns of phones 320, 360 and 390 px wide. */
test.each([272, 312, 342])(
  'in %i px the days keep their place under a longer name',
  async (width) => {
    await page.viewport(width, 600);
    await openJournal();
    const handlers = { onStep: () => {}, onToggle: () => {} };
    const { container } = await render(CalendarControls, {
      open: false,
      controls: '',
      ...handlers,
    });

    // A set keeps equal heights once, so a steady layout leaves exactly one.
    const heights = new Set<number>();
    for (const { label } of container.querySelectorAll('option')) {
      await page.getByRole('combobox').selectOptions(label);
      await expect.element(page.getByText(label, { exact: true }).last()).toBeVisible();
      heights.add(container.offsetHeight);
    }
    // With no options the loop would measure nothing, and with one it would have nothing to
    // compare.
    expect(container.querySelectorAll('option').length).toBeGreaterThan(2);
    expect([...heights]).toHaveLength(1);
  },
);
