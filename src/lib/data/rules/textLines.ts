/** Texts that were changed in two places at once are compared and joined line by line. */

export const linesOf = (text: string): readonly string[] => (text === '' ? [] : text.split('\n'));

export const without = (lines: readonly string[], others: readonly string[]): readonly string[] => {
  const left = new Set(others);
  return lines.filter((line) => !left.has(line));
};

/** The later text, and in it what only the earlier one says: each line below the same line as there. */
export const joinLines = (later: readonly string[], earlier: readonly string[]): string => {
  const lines = [...later];
  // The same line can stand in a text more than once.
  const unmatched = [...later];
  let place = 0;
  for (const line of earlier) {
    const match = unmatched.indexOf(line);
    if (match < 0) lines.splice(place, 0, line);
    else unmatched.splice(match, 1);
    place = Math.max(place, lines.indexOf(line, place) + 1);
  }
  return lines.join('\n');
};
