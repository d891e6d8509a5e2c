/** What the row of an entry says, the same wherever entries are listed. */
import { hasOwnTime } from '#lib/data/entries/entryContent.ts';
import type { JournalEntry } from '#lib/data/entries/journalEntry.ts';
import { formatClockTimeOn } from '#lib/kit/format/days.ts';
import { trackTimeZoneSignature } from '#lib/shell/dayClock.svelte.ts';
import type { IconName } from '#lib/shell/icons/iconPaths.ts';
import { sectionRole } from '#lib/theme/brandMotif.svelte.ts';
import type { BrandRole } from '#lib/theme/brandRoles.ts';
import type { Mood } from '#lib/theme/moodFaces.ts';
import { displayVocabulary } from '#lib/vocabulary/displayVocabulary.ts';

export interface PresentationBadge {
  readonly name: string;
  readonly color: string;
}

export interface EntryRow {
  /** The entry's id. */
  readonly key: string;
  readonly href?: string;
  readonly time?: string;
  readonly mood?: Mood | null;
  readonly note?: string | null;
  readonly tags: readonly string[];
  readonly marks: readonly IconName[];
  readonly presentation?: PresentationBadge;
}

export const ENTRY_TAG_PILL_LIMIT = 4;

/** Ends with "+3" where not all tags have a pill. */
export const entryTagPills = (
  { tags }: Pick<JournalEntry, 'tags'>,
  limit = ENTRY_TAG_PILL_LIMIT,
): string[] => {
  const labels = tags
    .flatMap((id) => displayVocabulary.tag(id) ?? [])
    .slice(0, limit)
    .map(({ label }) => label);
  const hidden = tags.length - labels.length;
  return hidden > 0 ? [...labels, `+${hidden}`] : labels;
};

export const entryMediaMarks = ({
  photos,
  recordings,
  videos,
}: Pick<JournalEntry, 'photos' | 'recordings' | 'videos'>): IconName[] => {
  const marks = [
    ['image', photos],
    ['mic', recordings],
    ['video', videos],
  ] as const;
  return marks.filter(([, media]) => media.length > 0).map(([icon]) => icon);
};

const findPresentation = (id: string | null | undefined) =>
  id ? displayVocabulary.presentation(id) : undefined;

export const presentationRole = (id: string | null | undefined): BrandRole | undefined => {
  const presentation = findPresentation(id);
  return presentation && sectionRole(presentation.roleIndex);
};

export const entryPresentationBadge = ({
  presentationId,
}: Pick<JournalEntry, 'presentationId'>): PresentationBadge | undefined => {
  const presentation = findPresentation(presentationId);
  const role = presentationRole(presentationId);
  return presentation && role && { name: presentation.name, color: role.ink };
};

export const entryTime = (
  entry: Pick<JournalEntry, 'epochDay' | 'timestamp' | 'mood' | 'note'>,
): string | undefined =>
  hasOwnTime(entry) ? formatClockTimeOn(entry.epochDay, entry.timestamp) : undefined;

export const entryRow = (entry: JournalEntry): EntryRow => {
  trackTimeZoneSignature();
  return {
    key: String(entry.id),
    href: `/entry/${entry.id}`,
    time: entryTime(entry),
    mood: entry.mood as Mood | null,
    note: entry.note,
    tags: entryTagPills(entry),
    marks: entryMediaMarks(entry),
    presentation: entryPresentationBadge(entry),
  };
};
