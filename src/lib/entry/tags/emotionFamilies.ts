/** Many emotions, few broad ones: each of these stands for a family of finer words. */
import { EMOTION_HIERARCHY } from '#lib/data/schema/builtIns/tags.ts';

const finerWords = new Map<string, readonly string[]>(Object.entries(EMOTION_HIERARCHY));
const familyOfWord = new Map(
  [...finerWords].flatMap(([family, words]) => words.map((word) => [word, family] as const)),
);

interface EmotionFamily<Tag> {
  readonly tag: Tag;
  /** The family's finer words, as far as they are offered. */
  readonly words: readonly Tag[];
}

/** A word whose family isn't offered stands for itself. */
export const splitEmotionFamilies = <Tag extends { readonly id: string }>(
  tags: readonly Tag[],
): { readonly families: readonly EmotionFamily<Tag>[]; readonly others: readonly Tag[] } => {
  const families = tags
    .filter(({ id }) => finerWords.has(id))
    .map((tag) => ({ tag, words: tags.filter(({ id }) => familyOfWord.get(id) === tag.id) }));
  const folded = families.flatMap(({ tag, words }) => [tag, ...words]);
  return { families, others: tags.filter((tag) => !folded.includes(tag)) };
};

/** Also by a word that is hidden now. */
export const isFamilyActive = (selection: readonly string[], family: string) =>
  selection.some((id) => id === family || familyOfWord.get(id) === family);

/** `addFamily`: a finer word brings the broad one along. It stays when the word goes. */
export const toggleTag = (
  selection: readonly string[],
  id: string,
  { addFamily = false } = {},
): readonly string[] => {
  if (selection.includes(id)) return selection.filter((selected) => selected !== id);
  const family = addFamily ? familyOfWord.get(id) : undefined;
  return [...selection, id, ...(family && !selection.includes(family) ? [family] : [])];
};

/** The first tap picks the family and opens it, the next one takes back all that was picked in it. */
export const toggleEmotionFamily = (
  selection: readonly string[],
  family: string,
  isOpen: boolean,
): { readonly selection: readonly string[]; readonly open: boolean } => {
  if (!isFamilyActive(selection, family)) return { selection: [...selection, family], open: true };
  if (!isOpen) return { selection, open: true };
  const rest = selection.filter((id) => id !== family && familyOfWord.get(id) !== family);
  return { selection: rest, open: false };
};
