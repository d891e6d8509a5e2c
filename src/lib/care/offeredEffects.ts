/** Which changes a person is offered to mark, and how they are grouped. */
import { hormoneOfDrug } from '#lib/data/care/labs/labTiming.ts';
import type { PersonalEffectType } from '#lib/data/health/personalEffects.ts';
import type { Hormone } from '#lib/data/rules/classifyDrug.ts';
import { foldText } from '#lib/data/rules/foldText.ts';
import { careMessages } from './careMessages.ts';
import type { BuiltInEffectKey, EffectDirection } from '#lib/data/schema/builtIns/effects.ts';

/** No longer offered; whoever has marked one goes on seeing it. */
const RETIRED_EFFECT_TYPE_KEYS: ReadonlySet<string> = new Set<BuiltInEffectKey>([
  'fewer_erections_feminizing',
  'testicular_atrophy_feminizing',
  'reduced_confidence_feminizing',
  'increased_confidence_masculinizing',
  'improved_color_perception_feminizing',
  'improved_spatial_awareness_feminizing',
  'cycle_cessation',
]);

export const withoutRetiredEffectTypes = (
  types: readonly PersonalEffectType[],
  markedKeys: ReadonlySet<string>,
): PersonalEffectType[] =>
  types.filter(({ key }) => !RETIRED_EFFECT_TYPE_KEYS.has(key) || markedKeys.has(key));

/** Both directions can bring a change of the same name: in one list they would look like one. */
export const effectDirectionNote = (
  { key, name, direction }: PersonalEffectType,
  listed: readonly PersonalEffectType[],
): string | null =>
  direction && listed.some((other) => other.key !== key && other.name === name)
    ? careMessages.effectDirections[direction]
    : null;

interface EffectPickerOptions {
  readonly effects: readonly PersonalEffectType[];
  readonly categoryOrder: readonly string[];
  readonly categoryName: (key: string) => string;
  /** Above the person's own effects, and those without a category. */
  readonly customHeading: string;
  /** What the person takes: only what it can bring is offered at first. */
  readonly drugs: readonly string[];
  readonly showAll: boolean;
  readonly query: string;
}

interface EffectGroup {
  /** Null, as the heading, for what a search has found. */
  readonly key: string | null;
  readonly heading: string | null;
  readonly effects: readonly PersonalEffectType[];
}

export interface EffectPickerGroups {
  readonly groups: readonly EffectGroup[];
  /** How many effects wait behind "show all". */
  readonly hiddenCount: number;
}

const CUSTOM_GROUP = 'custom';

export const groupEffectsForPicker = ({
  effects,
  categoryOrder,
  categoryName,
  customHeading,
  drugs,
  showAll,
  query,
}: EffectPickerOptions): EffectPickerGroups => {
  const offered = showAll ? effects : effectsOfDrugs(effects, drugs);
  const hiddenCount = effects.length - offered.length;

  const wanted = foldText(query.trim());
  if (wanted) {
    const found = offered.filter(({ name }) => foldText(name).includes(wanted));
    const results = { key: null, heading: null, effects: found };
    return { groups: found.length > 0 ? [results] : [], hiddenCount };
  }

  const byGroup = Map.groupBy(offered, ({ builtIn, categoryKey }) =>
    builtIn && categoryKey !== null && categoryOrder.includes(categoryKey)
      ? categoryKey
      : CUSTOM_GROUP,
  );
  const categories = categoryOrder.map((key) => ({
    key,
    heading: categoryName(key),
    effects: masculinizingLast(byGroup.get(key) ?? []),
  }));
  const custom = {
    key: CUSTOM_GROUP,
    heading: customHeading,
    effects: byGroup.get(CUSTOM_GROUP) ?? [],
  };
  return {
    groups: [...categories, custom].filter((group) => group.effects.length > 0),
    hiddenCount,
  };
};

const directions: Readonly<Record<Hormone, EffectDirection>> = {
  estradiol: 'feminizing',
  testosterone: 'masculinizing',
};

export const directionOfDrug = (drug: string): EffectDirection | null => {
  const hormone = hormoneOfDrug(drug);
  return hormone && directions[hormone];
};

/** All of them, when none of the drugs is known to lead one way. */
export const effectsOfDrugs = (
  effects: readonly PersonalEffectType[],
  drugs: readonly string[],
): readonly PersonalEffectType[] => {
  const expected = new Set(drugs.map(directionOfDrug).filter((direction) => direction !== null));
  if (expected.size === 0) return effects;
  return effects.filter(({ direction }) => direction === null || expected.has(direction));
};

const masculinizingLast = (effects: readonly PersonalEffectType[]) => {
  const isMasculinizing = ({ direction }: PersonalEffectType) => direction === 'masculinizing';
  return [
    ...effects.filter((effect) => !isMasculinizing(effect)),
    ...effects.filter(isMasculinizing),
  ];
};
