/*
 * Holds the lookups against the keys that the data modules define, so that a key added there
 * without words is noticed here. The next test covers the fallbacks, and the last one loads the
 * scales afresh in Polish, because their table is chosen at load.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { HAIR_REMOVAL_AREAS } from '../data/body/hairRemovalAreas.ts';
import { APPLICATION_SITES, INJECTION_SITES } from '../data/care/doses/injectionSites.ts';
import { BUILT_IN_BODY_REGIONS } from '../data/schema/builtIns/body.ts';
import * as effects from '../data/schema/builtIns/effects.ts';
import { BUILT_IN_DIMENSIONS } from '../data/schema/builtIns/scales.ts';
import { BUILT_IN_TAG_GROUPS } from '../data/schema/builtIns/tags.ts';
import { GUIDED_PROMPT_KEYS, MILESTONE_TEMPLATE_KEYS } from '../data/schema/builtIns/templates.ts';
import * as names from './vocabularyNames.ts';

afterEach(() => vi.unstubAllGlobals());

test('everything that a journal is born with has a name', () => {
  const tags = BUILT_IN_TAG_GROUPS.flatMap((group) => group.tags as readonly string[]);
  const effectKeys = effects.BUILT_IN_EFFECT_TYPES.map(({ key }) => key);
  // Each lookup is paired with the keys it has to know.
  const lookups: [(key: string) => string, readonly string[]][] = [
    [names.builtInTagLabel, tags],
    [names.tagGroupName, BUILT_IN_TAG_GROUPS.map(({ key }) => key)],
    [names.dimensionName, BUILT_IN_DIMENSIONS.map(({ key }) => key)],
    [names.bodyRegionName, BUILT_IN_BODY_REGIONS.filter((key) => key.includes('_'))],
    [names.effectCategoryName, effects.BUILT_IN_EFFECT_CATEGORIES.map(({ key }) => key)],
    [names.personalEffectTypeLabel, effectKeys],
    [names.milestoneTemplateName, MILESTONE_TEMPLATE_KEYS],
    [names.checkInPromptLabel, GUIDED_PROMPT_KEYS],
    [names.hairRemovalAreaLabel, HAIR_REMOVAL_AREAS],
    [names.injectionSiteLabel, INJECTION_SITES.map(({ key }) => key)],
    [names.applicationSiteLabel, APPLICATION_SITES],
  ];
  // `labelOrKey` gives an unknown key back unchanged, so a label equal to its key counts as
  // missing. The failure then lists the keys themselves.
  const nameless = lookups.flatMap(([label, keys]) => keys.filter((key) => label(key) === key));
  expect(nameless).toEqual([]);
});

test('what has no name of its own falls back as its place demands', () => {
  // Unless the full key has an entry, its ending is cut off and `mental_clarity` is looked up.
  expect(names.personalEffectTypeLabel('mental_clarity_masculinizing')).toBe('Mental fog lifting');
  // Every plain object inherits `constructor`; without `Object.hasOwn` the lookup would return a
  // function.
  expect(names.builtInTagLabel('constructor')).toBe('constructor');
  expect(names.hairRemovalAreaLabel('elbow')).toBe('Other area');
  expect(names.builtInTagDescription('e-happy')).toBeNull();
  // Severities count from 1, so 6 reads index 5, finds nothing there and is shown as a number.
  expect([names.severityLabel(null), names.severityLabel(6)]).toEqual([null, '6']);
});

test('read out in Polish, the ends of a scale take their case', async () => {
  vi.stubGlobal('LOCALE', 'pl');
  // The import at the top has already loaded `scales.ts` with another `LOCALE`; without the reset
  // the import below would return that same copy.
  vi.resetModules();
  const { scaleNames, scaleSpan } = await import('./vocabulary/scales.ts');
  const ranges = Object.values(scaleNames).map(({ low, high }) => scaleSpan(low, high));
  expect(ranges).toEqual([
    'od dysforii do euforii',
    'od wcale do bardzo',
    'od wcale do bardzo',
    'od binarności do niebinarności',
    'od agender do genderful',
    'od stałości do zmienności',
    'od niewidoczności do rozpoznania',
  ]);
  expect(scaleSpan('wymuszony', 'naturalny')).toBe('wymuszony – naturalny');
  // One unknown end is enough for the dash, so 'bardzo' is not declined alone.
  expect(scaleSpan('constructor', 'bardzo')).toBe('constructor – bardzo');
});
