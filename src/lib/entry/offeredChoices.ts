/**
 * What an entry offers to choose from: the tags, regions and modes that aren't hidden, and hidden ones that
 * the entry still holds. Otherwise nobody could take those off.
 */
import { displayVocabulary } from '#lib/vocabulary/displayVocabulary.ts';
import type { EntryDraft } from './entryDraft.svelte.ts';

type Holding = Pick<EntryDraft, 'tags' | 'bodyRegions' | 'presentationId' | 'begun'>;

export const offeredTagGroups = ({ tags, begun }: Holding) => {
  const held = [...tags, ...(begun?.tags ?? [])];
  return displayVocabulary.tagGroups
    .map((group) => ({
      ...group,
      tags: group.tags.filter(({ id, hidden }) => (group.enabled && !hidden) || held.includes(id)),
    }))
    .filter((group) => group.tags.length > 0);
};

export const offeredBodyRegions = ({ bodyRegions, begun }: Holding) => {
  const held = { ...begun?.bodyRegions, ...bodyRegions };
  return displayVocabulary.bodyRegions.filter(({ id, hidden }) => !hidden || id in held);
};

export const offeredModes = ({ presentationId, begun }: Holding) =>
  displayVocabulary.presentations.filter(
    ({ id, hidden }) => !hidden || id === presentationId || id === begun?.presentationId,
  );
