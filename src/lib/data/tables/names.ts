/** Tells whether two names are the same to a person: capitals don't matter, accents do. */

const collator = new Intl.Collator('pl', { sensitivity: 'accent' });

export const namesMatch = (one: string, other: string): boolean =>
  collator.compare(one.trim(), other.trim()) === 0;

export const findByName = <Item>(
  items: readonly Item[],
  name: string,
  nameOf: (item: Item) => string,
  isExcluded: (item: Item) => boolean = () => false,
): Item | undefined => items.find((item) => !isExcluded(item) && namesMatch(nameOf(item), name));
