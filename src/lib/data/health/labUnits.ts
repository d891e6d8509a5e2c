/** The units in which hormone levels are measured, and how they turn into each other. */

export const CONVERTIBLE_ANALYTES = ['estradiol', 'testosterone'] as const;
export type ConvertibleAnalyte = (typeof CONVERTIBLE_ANALYTES)[number];

/**
 * How much one of a unit is in the first unit of its hormone. A mole of each hormone weighs something
 * else, so the same unit has another factor for another hormone.
 */
const factors: Readonly<Record<ConvertibleAnalyte, Readonly<Record<string, number>>>> = {
  estradiol: { 'pg/mL': 1, 'pmol/L': 1 / 3.671 },
  testosterone: { 'ng/dL': 1, 'nmol/L': 28.842 },
};

/** The first unit is the one that others are converted to. */
export const LAB_UNITS: Readonly<Record<ConvertibleAnalyte, readonly string[]>> = {
  estradiol: Object.keys(factors.estradiol),
  testosterone: Object.keys(factors.testosterone),
};

export const normalizeUnit = (unit: string) => unit.trim();

/** Laboratories write pg/mL and pg/ml. */
export const unitKey = (unit: string) => normalizeUnit(unit).toLowerCase();

/** Values in different units make a series each: none is ever converted. */
export const seriesByUnit = <Result extends { readonly unit: string }>(
  results: readonly Result[],
): { readonly unit: string; readonly results: readonly Result[] }[] =>
  [...Map.groupBy(results, ({ unit }) => unitKey(unit)).values()].map((ofUnit) => ({
    unit: normalizeUnit(ofUnit[0].unit),
    results: ofUnit,
  }));

/** Only by its exact name: "free testosterone" is measured in units of its own. */
export const convertibleAnalyte = (name: string): ConvertibleAnalyte | null =>
  CONVERTIBLE_ANALYTES.find((analyte) => analyte === name.trim().toLowerCase()) ?? null;

/** The unit as it is usually written, if the analyte has it. */
export const labUnitOf = (analyte: string, unit: string): string | null => {
  const hormone = convertibleAnalyte(analyte);
  return (hormone && LAB_UNITS[hormone].find((one) => unitKey(one) === unitKey(unit))) ?? null;
};

export const convertLabValue = (
  analyte: string,
  value: number,
  fromUnit: string,
  toUnit: string,
): number | null => {
  const hormone = convertibleAnalyte(analyte);
  const [from, to] = [labUnitOf(analyte, fromUnit), labUnitOf(analyte, toUnit)];
  if (!hormone || !from || !to) return null;
  return from === to ? value : (value * factors[hormone][from]) / factors[hormone][to];
};

export const toCanonicalLabUnit = (analyte: string, value: number, unit: string) => {
  const hormone = convertibleAnalyte(analyte);
  const canonical = hormone && LAB_UNITS[hormone][0];
  const converted = canonical && convertLabValue(analyte, value, unit, canonical);
  return canonical && converted !== null
    ? { value: converted as number, unit: canonical }
    : { value, unit: normalizeUnit(unit) };
};

type PreferredUnits = Readonly<Record<string, unknown>>;

export const preferredLabUnit = (analyte: string, units: PreferredUnits): string | null => {
  const hormone = convertibleAnalyte(analyte);
  const chosen = hormone && Object.hasOwn(units, hormone) ? units[hormone] : undefined;
  return hormone && typeof chosen === 'string' ? labUnitOf(hormone, chosen) : null;
};

/** Keeps the units that a hormone has, in their usual spelling. */
export const sanitizePreferredLabUnits = (units: PreferredUnits): Record<string, string> =>
  Object.fromEntries(
    CONVERTIBLE_ANALYTES.flatMap((analyte) => {
      const unit = preferredLabUnit(analyte, units);
      return unit ? [[analyte, unit]] : [];
    }),
  );
