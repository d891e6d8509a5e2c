/** The colours of a region or site as an inline style; without a level it has none of its own. */
export const regionStyle = (
  level: number | null,
  coloursOf: (level: number) => Readonly<Record<string, string>>,
): string =>
  level
    ? Object.entries(coloursOf(level))
        .map(([name, value]) => `${name}:${value}`)
        .join(';')
    : '';
