/** A tag while it is written, and what is wrong with its name. */
import { findByName, namesMatch } from '#lib/data/tables/names.ts';
import type { DisplayTag, DisplayTagGroup } from '#lib/vocabulary/displayVocabulary.ts';
import { texts } from './texts.ts';

export interface TagDraft {
  /** A new one has none. */
  readonly id?: string;
  readonly groupKey: string;
  readonly builtIn: boolean;
  label: string;
  icon: string | null;
}

export const newTagDraft = (groupKey: string): TagDraft => ({
  groupKey,
  builtIn: false,
  label: '',
  icon: null,
});

export const tagDraftOf = (
  { id, builtIn, label, icon }: DisplayTag,
  groups: readonly DisplayTagGroup[],
): TagDraft => {
  const group = groups.find(({ tags }) => tags.some((tag) => tag.id === id));
  return { id, groupKey: group?.key ?? '', builtIn, label, icon: icon ?? null };
};

/** Capitals don't make another name, unless they are all that is corrected in the tag's own. */
export const findNameProblem = (
  { id, groupKey, label }: TagDraft,
  groups: readonly DisplayTagGroup[],
): string | undefined => {
  const tags = groups.find(({ key }) => key === groupKey)?.tags ?? [];
  const own = tags.find((tag) => tag.id === id);
  if (own && namesMatch(own.label, label)) return undefined;
  const taken = findByName(
    tags,
    label,
    (tag) => tag.label,
    (tag) => tag === own,
  );
  return taken && texts.nameTaken(taken.label);
};
