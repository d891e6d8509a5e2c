/*
 * Opens a journal, writes through it or changes preferences, and checks what `referenceData` then
 * shows. A write doesn't wait for the refresh that it sets off, so the tests poll with
 * `vi.waitFor` or hold a read back on purpose.
 */
import { expect, test, vi } from 'vitest';
import { openJournal } from '../../../test/openJournal.ts';
import { journal } from './journal.ts';
import { prefs } from './prefs/prefs.svelte.ts';
import { clearReferenceData, referenceData } from './referenceData.svelte.ts';

test('the lists follow what is written, and show what is switched on', async () => {
  const readScales = vi.fn();
  await openJournal({
    watch: (areas) => vi.spyOn(areas.dimensions, 'getDimensions').mockImplementation(readScales),
  });
  expect(referenceData.ready).toBe(true);

  const { id } = await journal.tags.addTag('activities', 'Choir');
  await vi.waitFor(() => expect(referenceData.tag(id)).toMatchObject({ label: 'Choir' }));
  // Writing a tag refreshes only lists that read what was written, so the scales aren't read
  // again.
  expect(readScales).not.toHaveBeenCalled();

  const [group] = referenceData.visibleTagGroups;
  for (const tag of group.tags) await journal.tags.setTagHidden(tag.id, true);
  await vi.waitFor(() =>
    expect(referenceData.visibleTagGroups.map(({ key }) => key)).not.toContain(group.key),
  );

  const category = referenceData.visiblePersonalEffectTypes.find(
    (type) => type.categoryKey,
  )!.categoryKey!;
  const shown = () => referenceData.visiblePersonalEffectTypes.map((type) => type.categoryKey);
  await journal.effectCategories.setCategoryEnabled(category, false);
  await vi.waitFor(() => expect(shown()).not.toContain(category));
});

test('a scale that is switched off is no measure any more', async () => {
  await openJournal();
  const [scale, other] = referenceData.dimensions.map(({ key }) => key);
  // 'gone' belongs to no dimension, so it never becomes an active one.
  Object.assign(prefs, {
    activeScales: [scale, 'gone'],
    metricKind: 'dimension',
    metricDimension: scale,
  });
  expect(referenceData.activeDimensions.map(({ key }) => key)).toEqual([scale]);
  expect(referenceData.activeMetric).toBe(scale);
  // `metricDimension` still names the first scale; the fallback to the mood happens on reading.
  prefs.activeScales = [other];
  expect(referenceData.activeMetric).toBe('mood');
});

test('after a lock, nothing of the journal stays, nor comes in late', async () => {
  let answer = (_: never[]) => {};
  // Holds the refresh at its read until `answer` is called, after the lists are cleared.
  const late = new Promise<never[]>((resolve) => (answer = resolve));
  await openJournal({
    watch: (areas) => vi.spyOn(areas.tags, 'getTagGroups').mockReturnValue(late),
  });
  await journal.tags.addTag('activities', 'Choir');
  clearReferenceData();
  answer([{ key: 'late', tags: [] }] as never[]);
  // One turn of the timer lets the held refresh run on; without it, the check would come before a
  // late list could show.
  await new Promise((resolve) => setTimeout(resolve));
  expect([referenceData.ready, referenceData.tagGroups]).toEqual([false, []]);
});
