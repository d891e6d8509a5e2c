import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { currentBoot, dispatchBootEvent } from '#lib/lock/start/boot.svelte.ts';
import { sessionLock } from '#lib/lock/session/openJournal.ts';
import {
  beginStepBackPreview,
  cancelStepBackPreview,
  moveStepBackPreview,
  takeStepBack,
} from '#lib/shell/navigation/stepBack.ts';
import { refreshBrandMotif } from '#lib/theme/brandMotif.svelte.ts';
import { openJournal } from '../../../test/openJournal.ts';
import EntryEditor from './EntryEditor.svelte';
import { scrollSectionIntoView, scrollToOpenSection } from './sectionScroll.ts';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const press = (selector: string) => find(selector)!.click();
const chip = (key: string) => `[data-section-chip="${key}"]`;

let modeId: string;

beforeEach(async () => {
  localStorage.clear();
  document.documentElement.dataset.a11yMotion = 'reduce';
  refreshBrandMotif(document);
  const { db } = await openJournal({
    hold: async ({ presentations }) => {
      modeId = (await presentations.addPresentation('At work', 1)).id;
    },
  });
  sessionLock.adopt(new Uint8Array(32).fill(7), db);
  if (currentBoot().status === 'booting') dispatchBootEvent({ type: 'journal-opened', journal });
});

/** An entry as older settings left it. */
const openEntry = async () => {
  const entryId = await journal.entries.upsertEntry({
    epochDay: todayEpochDay(),
    mood: 3,
    dims: { agender_gendered: 40 },
    presentationId: modeId,
  });
  await render(EntryEditor, { entryId });
  await expect.poll(() => find('[data-save]:enabled')).toBeTruthy();
  return () => journal.entries.getEntry(entryId);
};

test('an entry shows its parts, and what is changed in them is saved with the rest', async () => {
  const readEntry = await openEntry();
  const mode = find(`[data-segment="${modeId}"]`)!;
  expect(mode.getAttribute('aria-checked')).toBe('true');
  mode.click();
  await expect.poll(() => mode.getAttribute('aria-checked')).toBe('false');
  expect(document.body.textContent).toContain('This scale is unticked. Its saved value stays.');

  press(chip('tags'));
  await expect.poll(() => find('[data-family="e-happy"]')).toBeTruthy();
  press('[data-family="e-happy"]');
  await expect.poll(() => find('[data-tag="e-proud"]')).toBeTruthy();
  press('[data-tag="e-proud"]');
  await expect.poll(() => find(chip('tags'))!.innerText).toMatch(/2/);

  press(chip('body'));
  await expect.poll(() => find('#editor-section-tags')).toBeNull();
  press('[data-body-region="chest"]');
  press('[data-body-region="hands_feet"]');
  await expect.poll(() => document.querySelectorAll('[data-body-feeling]')).toHaveLength(2);
  // Where it stands in the middle it says nothing yet.
  expect(find(chip('body'))!.innerText).not.toMatch(/\d/);
  find('[data-body-feeling="chest"] :is([role="slider"], input)')!.focus();
  await userEvent.keyboard('{End}');
  await expect.poll(() => find(chip('body'))!.innerText).toMatch(/1/);
  press(chip('body'));
  await expect.poll(() => find('[data-editor-section]')).toBeNull();

  press('[data-save]');
  await expect.poll(readEntry).toMatchObject({
    tags: ['e-happy', 'e-proud'],
    bodyRegions: { chest: 100 },
    dims: { agender_gendered: 40 },
    presentationId: null,
  });
});

test('the editor follows the lists that it offers', async () => {
  await openEntry();
  press(chip('tags'));
  const own = await journal.tags.addTag('emotions', 'sea legs', 'leaf');
  const tag = () => find(`[data-tag="${own.id}"]`);
  await expect.poll(() => tag()?.innerText.trim()).toBe('sea legs');
  await journal.tags.renameTag(own.id, 'land legs');
  await expect.poll(() => tag()?.innerText.trim()).toBe('land legs');
  await journal.tags.setTagHidden(own.id, true);
  await expect.poll(tag).toBeNull();
});

test('what an entry holds can be taken off, though it was hidden since', async () => {
  const entryId = await journal.entries.upsertEntry({
    epochDay: todayEpochDay(),
    mood: 3,
    tags: ['a-work'],
    bodyRegions: { chest: 90 },
    presentationId: modeId,
  });
  await journal.presentations.setPresentationHidden(modeId, true);
  await journal.tags.setTagHidden('a-work', true);
  await journal.bodyRegions.setRegionHidden('chest', true);
  await render(EntryEditor, { entryId });
  await expect.poll(() => find('[data-save]:enabled')).toBeTruthy();

  const takeOff = async (selector: string) => {
    await expect.poll(() => find(selector)).toBeTruthy();
    press(selector);
  };
  await takeOff(`[data-segment="${modeId}"][aria-checked="true"]`);
  press(chip('tags'));
  await takeOff('[data-tag="a-work"][aria-pressed="true"]');
  press(chip('body'));
  await takeOff('[data-body-region="chest"][aria-pressed="true"]');
  press('[data-save]');
  await expect
    .poll(() => journal.entries.getEntry(entryId))
    .toMatchObject({ tags: [], bodyRegions: {}, presentationId: null });
});

test('an opened section comes into view as far as its chip stays there, unless the person scrolls', async () => {
  const region = document.createElement('main');
  region.dataset.appScrollRegion = '';
  region.style.cssText = 'height: 300px; overflow-y: auto';
  region.innerHTML = `<div style="height: 280px"></div><p id="anchor" style="height: 40px"></p>
    <section id="opened" style="height: 900px"></section>`;
  document.body.append(region);
  const follow = () => scrollSectionIntoView(find('#opened')!, find('#anchor')!);

  follow();
  await expect.poll(() => region.scrollTop).toBe(272);
  region.scrollTop = 0;
  follow();
  region.dispatchEvent(new Event('wheel'));
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(region.scrollTop).toBe(0);

  // Open from the start, it has no chip to keep in sight.
  scrollToOpenSection(find('#opened')!);
  await expect.poll(() => region.scrollTop).toBe(920);
  region.remove();
});

test('the back gesture draws the step before into view, and lets go of it when it is given up', async () => {
  delete document.documentElement.dataset.a11yMotion;
  await render(EntryEditor, { epochDay: 20_000, seedMood: 4, openSection: 'body' });
  const opacity = (selector: string) => Number(getComputedStyle(find(selector)!).opacity);
  const step = () => find('[data-entry-step]')!.dataset.entryStep;
  const preview = '[data-entry-step-preview="marks"]';
  await expect.poll(() => find('[data-save]:enabled')).toBeTruthy();

  beginStepBackPreview();
  moveStepBackPreview(0.5);
  expect([opacity('[data-entry-step]'), opacity(preview)].map((one) => one.toFixed(1))).toEqual([
    '0.5',
    '0.5',
  ]);
  cancelStepBackPreview();
  await expect.poll(() => find(preview)).toBeNull();
  expect([step(), opacity('[data-entry-step]')]).toEqual(['body', 1]);

  beginStepBackPreview();
  const marks = find(preview);
  moveStepBackPreview(0.9);
  expect(takeStepBack()).toBe(true);
  await expect.poll(step).toBe('marks');
  expect(find('[data-entry-step]')).toBe(marks);
  expect(document.querySelectorAll('[data-step-page]')).toHaveLength(1);
  expect([marks!.inert, opacity('[data-entry-step]')]).toEqual([false, 1]);
  // Without a preview it just goes there.
  expect(takeStepBack()).toBe(true);
  await expect.poll(step).toBe('today');
  expect(takeStepBack()).toBe(false);
});

test('whoever wants no questions gets none where the app starts with a new entry, either', async () => {
  const prompt = () => find('[data-notice="entry-prompt"]');
  await render(EntryEditor, { epochDay: 20_000, seedMood: 4, openSection: 'photos' });
  await expect.poll(prompt).toBeTruthy();
  // The switch is read only now, with the journal.
  prefs.guidedPromptsEnabled = false;
  await expect.poll(prompt).toBeNull();
  prefs.guidedPromptsEnabled = true;
});

test('the scale of a chosen body region comes into view with it', async () => {
  const region = document.createElement('main');
  region.dataset.appScrollRegion = '';
  region.style.cssText = 'height: 300px; overflow-y: auto';
  document.body.append(region);
  await render(EntryEditor, { target: region, props: { epochDay: 20_000, openSection: 'body' } });
  const chips = () => [...region.querySelectorAll<HTMLElement>('[data-body-region]')];
  await expect.poll(() => chips().length).toBeGreaterThan(0);
  chips().at(-1)!.click();
  const bottom = () => find('[data-body-feeling]')!.getBoundingClientRect().bottom;
  await expect.poll(bottom).toBeLessThanOrEqual(region.getBoundingClientRect().bottom);
  region.remove();
});
