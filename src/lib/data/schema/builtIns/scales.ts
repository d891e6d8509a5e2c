/** The gender scales that every journal has, and the sets of them that old archives name. */

export const BUILT_IN_DIMENSIONS = [
  { key: 'euphoria_dysphoria', min: 0, max: 100 },
  { key: 'femininity', min: 0, max: 100 },
  { key: 'masculinity', min: 0, max: 100 },
  { key: 'binary_nonbinary', min: 0, max: 100 },
  { key: 'agender_gendered', min: 0, max: 100 },
  { key: 'gender_stability', min: 0, max: 100 },
] as const;

/**
 * Each name in a set is a `key` of `BUILT_IN_DIMENSIONS`. The types don't tie the two together, so
 * a renamed scale has to be renamed here as well. Every set starts with `euphoria_dysphoria`;
 * `gender_stability` is in none, so even `p-nb` has five of the six scales.
 */
export const BUILT_IN_PRESETS = {
  'p-fem-masc': ['euphoria_dysphoria', 'femininity', 'masculinity'],
  'p-fluid': ['euphoria_dysphoria', 'femininity', 'masculinity', 'binary_nonbinary'],
  'p-agender': ['euphoria_dysphoria', 'agender_gendered'],
  'p-demi-fem': ['euphoria_dysphoria', 'femininity', 'agender_gendered'],
  'p-demi-masc': ['euphoria_dysphoria', 'masculinity', 'agender_gendered'],
  'p-nb': [
    'euphoria_dysphoria',
    'femininity',
    'masculinity',
    'binary_nonbinary',
    'agender_gendered',
  ],
  'p-btw': ['euphoria_dysphoria', 'femininity'],
  'p-masc': ['euphoria_dysphoria', 'masculinity'],
} as const;
