/**
 * Holds the wording around tag groups in English and Polish, with the English table setting the
 * shape that the Polish one must match.
 */
const en = {
  groupTags: (group: string) => `${group} tags`,
  /** Finer words of a broad emotion. */
  pickedInside: (count: number) => `${count} picked inside`,
  about: (label: string) => `About ${label}`,
};
const pl: typeof en = {
  groupTags: (group) => `tagi: ${group}`,
  // With the count after a colon, the words needn't change between 1, 2 and 5.
  pickedInside: (count) => `wybrane w środku: ${count}`,
  about: (label) => `Informacje: ${label}`,
};

export const tagTexts = LOCALE === 'pl' ? pl : en;
