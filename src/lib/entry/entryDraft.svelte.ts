/** The working copy of one entry while its editor is open. It is saved once at most. */
import { BODY_REGION_NEUTRAL } from '#lib/data/body/bodyRegions.ts';
import { hasOwnTime, isEmptyEntry } from '#lib/data/entries/entryContent.ts';
import { structurallyEqual } from '#lib/data/rules/structurallyEqual.ts';
import { nowMs, randomUuid } from '#lib/data/tables/recordIdentity.ts';
import { formatDayShort } from '#lib/kit/format/days.ts';
import { countFeltRegions, type EntrySectionKey } from './entrySections.ts';
import type { EntryStep } from './entrySteps.ts';
import type { DoseLog } from '#lib/data/entries/entrySideRecords.ts';
import type { JournalEntry } from '#lib/data/entries/journalEntry.ts';
import type { EntryUpsert } from '#lib/data/entries/saveEntry.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type { VisitAnswers } from '#lib/health/inTheRoomAnswers.ts';
import type { EntryMediaRef, EntryPhoto, NormalizedPhoto } from '#lib/data/photos/mediaRows.ts';

export interface PickedPhoto extends NormalizedPhoto {
  /** The day it was taken on; null for the entry's own day. */
  readonly epochDayOverride: EpochDay | null;
}
export type DraftPhoto =
  | { readonly kind: 'stored'; readonly photo: EntryPhoto }
  | { readonly kind: 'picked'; readonly photo: PickedPhoto };
export type DraftRecording =
  | { readonly kind: 'stored'; readonly recording: EntryMediaRef }
  | { readonly kind: 'recorded'; readonly bytes: Uint8Array };
export type DraftVideo =
  | { readonly kind: 'stored'; readonly video: EntryMediaRef }
  | { readonly kind: 'recorded'; readonly bytes: Uint8Array };

const CONTENT = ['mood', 'note', 'dims', 'tags', 'bodyRegions', 'presentationId'] as const;

/** What is written in an entry itself; a sync can change it while its editor is open. */
export type EntryContent = Pick<JournalEntry, (typeof CONTENT)[number]>;

const contentOf = (entry: EntryContent): EntryContent => {
  const { mood, note, dims, tags, bodyRegions, presentationId } = entry;
  return { mood, note, dims, tags, bodyRegions, presentationId };
};

export const changedContent = (content: EntryContent, before: EntryContent) =>
  Object.fromEntries(
    CONTENT.filter((field) => !structurallyEqual(content[field], before[field])).map((field) => [
      field,
      content[field],
    ]),
  ) as Partial<EntryContent>;

/** Whether a save would replace newer content with the person's own changes. */
const replacesNewer = (own: EntryContent, begun: EntryContent, stored: EntryContent) => {
  const newer = changedContent(stored, begun);
  const replaced = changedContent(own, stored);
  return Object.keys(changedContent(own, begun)).some(
    (field) => field in newer && field in replaced,
  );
};

type Scales = EntryContent['dims'];

/** The scales that differ, null for emptied ones: a save keeps all scales that it doesn't name. */
export const changedScales = (
  scales: Scales,
  before: Scales,
): Readonly<Record<string, number | null>> =>
  Object.fromEntries(
    [...new Set([...Object.keys(before), ...Object.keys(scales)])]
      .filter((key) => scales[key] !== before[key])
      .map((key) => [key, scales[key] ?? null]),
  );

/** The stored scales, with those laid over them that the person has set or emptied. */
const withOwnScales = (own: Scales, begun: Scales, stored: Scales): Scales => {
  const scales = Object.entries({ ...stored, ...changedScales(own, begun) });
  return Object.fromEntries(scales.filter((scale): scale is [string, number] => scale[1] !== null));
};

/**
 * A sync may have changed an entry while somebody edits it. Fields that the person hasn't touched then take
 * what is stored now.
 */
export const withOwnChanges = (own: EntryContent, begun: EntryContent, stored: EntryContent) => {
  const changed = changedContent(own, begun);
  const dims = changed.dims && { dims: withOwnScales(own.dims, begun.dims, stored.dims) };
  return {
    content: { ...contentOf(stored), ...changed, ...dims } satisfies EntryContent,
    isReplacing: replacesNewer(own, begun, stored),
  };
};

/** A surgery collects such notes over months, so each begins with its day. */
export const datedHealingNote = (day: EpochDay, words: string) =>
  `${formatDayShort(day)}: ${words}`;

type SideRecord<Name extends keyof EntryUpsert> = NonNullable<EntryUpsert[Name]>;
type EffectMarker = SideRecord<'effectMarkers'>[number];

interface EntryWriter {
  upsertEntry(input: EntryUpsert): Promise<number>;
}

const without = <Item>(list: readonly Item[], index: number) =>
  list.filter((_, position) => position !== index);

/** Values are replaced, never changed inside, so that every change is noticed. */
export class EntryDraft {
  savedId = $state.raw<number>();
  id = $state.raw<number>();
  /**
   * The new entry's id in all journals. By this, unsaved work from before a crash can tell that it was
   * saved after all.
   */
  uuid = $state.raw(randomUuid());
  readonly epochDay: EpochDay;
  /** 0 for a new entry: its save stamps the moment. */
  timestamp: number;
  /** What an existing entry held when the person began to change it. */
  begun = $state.raw<EntryContent>();
  mood = $state.raw<number | null>(null);
  note = $state.raw('');
  dims = $state.raw<Readonly<Record<string, number>>>({});
  tags = $state.raw<readonly string[]>([]);
  bodyRegions = $state.raw<Readonly<Record<string, number>>>({});
  photos = $state.raw<readonly DraftPhoto[]>([]);
  removedPhotoIds = $state.raw<readonly string[]>([]);
  recordings = $state.raw<readonly DraftRecording[]>([]);
  removedRecordingIds = $state.raw<readonly string[]>([]);
  videos = $state.raw<readonly DraftVideo[]>([]);
  removedVideoIds = $state.raw<readonly string[]>([]);
  tryoutFeltSense = $state.raw<SideRecord<'tryoutFeltSense'> | null>(null);
  doseLogs = $state.raw<readonly DoseLog[]>([]);
  procedureRecovery = $state.raw<SideRecord<'procedureRecovery'> | null>(null);
  effectMarkers = $state.raw<readonly EffectMarker[]>([]);
  cycleEvent = $state.raw<SideRecord<'cycleEvent'> | null>(null);
  presentationId = $state.raw<string | null>(null);
  /** The answers from an appointment that have been put into the note. */
  answersOf = $state.raw<VisitAnswers | null>(null);
  openSection = $state.raw<EntrySectionKey | null>(null);
  /** Where the person is in a new entry. */
  step = $state.raw<EntryStep | null>(null);
  /** As it was kept. A lock holds its new photos and recordings, but they end with the app. */
  hadNewMedia = false;

  constructor(epochDay: EpochDay, entry?: JournalEntry, seedMood: number | null = null) {
    this.epochDay = epochDay;
    this.timestamp = entry?.timestamp ?? 0;
    this.mood = entry ? entry.mood : seedMood;
    this.begun = entry && contentOf(entry);
    if (!entry) return;
    this.id = entry.id;
    this.note = entry.note;
    this.dims = entry.dims;
    this.tags = entry.tags;
    this.bodyRegions = entry.bodyRegions;
    this.presentationId = entry.presentationId;
    this.photos = entry.photos.map((photo) => ({ kind: 'stored', photo }));
    this.recordings = entry.recordings.map((recording) => ({ kind: 'stored', recording }));
    this.videos = entry.videos.map((video) => ({ kind: 'stored', video }));
  }

  /**
   * Takes what a sync has changed while the entry is open. Says whether a save would replace newer content
   * with the person's own changes.
   */
  takeNewer(entry: JournalEntry): boolean {
    const { content, isReplacing } = withOwnChanges(this, this.begun ?? entry, entry);
    Object.assign(this, content);
    this.begun = contentOf(entry);
    this.timestamp = entry.timestamp;
    return isReplacing;
  }

  get isEmpty() {
    return isEmptyEntry({
      mood: this.mood,
      note: this.note,
      dimCount: Object.keys(this.dims).length,
      tagCount: this.tags.length,
      photoCount: this.photos.length,
      recordingCount: this.recordings.length,
      videoCount: this.videos.length,
      bodyRegionCount: countFeltRegions(this.bodyRegions),
    });
  }
  get hasMoodOnlyContent() {
    const { mood, note, dims, tags, photos, recordings, videos, bodyRegions } = this;
    const lists = [Object.keys(dims), tags, photos, recordings, videos];
    return (
      mood !== null &&
      note.trim() === '' &&
      lists.every(({ length }) => length === 0) &&
      countFeltRegions(bodyRegions) === 0
    );
  }

  /** The last step that holds something: the person may have gone back from there to the faces. */
  get furthestStep(): EntryStep {
    const { tryoutFeltSense, procedureRecovery, cycleEvent, doseLogs, effectMarkers } = this;
    const others = [tryoutFeltSense, procedureRecovery, cycleEvent, ...doseLogs, ...effectMarkers];
    if (this.note.trim() !== '') return 'writing';
    if (Object.keys(this.bodyRegions).length > 0 || others.some(Boolean)) return 'body';
    return this.tags.length > 0 || this.presentationId ? 'marks' : 'today';
  }

  setDim(key: string, value: number) {
    this.dims = { ...this.dims, [key]: value };
  }
  clearDim(key: string) {
    const others = Object.entries(this.dims).filter(([scale]) => scale !== key);
    this.dims = Object.fromEntries(others);
  }

  toggleBodyRegion(region: string) {
    const { [region]: present, ...others } = this.bodyRegions;
    this.bodyRegions =
      present === undefined ? { ...others, [region]: BODY_REGION_NEUTRAL } : others;
  }
  setBodyRegionFeeling(region: string, value: number) {
    this.bodyRegions = { ...this.bodyRegions, [region]: value };
  }

  addPhoto(photo: PickedPhoto) {
    this.photos = [...this.photos, { kind: 'picked', photo }];
  }
  addRecording(bytes: Uint8Array) {
    this.recordings = [...this.recordings, { kind: 'recorded', bytes }];
  }
  addVideo(bytes: Uint8Array) {
    this.videos = [...this.videos, { kind: 'recorded', bytes }];
  }

  // Each answers with what puts it back.

  removePhoto(index: number) {
    const item = this.photos[index];
    const id = item?.kind === 'stored' ? item.photo.id : undefined;
    return this.#takeOff('photos', index, 'removedPhotoIds', id);
  }
  removeRecording(index: number) {
    const item = this.recordings[index];
    const id = item?.kind === 'stored' ? item.recording.id : undefined;
    return this.#takeOff('recordings', index, 'removedRecordingIds', id);
  }
  removeVideo(index: number) {
    const item = this.videos[index];
    const id = item?.kind === 'stored' ? item.video.id : undefined;
    return this.#takeOff('videos', index, 'removedVideoIds', id);
  }
  #takeOff(
    list: 'photos' | 'recordings' | 'videos',
    index: number,
    removedIds: 'removedPhotoIds' | 'removedRecordingIds' | 'removedVideoIds',
    storedId: string | undefined,
  ) {
    const items = (): readonly unknown[] => this[list];
    const put = (changed: readonly unknown[]) => Object.assign(this, { [list]: changed });
    const item = items()[index];
    put(without(items(), index));
    if (storedId) this[removedIds] = [...this[removedIds], storedId];
    return () => {
      if (!item || this.savedId !== undefined) return;
      put(items().toSpliced(index, 0, item));
      this[removedIds] = this[removedIds].filter((id) => id !== storedId);
    };
  }

  /** Written to the journal already: no change to be saved. */
  setPhotoStarred(id: string, starred: boolean) {
    this.photos = this.photos.map((item) =>
      item.kind === 'stored' && item.photo.id === id
        ? { ...item, photo: { ...item.photo, starred } }
        : item,
    );
  }

  toggleEffectMarker(effect: string, firstNoticedEpochDay: EpochDay) {
    const others = this.effectMarkers.filter((marker) => marker.effect !== effect);
    const isPresent = others.length < this.effectMarkers.length;
    this.effectMarkers = isPresent ? others : [...others, { effect, firstNoticedEpochDay }];
  }

  toUpsert(): EntryUpsert {
    if (this.savedId !== undefined) throw new Error('entry draft already saved');
    const { tryoutFeltSense, doseLogs, effectMarkers, cycleEvent } = this;
    return {
      ...(this.id === undefined ? { uuid: this.uuid } : { id: this.id }),
      epochDay: this.epochDay,
      ...this.#momentToSave(),
      // Something newer may have come for what the person left alone.
      ...(this.begun ? changedContent(this, this.begun) : contentOf(this)),
      ...(this.begun && { dims: changedScales(this.dims, this.begun.dims) }),
      attachPhotos: this.photos.flatMap((item) => (item.kind === 'picked' ? [item.photo] : [])),
      removePhotoIds: this.removedPhotoIds,
      attachRecordings: this.recordings.flatMap((item) =>
        item.kind === 'recorded' ? [item.bytes] : [],
      ),
      removeRecordingIds: this.removedRecordingIds,
      attachVideos: this.videos.flatMap((item) => (item.kind === 'recorded' ? [item.bytes] : [])),
      removeVideoIds: this.removedVideoIds,
      ...(tryoutFeltSense && {
        tryoutFeltSense: { ...tryoutFeltSense, note: tryoutFeltSense.note?.trim() || null },
      }),
      ...(doseLogs.length > 0 && { doseLog: doseLogs }),
      ...this.#recoveryToSave(),
      ...(effectMarkers.length > 0 && { effectMarkers }),
      ...(cycleEvent && { cycleEvent }),
    };
  }

  /** An entry that was only photos stands at noon. Its first words give it a time of its own: now. */
  #momentToSave(): Pick<EntryUpsert, 'timestamp'> {
    const { begun, timestamp } = this;
    if (begun && !hasOwnTime({ ...begun, timestamp })) return { timestamp: nowMs() };
    return timestamp === 0 ? {} : { timestamp };
  }

  #recoveryToSave(): Pick<EntryUpsert, 'procedureRecovery'> {
    const { procedureRecovery } = this;
    const written = procedureRecovery?.notes?.trim();
    if (!procedureRecovery || (!written && !procedureRecovery.photo)) return {};
    const { procedureId, photo } = procedureRecovery;
    const notes = written && datedHealingNote(this.epochDay, written);
    return { procedureRecovery: { procedureId, ...(notes && { notes }), ...(photo && { photo }) } };
  }

  /** Writes at most once; a later call answers with the id of the first. */
  async save(entries: EntryWriter, extra: Partial<EntryUpsert> = {}): Promise<number> {
    if (this.savedId !== undefined) return this.savedId;
    const id = await entries.upsertEntry({ ...this.toUpsert(), ...extra }).catch((error) => {
      // Where it was stored all the same, another try under this name would fail for ever.
      this.uuid = randomUuid();
      throw error;
    });
    this.savedId = id;
    this.id = id;
    this.photos = [];
    this.recordings = [];
    this.videos = [];
    this.removedPhotoIds = [];
    this.removedRecordingIds = [];
    this.removedVideoIds = [];
    this.tryoutFeltSense = null;
    this.doseLogs = [];
    this.procedureRecovery = null;
    this.effectMarkers = [];
    this.cycleEvent = null;
    return id;
  }
}

export const createEntryDraft = (
  epochDay: EpochDay,
  entry?: JournalEntry,
  seedMood: number | null = null,
) => new EntryDraft(epochDay, entry, seedMood);
