/** Names of the built-in scales and of their two ends. */
interface ScaleNames {
  readonly name: string;
  /**
   * In the Polish table, this word and `high` each need an entry in `genitives`; if either lacks
   * one, `scaleSpan` falls back to a dash between them.
   */
  readonly low: string;
  readonly high: string;
  /**
   * Where it is left out, `builtInDimensionNote` answers null.
   */
  readonly note?: string;
}

/**
 * `satisfies` checks each entry but keeps the exact keys, from which the Polish table takes its
 * own.
 */
const en = {
  euphoria_dysphoria: {
    name: 'dysphoria - euphoria',
    low: 'dysphoria',
    high: 'euphoria',
  },
  femininity: {
    name: 'Femininity',
    low: 'not at all',
    high: 'very',
    note: 'from not at all to very',
  },
  masculinity: {
    name: 'Masculinity',
    low: 'not at all',
    high: 'very',
    note: 'from not at all to very',
  },
  binary_nonbinary: { name: 'binary - nonbinary', low: 'binary', high: 'nonbinary' },
  agender_gendered: { name: 'agender - genderful', low: 'agender', high: 'genderful' },
  gender_stability: {
    name: 'steady - shifting',
    low: 'steady',
    high: 'shifting',
    note: 'How steady your sense of gender was.',
  },
  /** No longer offered; old journals hold values for it. */
  social_recognition: {
    name: 'unseen - recognised',
    low: 'unseen',
    high: 'recognised',
    note: 'How far the people around you read your gender the way you feel it.',
  },
} satisfies Record<string, ScaleNames>;

/**
 * A scale added in English must be added here too, or the type check fails. A forgotten `note`
 * passes, because it is optional.
 */
const pl: Record<keyof typeof en, ScaleNames> = {
  euphoria_dysphoria: { name: 'dysforia - euforia', low: 'dysforia', high: 'euforia' },
  femininity: {
    name: 'Kobiecość',
    low: 'wcale',
    high: 'bardzo',
    note: 'od wcale do bardzo',
  },
  masculinity: {
    name: 'Męskość',
    low: 'wcale',
    high: 'bardzo',
    note: 'od wcale do bardzo',
  },
  binary_nonbinary: { name: 'binarność - niebinarność', low: 'binarność', high: 'niebinarność' },
  agender_gendered: { name: 'agender - genderful', low: 'agender', high: 'genderful' },
  gender_stability: {
    name: 'stałość - zmienność',
    low: 'stałość',
    high: 'zmienność',
    note: 'Jak stałe było twoje poczucie płci.',
  },
  social_recognition: {
    name: 'niewidoczność - rozpoznanie',
    low: 'niewidoczność',
    high: 'rozpoznanie',
    note: 'Na ile ludzie wokół ciebie odczytują twoją płeć tak, jak ją czujesz.',
  },
};

/**
 * The wider type accepts any string as a key, so a lookup can come back undefined without a type
 * error; `scale` in `vocabularyNames.ts` asks `Object.hasOwn` first.
 */
export const scaleNames: Record<string, ScaleNames> = LOCALE === 'pl' ? pl : en;

/** Of the ends that the app names itself. */
const genitives: Readonly<Record<string, string>> = {
  wcale: 'wcale',
  bardzo: 'bardzo',
  agender: 'agender',
  genderful: 'genderful',
  dysforia: 'dysforii',
  euforia: 'euforii',
  binarność: 'binarności',
  niebinarność: 'niebinarności',
  stałość: 'stałości',
  zmienność: 'zmienności',
  niewidoczność: 'niewidoczności',
  rozpoznanie: 'rozpoznania',
};
/** The ends of a scale in Polish. The person's own words can't be declined: they stand as typed. */
export const scaleSpan = (low: string, high: string): string =>
  [low, high].every((end) => Object.hasOwn(genitives, end))
    ? `od ${genitives[low]} do ${genitives[high]}`
    : `${low} – ${high}`;

/**
 * Polish keeps the dash even for words that `scaleSpan` could decline: 'wcale' and 'bardzo' give
 * 'wcale – bardzo' here, but 'od wcale do bardzo' there.
 */
export const noteOfOwnScale = (low: string, high: string) =>
  LOCALE === 'pl' ? `${low} – ${high}` : `from ${low} to ${high}`;
