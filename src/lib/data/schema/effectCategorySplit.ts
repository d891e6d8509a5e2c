/** One effect category became two: this splits it, in a journal and in an archive. */

const SEXUAL_EFFECT_KEYS = [
  'decreased_libido',
  'increased_libido_masculinizing',
  'decreased_spontaneous_erections',
  'fewer_erections_feminizing',
  'ejaculate_change_feminizing',
  'increased_ejaculate_emissions_masculinizing',
  'heightened_erogenous_zones_feminizing',
  'orgasm_change_feminizing',
  'orgasm_change_masculinizing',
  'attraction_change_feminizing',
  'attraction_change_masculinizing',
];

/**
 * The category that goes away. Both the SQL and the function for archives look for this key.
 */
const RETIRED = 'genital_sexual';

/**
 * The new category takes `enabled` and `updated_at` from the retired one, so a category that was
 * switched off stays off in both halves. Without a retired row it inserts nothing, and a category
 * that is already there keeps its own values.
 */
const insertCategory = (key: string) => `
  INSERT INTO effect_category (key, name, enabled, updated_at)
    SELECT '${key}', '', enabled, updated_at FROM effect_category
    WHERE key = '${RETIRED}' AND NOT EXISTS (SELECT 1 FROM effect_category WHERE key = '${key}');`;

/**
 * The order matters. The new categories come first, since `category_key` refers to them. The
 * sexual effects move before the catch-all to 'genital', which would otherwise take them too. The
 * retired row goes last, when no effect type points to it.
 */
export const EFFECT_CATEGORY_SPLIT_SQL = `
  ${insertCategory('genital')}
  ${insertCategory('sexual')}
  UPDATE personal_effect_type SET category_key = 'sexual'
    WHERE category_key = '${RETIRED}'
      AND key IN (${SEXUAL_EFFECT_KEYS.map((key) => `'${key}'`).join(', ')});
  UPDATE personal_effect_type SET category_key = 'genital' WHERE category_key = '${RETIRED}';
  DELETE FROM effect_category WHERE key = '${RETIRED}';`;

/**
 * The same split for lists in memory; it returns new arrays and leaves its arguments as they are.
 * A retired category with `decreased_libido` in it becomes 'genital' and 'sexual', and that effect
 * moves to 'sexual'.
 */
export const splitEffectCategories = <
  Category extends { readonly key: string },
  Type extends { readonly key: string; readonly categoryKey?: string | null },
>(
  categories: readonly Category[],
  types: readonly Type[],
) => {
  const retired = categories.find(({ key }) => key === RETIRED);
  const present = new Set(categories.map(({ key }) => key));
  const added = retired
    ? ['genital', 'sexual'].filter((key) => !present.has(key)).map((key) => ({ ...retired, key }))
    : [];
  return {
    categories: [...categories.filter(({ key }) => key !== RETIRED), ...added],
    types: types.map((type) =>
      type.categoryKey === RETIRED
        ? { ...type, categoryKey: SEXUAL_EFFECT_KEYS.includes(type.key) ? 'sexual' : 'genital' }
        : type,
    ),
  };
};
