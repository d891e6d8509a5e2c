/*
 * Checks what displayVocabulary gives with no journal and with one opened through openJournal. The
 * state is shared and module-wide: the tests write straight into prefs, and the vocabulary works
 * each member out again when it is read, so a test can change a preference and read the same
 * member a second time. A hook clears the reference data and puts the metric back to the mood
 * before each test. The expected names are the English ones, so the tests need a LOCALE other than
 * 'pl'.
 */
import { beforeEach, expect, test } from 'vitest';
import type { BodyRegion } from '#lib/data/body/bodyRegions.ts';
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { clearReferenceData } from '#lib/data/referenceData.svelte.ts';
import { openJournal } from '../../../test/openJournal.ts';
import { displayVocabulary, orderByLean } from './displayVocabulary.ts';

/**
 * Replaces the whole list instead of adding to it: follow('masculinity') also ends following
 * femininity, and follow() leaves no scale at all.
 */
const follow = (...activeScales: string[]) => Object.assign(prefs, { activeScales });

beforeEach(() => {
  clearReferenceData();
  Object.assign(prefs, { metricKind: 'mood', metricDimension: null });
});

test('without a journal there is the mood, and nothing else', () => {
  const { ready, dimensions, tags, presentations, journeyAnchor, activeMetric, metricLegend } =
    displayVocabulary;
  expect({ ready, dimensions, tags, presentations, journeyAnchor }).toEqual({
    ready: false,
    dimensions: [],
    tags: [],
    presentations: [],
    journeyAnchor: undefined,
  });
  expect([activeMetric, displayVocabulary.metricName, metricLegend]).toEqual([
    'mood',
    'Mood',
    { low: 'awful', high: 'great' },
  ]);
  // With no scales loaded the key isn't found, so the range of the mood stands in. Once a journal
  // is open, the same key gives 0 to 100.
  expect(displayVocabulary.rangeOf('femininity')).toEqual({ min: 1, max: 5 });
  expect(displayVocabulary.milestoneTemplates[0]).toEqual({ key: 'hrt_start', name: 'HRT start' });
});

test('built-in items have names, and own ones keep theirs', async () => {
  let region: BodyRegion | undefined;
  await openJournal({
    hold: async (areas) => {
      await areas.tags.addTag('dysphoria_type', 'Mirrors');
      await areas.tags.setTagHidden('dt-social', true);
      await areas.tags.renameTag('e-calm', 'At rest');
      await areas.effectCategories.setCategoryEnabled('body_shape', false);
      region = await areas.bodyRegions.addCustomRegion('Knees');
    },
  });
  // Gathers every name in one list and keeps the empty ones, so a failure shows how many items
  // lack a text.
  const nameless = [
    ...displayVocabulary.dimensions.flatMap(({ name, low, high }) => [name, low, high]),
    ...displayVocabulary.tagGroups.map(({ name }) => name),
    ...displayVocabulary.tags.map(({ label }) => label),
    ...displayVocabulary.effectCategories.map(({ name }) => name),
    ...displayVocabulary.personalEffectTypes.map(({ name }) => name),
    ...displayVocabulary.bodyRegions.map(({ name }) => name),
  ].filter((name) => name === '');
  expect(nameless).toEqual([]);
  expect(displayVocabulary.visibleBodyRegions).toContainEqual(region);

  const types = displayVocabulary.visibleTagGroups.find(({ key }) => key === 'dysphoria_type')!;
  const labels = types.tags.map(({ label }) => label);
  expect([labels.includes('Mirrors'), labels.includes('social')]).toEqual([true, false]);
  // Hiding takes a tag out of the visible groups only. Looked up by its id, it still has its name
  // and description.
  expect(displayVocabulary.tag('dt-social')).toMatchObject({
    label: 'social',
    description: 'Discomfort with how other people perceive you and address you.',
  });
  // Without a description the property is left out altogether, not set to undefined.
  expect(displayVocabulary.tag('e-happy')).not.toHaveProperty('description');
  expect(displayVocabulary.tag('e-calm')?.label).toBe('At rest');

  const shown = displayVocabulary.visiblePersonalEffectTypes.map(({ key }) => key);
  expect([shown.includes('skin_softening'), shown.includes('voice_drop')]).toEqual([true, false]);
  expect(displayVocabulary.personalEffectTypeName('voice_drop')).toBe('Voice drop');
  // An unknown key comes back as its own name.
  expect(displayVocabulary.personalEffectTypeName('wings')).toBe('wings');
});

test('a scale is a metric while the person follows it', async () => {
  await openJournal();
  follow('femininity');
  Object.assign(prefs, { metricKind: 'dimension', metricDimension: 'femininity' });
  expect([displayVocabulary.metricName, displayVocabulary.metricLegend]).toEqual([
    'Femininity',
    { low: 'not at all', high: 'very' },
  ]);
  // The preferences still name femininity as the metric, but it is no longer followed, so the mood
  // takes its place. Its range is still found, as rangeOf looks through all scales.
  follow('masculinity');
  expect(displayVocabulary.metricName).toBe('Mood');
  expect(displayVocabulary.rangeOf('femininity')).toEqual({ min: 0, max: 100 });

  const [dysphoria, femininity] = displayVocabulary.dimensions;
  // The key stays that of a built-in scale, so only builtIn decides where the note comes from.
  const own = { ...femininity, builtIn: false, low: 'cat', high: 'dog' };
  expect([dysphoria, femininity, own].map(displayVocabulary.dimensionNote)).toEqual([
    null,
    'from not at all to very',
    'from cat to dog',
  ]);
});

test('regimens that fit the scales are offered first', async () => {
  await openJournal();
  const offered = (...scales: string[]) => {
    follow(...scales);
    return displayVocabulary.regimenTemplates.map(({ key }) => key);
  };
  const listed = offered('femininity', 'masculinity');
  // Both scales or neither give no lean, and the order of the catalogue stays as it is.
  expect(offered()).toEqual(listed);
  expect(offered('femininity').slice(-3)).toEqual([
    'testosterone_cypionate_im',
    'testosterone_gel',
    'gnrh_agonist_im',
  ]);
  expect(offered('masculinity').slice(0, 3)).toEqual([
    'testosterone_cypionate_im',
    'testosterone_gel',
    'estradiol_valerate_im',
  ]);
  expect(orderByLean([{ lean: 'neutral' }, { lean: 'masc' }], null)[0].lean).toBe('neutral');
  // Masculinity is still followed from the last call of offered, which is why the gel stands
  // second.
  expect(displayVocabulary.regimenTemplates[1]).toEqual({
    key: 'testosterone_gel',
    lean: 'masc',
    name: 'Testosterone gel',
    drug: 'Testosterone',
    ester: null,
    route: 'Gel',
  });
});

test('every prompt can come up', () => {
  // With eight prompts, 0.9999 × 8 is 7.9992, which is rounded down to 7, the last index.
  expect(displayVocabulary.randomPrompt(() => 0.9999)).toContain('proud');
  const prompts = Array.from({ length: 8 }, (_, index) =>
    displayVocabulary.randomPrompt(() => index / 8),
  );
  expect(new Set(prompts).size).toBe(8);
});
