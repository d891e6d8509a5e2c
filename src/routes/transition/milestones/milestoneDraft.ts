/** A milestone as its sheet edits it. */
import {
  epochDayFromIsoDateOrToday,
  isoDateOfEpochDay,
  todayEpochDay,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import type { EntryPhoto, NormalizedPhoto } from '#lib/data/photos/mediaRows.ts';
import type {
  Milestone,
  MilestonePhotoChange,
  MilestoneUpsert,
} from '#lib/data/transition/milestones.ts';

/** `day`: its own, where it isn't the milestone's. */
export type DraftPhoto =
  | { readonly kind: 'stored'; readonly photo: EntryPhoto }
  | { readonly kind: 'picked'; readonly photo: NormalizedPhoto; readonly day: EpochDay | null };

export interface MilestoneDraft {
  id?: string;
  name: string;
  /** "YYYY-MM-DD", or empty. */
  date: string;
  description: string;
  photo: DraftPhoto | null;
  templateKey: string | null;
  celebrate: boolean;
}

export interface MilestoneTemplate {
  readonly key: string;
  readonly name: string;
}

export const newMilestoneDraft = (template?: MilestoneTemplate): MilestoneDraft => ({
  name: template?.name ?? '',
  date: isoDateOfEpochDay(todayEpochDay()),
  description: '',
  photo: null,
  templateKey: template?.key ?? null,
  celebrate: true,
});

export const milestoneDraftOf = (milestone: Milestone): MilestoneDraft => ({
  id: milestone.id,
  name: milestone.name,
  date: isoDateOfEpochDay(milestone.epochDay),
  description: milestone.description,
  photo: milestone.photo && { kind: 'stored', photo: milestone.photo },
  templateKey: milestone.templateKey,
  celebrate: milestone.celebrate,
});

const photoChange = (photo: DraftPhoto | null): MilestonePhotoChange => {
  if (!photo) return { action: 'remove' };
  if (photo.kind === 'stored') return { action: 'preserve' };
  return { action: 'replace', photo: { ...photo.photo, epochDayOverride: photo.day } };
};

/** Nothing has to be filled in. */
export const milestoneFromDraft = (draft: MilestoneDraft): MilestoneUpsert => ({
  id: draft.id,
  name: draft.name.trim() || kitMessages.milestone,
  epochDay: epochDayFromIsoDateOrToday(draft.date),
  description: draft.description,
  templateKey: draft.templateKey,
  celebrate: draft.celebrate,
  photo: photoChange(draft.photo),
});
