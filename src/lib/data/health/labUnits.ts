/** The units in which hormone levels can be shown. */

const unitsByAnalyte: Readonly<Record<string, readonly string[]>> = {
  estradiol: ['pg/mL', 'pmol/L'],
  testosterone: ['ng/dL', 'nmol/L'],
};

/** Keeps the units that a hormone has, in their usual spelling. */
export const sanitizePreferredLabUnits = (
  units: Readonly<Record<string, unknown>>,
): Record<string, string> =>
  Object.fromEntries(
    Object.entries(unitsByAnalyte).flatMap(([analyte, known]) => {
      const chosen = Object.hasOwn(units, analyte) ? units[analyte] : undefined;
      const wanted = typeof chosen === 'string' ? chosen.trim().toLowerCase() : '';
      const unit = known.find((one) => one.toLowerCase() === wanted);
      return unit ? [[analyte, unit]] : [];
    }),
  );
