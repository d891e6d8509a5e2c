/*
 * Renders the body map screen in a real browser over a journal opened anew for each test, and
 * checks what a person sees, hears and can reach. The tests write entries through the journal,
 * then poll the page until the text follows, since the screen reads its data asynchronously.
 * Readings run from 0 to 100 around a midpoint of 50: below it is dysphoria, above it euphoria,
 * and the distance is doubled for display, so 30 shows as dysphoria 40 and 70 as euphoria 40.
 */
import axe from 'axe-core';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-svelte';
import { journal } from '#lib/data/journal.ts';
import { displayVocabulary } from '#lib/vocabulary/displayVocabulary.ts';
import { todayEpochDay } from '#lib/data/rules/epochDay.ts';
import { page as route } from '#lib/kit/record/route.test.svelte.ts';
import { openJournal } from '../../../test/openJournal.ts';
import BodyMapScreen from './+page.svelte';

vi.mock('$app/state', () => import('#lib/kit/record/route.test.svelte.ts'));
vi.mock('$app/navigation', () => import('#lib/kit/record/route.test.svelte.ts'));

const today = todayEpochDay();

const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Waits for the element, then clicks it through the DOM, without the checks a simulated pointer
 * would make.
 */
const press = async (selector: string) => {
  await expect.poll(() => find(selector)).not.toBeNull();
  find(selector)!.click();
};
/**
 * Gives undefined when the element is missing, which lets a test tell "not shown" from "shown
 * empty".
 */
const textOf = (selector: string) => find(selector)?.innerText.replace(/\s+/g, ' ').trim();
const summary = () => textOf('[data-body-map-summary]');
const selected = () => textOf('[data-body-map-selected]');
const label = (region: string) => find(`[data-region="${region}"]`)?.getAttribute('aria-label');
/**
 * Each entry falls on a day counted back from today, so ranges hold whatever day the tests run.
 */
const write = (daysAgo: number, bodyRegions: Record<string, number>, presentationId?: string) =>
  journal.entries.upsertEntry({ epochDay: today - daysAgo, mood: 3, bodyRegions, presentationId });

beforeEach(async () => {
  document.documentElement.dataset.a11yMotion = 'reduce';
  vi.spyOn(console, 'error').mockReturnValue();
  route.url = new URL('https://app.example/body-map');
  await openJournal();
});

test('each region tells how it felt, and is reached once by keyboard', async () => {
  // Writes 40, 30 and 20 on the days 4, 3 and 2 days back.
  for (const value of [40, 30, 20]) await write(value / 10, { hands_feet: value });
  await write(1, { hands_feet: 90, body_facial_hair: 70 });
  // Lies outside the range shown, so the chest must read as having nothing logged.
  await write(200, { chest: 0 });
  const { container } = await render(BodyMapScreen);
  await expect.poll(selected).toBe('Face and jaw');
  await expect.poll(summary).toBe('Nothing logged here in this range.');
  expect(label('chest')).toBe('chest: nothing logged in this range');
  // Only the heavier side is averaged: 40, 30 and 20 make 30, shown as dysphoria 40. Taking in the
  // 90 as well would give 45, or dysphoria 10.
  expect(label('hands_feet')).toBe(
    'hands and feet: dysphoria 40 out of 100, and readings the other way too',
  );
  expect(label('body_facial_hair')).toBe('body and facial hair: euphoria 40 out of 100');
  const marked = [...document.querySelectorAll<HTMLElement>('[data-region-mixed]')];
  expect(marked.map(({ dataset }) => dataset.regionMixed)).toEqual(['hands_feet']);

  for (const place of document.querySelectorAll<HTMLElement>('[data-region-also="hands_feet"]')) {
    // Another region is selected first, so that each further place of the hands and feet has to
    // change the selection itself.
    await press('[data-region="chest"]');
    await expect.poll(selected).toBe('Chest');
    place.click();
    await expect.poll(selected).toBe('Hands and feet');
  }
  // Counts the three readings behind the average, not all four; the 90 shows only in the second
  // sentence.
  expect(summary()).toBe(
    '3 readings, averaging dysphoria 40 out of 100. Both dysphoria and euphoria were logged.',
  );
  await expect
    .poll(() => textOf('[data-body-map-heading]'))
    .toBe('Hands and feet, over this range');

  const reached: (string | undefined)[] = [];
  find('[data-screen-back]')!.focus();
  // Tabs on from the back button until the focus lands on something that isn't a region.
  for (;;) {
    await userEvent.tab();
    const { region } = (document.activeElement as HTMLElement).dataset;
    if (!region) break;
    reached.push(region);
  }
  // Compared as sorted lists, not sets, so a region reached twice fails as surely as one left out.
  expect(reached.toSorted()).toEqual(
    displayVocabulary.visibleBodyRegions.map(({ id }) => id).toSorted(),
  );
  for (const hit of document.querySelectorAll('.region-hit')) {
    const { width, height } = hit.getBoundingClientRect();
    expect(Math.min(width, height)).toBeGreaterThanOrEqual(48);
  }
  const { violations } = await axe.run(container, {
    rules: { 'color-contrast': { enabled: false } },
  });
  expect(violations.map(({ id }) => id)).toEqual([]);
});

test('the inspector shows all that was ever logged, hair removal in every mode', async () => {
  const home = await journal.presentations.addPresentation('Home', 0);
  // Too old for the map's range, but the inspector still has to list it.
  await write(200, { face_jaw: 25 }, home.id);
  await write(1, { face_jaw: 100 });
  await journal.hairRemoval.upsertSession({
    epochDay: today - 300,
    area: 'chin',
    method: 'laser',
    painRating: 3,
    minutes: 20,
  });
  await render(BodyMapScreen);
  await expect.poll(summary).toBe('One reading: euphoria 100 out of 100.');
  await press('[data-list-row="body-region-inspector"]');
  const rows = (track: string) =>
    [...document.querySelectorAll<HTMLElement>(`[data-track="${track}"] [data-list-row]`)].length;
  // Comes from the reading of 25 alone, 25 below the midpoint and doubled; the 100 is on the other
  // side.
  await expect.element(page.getByText('Avg dysphoria: 50')).toBeVisible();
  expect([rows('trajectory'), rows('hair-removal')]).toEqual([2, 1]);
  await expect.element(page.getByText('Pain 3/5')).toBeVisible();
  await press('[data-inspector-close]');
  await expect.poll(() => find('[data-sheet]')).toBeNull();

  await page.getByLabelText('Mode').selectOptions('Home');
  await expect.poll(summary).toBe('Nothing logged here in this range.');
  await press('[data-list-row="body-region-inspector"]');
  // The mode narrows the readings to the one written in it, while the hair removal session belongs
  // to no mode and stays.
  await expect.poll(() => [rows('trajectory'), rows('hair-removal')]).toEqual([1, 1]);
});

test('hidden regions and modes are left out, and come back with their readings', async () => {
  const home = await journal.presentations.addPresentation('Home', 0);
  await write(1, { face_jaw: 100 });
  await render(BodyMapScreen);
  await page.getByLabelText('Mode').selectOptions('Home');
  await expect.poll(summary).toBe('Nothing logged here in this range.');
  await journal.presentations.setPresentationHidden(home.id, true);
  // The chosen mode has just been hidden, so the map goes back to all readings, and with no mode
  // left the picker goes too.
  await expect.poll(summary).toBe('One reading: euphoria 100 out of 100.');
  expect(find('[data-chart-picker]')).toBeNull();

  await journal.bodyRegions.setRegionHidden('face_jaw', true);
  // The selected region was hidden, so the selection must move to one that can still be seen.
  await expect.poll(selected).not.toBe('Face and jaw');
  expect(find('[data-region="face_jaw"]')).toBeNull();
  for (const { id } of displayVocabulary.visibleBodyRegions) {
    await journal.bodyRegions.setRegionHidden(id, true);
  }
  await expect.poll(() => find('[data-body-map-figure]')).toBeNull();
  expect(find('[data-list-row]')).toBeNull();
  // The first region to come back is selected without a press.
  await journal.bodyRegions.setRegionHidden('whole_body', false);
  await expect.poll(selected).toBe('Whole body');
  expect(find('[data-region="whole_body"]')!.ariaPressed).toBe('true');
  await journal.bodyRegions.setRegionHidden('face_jaw', false);
  await press('[data-region="face_jaw"]');
  // Hiding kept the reading, so it is there again once the region is.
  await expect.poll(summary).toBe('One reading: euphoria 100 out of 100.');
});

test('a map that can’t be read doesn’t say that nothing was logged', async () => {
  await openJournal({
    watch: ({ stats }) => {
      // After the two queued rejections the spy calls the real method, which is how the retry can
      // succeed.
      vi.spyOn(stats, 'bodyRegionMap')
        .mockRejectedValueOnce(new Error('no'))
        .mockRejectedValueOnce(new Error('no'));
    },
  });
  await render(BodyMapScreen);
  await expect.element(page.getByText("Couldn't read your journal")).toBeVisible();
  // No summary at all, and a label with the bare name: neither may claim that nothing was logged
  // when the read failed.
  expect([summary(), label('chest')]).toEqual([undefined, 'chest']);
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.poll(summary).toBe('Nothing logged here in this range.');
});
