/** What a new milestone, regimen or entry can start from. Their words are in the app's language. */

export const MILESTONE_TEMPLATE_KEYS = [
  'hrt_start',
  'transition_start',
  'coming_out',
  'first_appointment',
  'name_change',
  'marker_change',
  'surgery',
  'first_public',
] as const;

/** Which way a regimen leads. */
export type Lean = 'femme' | 'masc';

/**
 * 'neutral' is allowed here but is no `Lean`, so code that needs a `Lean` has to deal with
 * `gnrh_agonist_im` first. `satisfies` refuses a misspelt lean and still keeps each key literal
 * for the type below.
 */
export const REGIMEN_TEMPLATES = [
  { key: 'estradiol_valerate_im', lean: 'femme' },
  { key: 'estradiol_oral', lean: 'femme' },
  { key: 'estradiol_gel', lean: 'femme' },
  { key: 'testosterone_cypionate_im', lean: 'masc' },
  { key: 'testosterone_gel', lean: 'masc' },
  { key: 'spironolactone_oral', lean: 'femme' },
  { key: 'cyproterone_oral', lean: 'femme' },
  { key: 'bicalutamide_oral', lean: 'femme' },
  { key: 'progesterone_oral', lean: 'femme' },
  { key: 'gnrh_agonist_im', lean: 'neutral' },
] as const satisfies readonly { readonly key: string; readonly lean: Lean | 'neutral' }[];

/**
 * Grows with the list: a record typed over these keys stops compiling until it has an entry for a
 * new template.
 */
export type RegimenTemplateKey = (typeof REGIMEN_TEMPLATES)[number]['key'];

export const GUIDED_PROMPT_KEYS = [
  'euphoria_moment',
  'dysphoria_moment',
  'body_feeling',
  'seen_moment',
  'self_care',
  'presentation_feeling',
  'name_pronouns_feeling',
  'proud_moment',
] as const;
