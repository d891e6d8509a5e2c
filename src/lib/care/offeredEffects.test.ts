import { expect, test } from 'vitest';
import type { PersonalEffectType } from '#lib/data/health/personalEffects.ts';
import { groupEffectsForPicker, withoutRetiredEffectTypes } from './offeredEffects.ts';

const type = (
  key: string,
  direction: PersonalEffectType['direction'],
  categoryKey: string | null = 'skin',
  builtIn = true,
): PersonalEffectType => ({ key, name: key, builtIn, hidden: false, categoryKey, direction });

const effects = [
  type('Beard', 'masculinizing'),
  type('Soft skin', 'feminizing'),
  type('Żółte paznokcie', null, 'skin', false),
  type('Scent', 'feminizing', 'senses'),
  type('Sleep', 'masculinizing', 'gone'),
];

const offer = (change: Partial<Parameters<typeof groupEffectsForPicker>[0]> = {}) => {
  const { groups, hiddenCount } = groupEffectsForPicker({
    effects,
    categoryOrder: ['senses', 'empty', 'skin'],
    categoryName: (key) => `All ${key}`,
    customHeading: 'Your own',
    drugs: [],
    showAll: false,
    query: '',
    ...change,
  });
  return [
    ...groups.map((group) => [group.heading, ...group.effects.map(({ key }) => key)]),
    hiddenCount,
  ];
};

const everything = [
  ['All senses', 'Scent'],
  ['All skin', 'Soft skin', 'Beard'],
  ['Your own', 'Żółte paznokcie', 'Sleep'],
  0,
];

test('effects stand by category, and what has none of these stands last', () => {
  expect(offer()).toEqual(everything);
});

test('only what the drugs can bring is offered, unless the person wants to see all', () => {
  const drugs = ['Testosterone gel', 'Vitamin D'];
  expect(offer({ drugs })).toEqual([
    ['All skin', 'Beard'],
    ['Your own', 'Żółte paznokcie', 'Sleep'],
    2,
  ]);
  expect(offer({ drugs, showAll: true })).toEqual(everything);
  expect(offer({ drugs: [...drugs, 'Estradiol'] })).toEqual(everything);
  expect(offer({ drugs: ['Vitamin D'] })).toEqual(everything);
});

test('a search finds names whatever their accents, among what is offered', () => {
  expect(offer({ query: ' ZOLTE ' })).toEqual([[null, 'Żółte paznokcie'], 0]);
  expect(offer({ query: 'soft', drugs: ['Testosterone'] })).toEqual([2]);
});

test('a retired effect stays for those who have marked it', () => {
  const types = ['cycle_cessation', 'voice_drop', 'testicular_atrophy_feminizing'].map((key) =>
    type(key, null),
  );
  const kept = withoutRetiredEffectTypes(types, new Set(['cycle_cessation']));
  expect(kept.map(({ key }) => key)).toEqual(['cycle_cessation', 'voice_drop']);
});
