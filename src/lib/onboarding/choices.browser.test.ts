/*
 * Renders three setup components in a browser, with a journal opened before each test. The scale
 * checklist gets its scales from that journal, while the feature choices get their state and their
 * callback from the test. Rows, groups and modules are found by data attributes, so their wording
 * can change freely; only the disguise test depends on a text.
 */
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { openJournal } from '../../../test/openJournal.ts';
import DisguisePreview from './DisguisePreview.svelte';
import FeatureModuleChoices from './FeatureModuleChoices.svelte';
import ScaleChecklist from './ScaleChecklist.svelte';

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  await openJournal();
});

/**
 * Reads the whole document, not one container, so two lists on the page at once would run
 * together.
 */
const rows = () =>
  [...document.querySelectorAll<HTMLElement>('[data-list-row]')].map(
    ({ dataset }) => dataset.listRow,
  );

test('a hidden scale stays in sight once it was ticked, and goes when the list is opened again', async () => {
  const [hidden, other] = await journal.dimensions.getDimensions();
  await journal.dimensions.setDimensionHidden(hidden.key, true);
  const row = `scale-${hidden.key}`;
  const onToggle = () => {};

  const list = await render(ScaleChecklist, { ticked: [hidden.key], onToggle });
  await expect.poll(rows).toContain(row);
  await list.rerender({ ticked: [], onToggle });
  expect(rows()).toContain(row);
  // Without this, the row of the first list would still be found after the second is rendered.
  await list.unmount();

  await render(ScaleChecklist, { ticked: [], onToggle, addHref: '/settings/dimension' });
  expect(rows()).not.toContain(row);
  expect(rows()).toContain(`scale-${other.key}`);
  expect(rows().at(-1)).toBe('add-custom-scale');
});

test('areas stand under their groups, and a press tells what is wanted', async () => {
  const wanted: string[] = [];
  const { container } = await render(FeatureModuleChoices, {
    moduleEnabled: ({ key }) => key === 'care',
    onModuleChange: ({ key }, enabled) => wanted.push(`${key} ${enabled}`),
  });
  const groups = [...container.querySelectorAll<HTMLElement>('[data-feature-group]')];
  expect(groups.map(({ dataset }) => dataset.featureGroup)).toEqual([
    ...['health', 'body', 'transition', 'support', 'media'],
  ]);
  // `care` is on, so a press asks for false; `wear` is off, so it asks for true.
  for (const key of ['care', 'wear'])
    container.querySelector<HTMLElement>(`[data-feature-module="${key}"]`)!.click();
  expect(wanted).toEqual(['care false', 'wear true']);
});

test('who disguises the app is told that its real address stays visible', async () => {
  prefs.disguise = true;
  const { container } = await render(DisguisePreview, { on: true });
  // This is part of `disguiseLimitsOnWeb` in texts.ts, curly apostrophe included.
  expect(container.textContent).toContain('The app’s real address still appears');
  prefs.disguise = false;
});
