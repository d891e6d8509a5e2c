/** The parts of an entry that open on their own. */
import { BODY_REGION_NEUTRAL } from '#lib/data/body/bodyRegions.ts';

export const ENTRY_SECTION_KEYS = ['tags', 'body', 'photos', 'voice', 'video'] as const;
export const ENTRY_MEDIA_SECTION_KEYS = ['photos', 'video', 'voice'] as const;
export type EntrySectionKey = (typeof ENTRY_SECTION_KEYS)[number];

/**
 * The cast only satisfies the parameter type of `includes`; a number, null or an unknown string
 * simply answers false.
 */
export const isEntrySectionKey = (value: unknown): value is EntrySectionKey =>
  ENTRY_SECTION_KEYS.includes(value as EntrySectionKey);

interface SectionContent {
  readonly tags: readonly unknown[];
  readonly bodyRegions: Readonly<Record<string, number>>;
  readonly photos: readonly unknown[];
  readonly recordings: readonly unknown[];
  readonly videos: readonly unknown[];
}

/** A region that was only picked says nothing yet. */
export const countFeltRegions = (regions: Readonly<Record<string, number>>) =>
  Object.values(regions).filter((value) => value !== BODY_REGION_NEUTRAL).length;

export const entrySectionBadge = (key: EntrySectionKey, draft: SectionContent): string | null => {
  // Typed over the full set of keys, so a new section doesn't compile until it is counted here.
  const counts: Record<EntrySectionKey, number> = {
    tags: draft.tags.length,
    body: countFeltRegions(draft.bodyRegions),
    photos: draft.photos.length,
    voice: draft.recordings.length,
    video: draft.videos.length,
  };
  // Zero becomes null, not '0': two photos give '2', while a body whose regions are all neutral
  // gives null.
  return counts[key] > 0 ? String(counts[key]) : null;
};
