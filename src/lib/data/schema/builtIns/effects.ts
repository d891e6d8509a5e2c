/** The effects of hormones that a person can mark, by category. */

export const BUILT_IN_EFFECT_CATEGORIES = [
  { key: 'body_shape', defaultEnabled: true },
  { key: 'skin_hair', defaultEnabled: true },
  { key: 'cognitive_emotional', defaultEnabled: false },
  { key: 'sensory', defaultEnabled: false },
  { key: 'genital', defaultEnabled: false },
  { key: 'sexual', defaultEnabled: false },
] as const;

/**
 * The union of the six `key` literals above. They stay literals only through `as const`; without
 * it this would widen to `string`, and the `satisfies` checks on the two maps below would let any
 * category through.
 */
export type EffectCategoryKey = (typeof BUILT_IN_EFFECT_CATEGORIES)[number]['key'];
/**
 * The same two words that the CHECK on `personal_effect_type.direction` admits. A third one here
 * would be refused by that column when a row is written.
 */
export type EffectDirection = 'feminizing' | 'masculinizing';

/**
 * Effect key to category key. `satisfies` checks each category yet keeps the keys literal, which
 * `BuiltInEffectKey` needs; a `Record<string, ...>` annotation would reduce them to `string`.
 * Where an effect exists in both directions, the suffix keeps the keys apart, as in
 * `mental_clarity_feminizing` and `mental_clarity_masculinizing`, because
 * `personal_effect_type.key` is unique. The effects marked 'sexual' in both maps are the same
 * eleven that `SEXUAL_EFFECT_KEYS` in `effectCategorySplit.ts` lists.
 */
const feminizing = {
  breast_development: 'body_shape',
  fat_redistribution: 'body_shape',
  skin_softening: 'skin_hair',
  hair_changes: 'skin_hair',
  decreased_muscle_mass_strength: 'body_shape',
  decreased_libido: 'sexual',
  decreased_spontaneous_erections: 'sexual',
  decreased_testicular_volume: 'genital',
  male_pattern_baldness_ceasing: 'skin_hair',
  increased_flexibility_feminizing: 'body_shape',
  slimmer_hands_feet_feminizing: 'body_shape',
  softer_fingernails_feminizing: 'skin_hair',
  temperature_sensitivity_feminizing: 'sensory',
  perspiration_pattern_feminizing: 'body_shape',
  body_odor_feminizing: 'skin_hair',
  facial_feature_changes_feminizing: 'body_shape',
  pelvic_tilt_feminizing: 'body_shape',
  reduced_substance_tolerance_feminizing: 'cognitive_emotional',
  mental_clarity_feminizing: 'cognitive_emotional',
  adhd_symptom_change_feminizing: 'cognitive_emotional',
  emotional_expansion_feminizing: 'cognitive_emotional',
  mood_swings_feminizing: 'cognitive_emotional',
  appetite_change_feminizing: 'cognitive_emotional',
  sleep_change_feminizing: 'cognitive_emotional',
  increased_extroversion_feminizing: 'cognitive_emotional',
  improved_smell_feminizing: 'sensory',
  improved_color_perception_feminizing: 'sensory',
  improved_spatial_awareness_feminizing: 'sensory',
  taste_perception_change_feminizing: 'sensory',
  reduced_confidence_feminizing: 'cognitive_emotional',
  genital_sensitivity_increase_feminizing: 'genital',
  genital_moisture_odor_feminizing: 'genital',
  genital_skin_texture_change_feminizing: 'genital',
  fewer_erections_feminizing: 'sexual',
  ejaculate_change_feminizing: 'sexual',
  testicular_atrophy_feminizing: 'genital',
  heightened_erogenous_zones_feminizing: 'sexual',
  orgasm_change_feminizing: 'sexual',
  attraction_change_feminizing: 'sexual',
} as const satisfies Record<string, EffectCategoryKey>;

/**
 * Built like the map above, and must share no key with it: the two are joined into one list below,
 * where a shared key would stand twice with two directions.
 */
const masculinizing = {
  voice_drop: 'body_shape',
  facial_body_hair: 'skin_hair',
  masculinizing_fat_redistribution: 'body_shape',
  cycle_cessation: 'genital',
  skin_oiliness_acne_masculinizing: 'skin_hair',
  increased_muscle_mass_strength_masculinizing: 'body_shape',
  clitoral_enlargement_masculinizing: 'genital',
  vaginal_atrophy_masculinizing: 'genital',
  scalp_hair_loss_masculinizing: 'skin_hair',
  larger_hands_feet_masculinizing: 'body_shape',
  thicker_stronger_nails_masculinizing: 'skin_hair',
  facial_feature_changes_masculinizing: 'body_shape',
  increased_substance_tolerance_masculinizing: 'cognitive_emotional',
  adhd_symptom_change_masculinizing: 'cognitive_emotional',
  mental_clarity_masculinizing: 'cognitive_emotional',
  increased_appetite_masculinizing: 'cognitive_emotional',
  sleep_change_masculinizing: 'cognitive_emotional',
  increased_confidence_masculinizing: 'cognitive_emotional',
  increased_extroversion_masculinizing: 'cognitive_emotional',
  temperature_sensitivity_masculinizing: 'sensory',
  perspiration_pattern_masculinizing: 'body_shape',
  body_odor_masculinizing: 'skin_hair',
  decreased_lubrication_masculinizing: 'genital',
  increased_ejaculate_emissions_masculinizing: 'sexual',
  genital_sensitivity_change_masculinizing: 'genital',
  increased_libido_masculinizing: 'sexual',
  orgasm_change_masculinizing: 'sexual',
  attraction_change_masculinizing: 'sexual',
  epidermis_thickening_masculinizing: 'skin_hair',
  vein_prominence_masculinizing: 'skin_hair',
} as const satisfies Record<string, EffectCategoryKey>;

/**
 * Follows the two maps by itself: a key added to either becomes part of this union.
 */
export type BuiltInEffectKey = keyof typeof feminizing | keyof typeof masculinizing;

/**
 * Turns one map into rows, in the order the map is written. With 'masculinizing', `voice_drop:
 * 'body_shape'` becomes `{ key: 'voice_drop', category: 'body_shape', direction: 'masculinizing'
 * }`. The parameter's type makes each `key` a plain `string`, so the rows don't carry
 * `BuiltInEffectKey`.
 */
const listed = (types: Readonly<Record<string, EffectCategoryKey>>, direction: EffectDirection) =>
  Object.entries(types).map(([key, category]) => ({ key, category, direction }));

/**
 * The 39 feminizing effects come first, then the 30 masculinizing ones, 69 rows in all.
 */
export const BUILT_IN_EFFECT_TYPES = [
  ...listed(feminizing, 'feminizing'),
  ...listed(masculinizing, 'masculinizing'),
];
