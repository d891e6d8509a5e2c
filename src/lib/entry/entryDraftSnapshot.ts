/** The part of an unsaved entry that can be kept as text: all but newly added media. */
import { isPlainRecord } from '#lib/data/rules/plainRecord.ts';
import { isEntrySectionKey, type EntrySectionKey } from './entrySections.ts';
import { ENTRY_STEPS, type EntryStep } from './entrySteps.ts';
import { withOwnChanges, type EntryContent, type EntryDraft } from './entryDraft.svelte.ts';
import type { DraftState } from '#lib/data/entries/keptDrafts.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';

type Kept = Pick<
  EntryDraft,
  | 'epochDay'
  | 'timestamp'
  | 'mood'
  | 'note'
  | 'dims'
  | 'tags'
  | 'bodyRegions'
  | 'removedPhotoIds'
  | 'removedRecordingIds'
  | 'removedVideoIds'
  | 'tryoutFeltSense'
  | 'cycleEvent'
  | 'presentationId'
>;

export interface EntryDraftSnapshot extends Kept {
  readonly id?: number;
  /** Of a new entry; older versions kept none. */
  readonly uuid?: string;
  readonly procedureRecovery: { readonly procedureId: string; readonly notes?: string } | null;
  readonly doseLogs?: EntryDraft['doseLogs'];
  readonly effectMarkers?: EntryDraft['effectMarkers'];
  /** Of a new entry; older versions kept none. */
  readonly answersOf?: EntryDraft['answersOf'];
  readonly openSection: EntrySectionKey | null;
  /** Of a new entry; older versions kept none. */
  readonly step?: EntryStep | null;
  /** How many new photos and recordings it had; older versions kept no number. */
  readonly addedMedia?: number;
  /** Of a new entry; missing without a star. */
  readonly starred?: boolean;
  /** It holds no more than it began with, such as a face that was tapped on the way. */
  readonly untouched?: boolean;
  /** Of an existing entry; older versions kept none. */
  readonly begun?: EntryContent;
  /** Tells which copy in the journal belongs to this draft; older versions kept none. */
  readonly state?: DraftState;
}

const countAddedMedia = ({ photos, recordings, videos, procedureRecovery }: EntryDraft) =>
  [...photos, ...recordings, ...videos].filter(({ kind }) => kind !== 'stored').length +
  (procedureRecovery?.photo ? 1 : 0);

export const snapshotEntryDraft = (draft: EntryDraft): EntryDraftSnapshot => ({
  ...(draft.id === undefined ? { uuid: draft.uuid } : { id: draft.id }),
  epochDay: draft.epochDay,
  timestamp: draft.timestamp,
  mood: draft.mood,
  note: draft.note,
  dims: draft.dims,
  tags: draft.tags,
  bodyRegions: draft.bodyRegions,
  removedPhotoIds: draft.removedPhotoIds,
  removedRecordingIds: draft.removedRecordingIds,
  removedVideoIds: draft.removedVideoIds,
  tryoutFeltSense: draft.tryoutFeltSense,
  doseLogs: draft.doseLogs,
  procedureRecovery: draft.procedureRecovery && {
    procedureId: draft.procedureRecovery.procedureId,
    notes: draft.procedureRecovery.notes,
  },
  effectMarkers: draft.effectMarkers,
  cycleEvent: draft.cycleEvent,
  presentationId: draft.presentationId,
  answersOf: draft.answersOf,
  openSection: draft.openSection,
  step: draft.step,
  addedMedia: countAddedMedia(draft),
  begun: draft.begun,
});

/**
 * The same text for the same content, in whatever order it was chosen. Opening a section or going to
 * another step is no change; adding a photo is one.
 */
export const entryDraftFingerprint = (draft: EntryDraft): string =>
  JSON.stringify({
    ...snapshotEntryDraft(draft),
    uuid: undefined,
    answersOf: undefined,
    openSection: undefined,
    step: undefined,
    begun: undefined,
    dims: Object.entries(draft.dims).sort(),
    tags: draft.tags.toSorted(),
    bodyRegions: Object.entries(draft.bodyRegions).sort(),
  });

/** Takes media off again; a save may have got through before a crash, and then they are gone. */
const removeAgain = (draft: EntryDraft, snapshot: EntryDraftSnapshot) => {
  for (const id of snapshot.removedPhotoIds) {
    draft.removePhoto(
      draft.photos.findIndex((item) => item.kind === 'stored' && item.photo.id === id),
    );
  }
  for (const id of snapshot.removedRecordingIds) {
    draft.removeRecording(
      draft.recordings.findIndex((item) => item.kind === 'stored' && item.recording.id === id),
    );
  }
  for (const id of snapshot.removedVideoIds) {
    draft.removeVideo(
      draft.videos.findIndex((item) => item.kind === 'stored' && item.video.id === id),
    );
  }
};

const restoreEntryDraft = (draft: EntryDraft, snapshot: EntryDraftSnapshot) => {
  if (snapshot.uuid) draft.uuid = snapshot.uuid;
  draft.mood = snapshot.mood;
  draft.note = snapshot.note;
  draft.dims = snapshot.dims;
  draft.tags = snapshot.tags;
  draft.bodyRegions = snapshot.bodyRegions;
  removeAgain(draft, snapshot);
  draft.tryoutFeltSense = snapshot.tryoutFeltSense ?? null;
  draft.doseLogs = snapshot.doseLogs ?? [];
  draft.procedureRecovery = snapshot.procedureRecovery ?? null;
  draft.effectMarkers = snapshot.effectMarkers ?? [];
  draft.cycleEvent = snapshot.cycleEvent ?? null;
  draft.presentationId = snapshot.presentationId ?? null;
  draft.answersOf = snapshot.answersOf ?? null;
  draft.openSection = isEntrySectionKey(snapshot.openSection) ? snapshot.openSection : null;
  draft.step = ENTRY_STEPS.find((step) => step === snapshot.step) ?? null;
  draft.hadNewMedia = Boolean(snapshot.addedMedia);
};

/** Says whether a save would replace newer content with the person's own changes. */
export const resumeEntryDraft = (draft: EntryDraft, snapshot: EntryDraftSnapshot): boolean => {
  const entry = draft.begun ?? snapshot;
  const { content, isReplacing } = withOwnChanges(snapshot, snapshot.begun ?? entry, entry);
  restoreEntryDraft(draft, { ...snapshot, ...content });
  return isReplacing;
};

/** Unsaved work on a new entry belongs to its day. */
export const snapshotMatchesEntry = (
  snapshot: EntryDraftSnapshot,
  entryId: number | undefined,
  epochDay: EpochDay,
) =>
  entryId === undefined
    ? snapshot.id === undefined && snapshot.epochDay === epochDay
    : snapshot.id === entryId;

const isNumberMap = (value: unknown) =>
  isPlainRecord(value) && Object.values(value).every(Number.isFinite);
const isTextList = (value: unknown) =>
  Array.isArray(value) && value.every((item) => typeof item === 'string');

export const isEntryDraftSnapshot = (value: unknown): value is EntryDraftSnapshot =>
  isPlainRecord(value) &&
  (value.id === undefined || Number.isFinite(value.id)) &&
  (value.uuid === undefined || typeof value.uuid === 'string') &&
  Number.isFinite(value.epochDay) &&
  Number.isFinite(value.timestamp) &&
  (value.mood === null || Number.isFinite(value.mood)) &&
  typeof value.note === 'string' &&
  isNumberMap(value.dims) &&
  isNumberMap(value.bodyRegions) &&
  isTextList(value.tags) &&
  isTextList(value.removedPhotoIds) &&
  isTextList(value.removedRecordingIds) &&
  isTextList(value.removedVideoIds) &&
  (value.effectMarkers === undefined ||
    (Array.isArray(value.effectMarkers) && value.effectMarkers.every(isPlainRecord)));
