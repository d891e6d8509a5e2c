/**
 * Between the editor and all that its draft touches: loads or resumes the draft, keeps unsaved work,
 * and saves. A save that outlives its editor is taken over by the next editor of the same entry.
 */
import { untrack } from 'svelte';
import { changedContent, createEntryDraft, type EntryDraft } from './entryDraft.svelte.ts';
import {
  entryDraftFingerprint,
  resumeEntryDraft,
  snapshotEntryDraft,
  snapshotMatchesEntry,
} from './entryDraftSnapshot.ts';
import { referenceData } from '#lib/data/referenceData.svelte.ts';
import { recordTexts } from '#lib/kit/record/texts.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import type { JournalEntry } from '#lib/data/entries/journalEntry.ts';
import type { EntryUpsert } from '#lib/data/entries/saveEntry.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import type {
  DepartingNavigation,
  DepartureOptions,
} from '#lib/shell/navigation/departureGuard.svelte.ts';
import type { LocalEntryDraftStore } from './entryDraftStore.ts';

export interface EntrySaveInputs {
  readonly entryId?: number;
  readonly epochDay: EpochDay;
  /** Of a new entry: the face that was tapped on the way here. */
  readonly seedMood?: number;
  /** The person came here by a tap, and not by an unlock, a reload or the way back. */
  readonly hasArrived?: boolean;
  readonly entries: { upsertEntry(input: EntryUpsert): Promise<number> };
  readonly draftStore: LocalEntryDraftStore;
  /** The screen is still busy with something that belongs into the entry. */
  preparing(): boolean;
  creation(): Partial<EntryUpsert>;
  /** Asked before anything is written; the result takes the saved entry's id. */
  destination(moodOnly: boolean): ((id: number) => string) | undefined;
  navigate(path: string): Promise<void>;
  ownsDeparture?(navigation: DepartingNavigation): boolean;
}

interface InFlightEntrySave {
  readonly entryId?: number;
  readonly epochDay: EpochDay;
  readonly draft: EntryDraft;
  readonly starred: boolean;
  destination: string;
  readonly settled: Promise<void>;
}

export interface EntrySaveResult {
  readonly id: number;
  readonly moodOnly: boolean;
  readonly navigated: boolean;
}

/** A save whose editor has gone, for example because the journal locked. */
let parked: InFlightEntrySave | undefined;

export class EntrySaveController {
  draft = $state.raw<EntryDraft>() as EntryDraft;
  saving = $state(false);
  starred = $state(false);
  savedDestination = $state('/');
  navigationFailed = $state(false);
  /** The next screen is on its way; until it comes, this one stays as it is. */
  leaving = $state(false);

  /**
   * The words that the draft began with stand nowhere else: the draft is kept even while nothing has
   * changed.
   */
  keepsUnchanged = $state(false);

  #pendingOperations = $state(0);
  /** Unsaved work from before has been looked for. */
  #mirrorRead = $state(false);
  /** The content that counts as unchanged; null until it is known. */
  #baseline = $state<string | null>(null);
  /** What the app itself has written into the note of a new entry. */
  begunNote = '';
  #resumed = false;
  #disposed = false;
  /** The person gave it up: a change that is still under way must not bring it back. */
  #dropped = false;
  #running: InFlightEntrySave | undefined;

  readonly guardOptions: DepartureOptions;

  constructor(private readonly inputs: EntrySaveInputs) {
    this.draft = createEntryDraft(inputs.epochDay, undefined, inputs.seedMood ?? null);
    this.guardOptions = {
      holding: () =>
        this.#baseline !== null &&
        !this.isSaved &&
        (inputs.preparing() || this.#fingerprint() !== this.#baseline),
      busy: () => this.saving,
      ownsDeparture: inputs.ownsDeparture,
      onDiscard: () => this.acceptDiscard(),
    };
  }

  get isSaved() {
    return this.draft.savedId !== undefined;
  }
  get preparing() {
    return !this.#mirrorRead || this.#pendingOperations > 0 || this.inputs.preparing();
  }

  #fingerprint() {
    return entryDraftFingerprint(this.draft);
  }

  /**
   * How the entry looks without any change by the person. In a new entry, words count as a change even if
   * they were typed while older unsaved work was still being looked for.
   */
  #untouched() {
    if (this.inputs.entryId !== undefined) return this.#fingerprint();
    const { epochDay, mood } = this.draft;
    const untouched = createEntryDraft(epochDay, undefined, mood);
    untouched.note = this.begunNote;
    return entryDraftFingerprint(untouched);
  }

  /** Whether a new entry holds nothing but the face that it may have begun with. */
  get holdsFaceOnly() {
    return this.#fingerprint() === this.#untouched();
  }

  /** Nothing is saved in the middle of an operation that changes the draft. */
  async prepare(operation: () => Promise<void>) {
    if (this.saving || this.isSaved) return;
    this.#pendingOperations += 1;
    try {
      await operation();
    } finally {
      this.#pendingOperations -= 1;
    }
  }

  /** For an existing entry, once it has been read. */
  async resume(entry?: JournalEntry) {
    const isWaitingForEntry = this.inputs.entryId !== undefined && !entry;
    if (this.#resumed || this.#disposed || isWaitingForEntry) return;
    this.#resumed = true;
    await this.prepare(async () => {
      try {
        if (entry) {
          this.draft = createEntryDraft(entry.epochDay, entry);
          this.#baseline = this.#fingerprint();
          this.starred = entry.starred;
        }
        await this.#adoptUnsavedWork();
      } finally {
        this.#mirrorRead = true;
      }
    });
  }

  /**
   * A sync may change the entry while it is open. Somebody who went on from the old words would save them
   * over the new ones.
   */
  follow(entry: JournalEntry) {
    const { draft } = this;
    if (!draft.begun || this.saving || this.isSaved) return;
    if (Object.keys(changedContent(entry, draft.begun)).length === 0) return;
    const newer = createEntryDraft(entry.epochDay, entry);
    const isUntouched = this.#fingerprint() === this.#baseline;
    this.#baseline = entryDraftFingerprint(newer);
    if (isUntouched) {
      newer.openSection = draft.openSection;
      this.draft = newer;
    } else if (draft.takeNewer(entry)) showToast(recordTexts.changedSince);
  }

  async #adoptUnsavedWork() {
    const { entryId, epochDay } = this.inputs;
    const isSameEntry =
      parked &&
      parked.entryId === entryId &&
      (entryId !== undefined || parked.epochDay === epochDay);
    // After a save that a lock interrupted, somebody who comes here by a tap wants a new entry, and not
    // that one.
    const isOver = this.inputs.hasArrived && parked?.draft.savedId !== undefined;
    if (isSameEntry && isOver) parked = undefined;
    else if (isSameEntry) return this.#adoptParkedSave(parked!);

    const moodBefore = entryId === undefined ? null : this.draft.mood;
    const snapshot = await this.#readKeptWork();
    if (!snapshot || this.#disposed) return;
    const { mood, note } = this.draft;
    const fresh = this.#untouched();
    if (resumeEntryDraft(this.draft, snapshot)) showToast(recordTexts.changedSince);
    if (snapshot.starred) this.starred = true;
    const isWritten = entryId === undefined && note !== this.begunNote;
    if (isWritten && !this.draft.note.includes(note)) {
      this.draft.note = [this.draft.note, note].filter(Boolean).join('\n\n');
    }
    this.#dropDeletedTags();
    // A face tapped on the way here, or since, counts for more than the kept one.
    if (mood !== moodBefore) this.draft.mood = mood;
    this.#baseline ??= snapshot.untouched ? this.#untouched() : fresh;
  }

  #readKeptWork() {
    const { entryId, epochDay, draftStore } = this.inputs;
    return draftStore.read((kept) => snapshotMatchesEntry(kept, entryId, epochDay));
  }

  /** After a crash, or by a sync: nothing could be saved with a tag that has gone. */
  #dropDeletedTags() {
    if (!referenceData.ready) return;
    this.draft.tags = this.draft.tags.filter((id) => referenceData.tag(id));
  }

  async #adoptParkedSave(save: InFlightEntrySave) {
    this.#baseline ??= this.#untouched();
    this.draft = save.draft;
    this.saving = true;
    await save.settled;
    this.saving = false;
    this.starred = save.starred;
    this.savedDestination = save.destination;
    if (this.#disposed) return;
    if (parked === save) parked = undefined;
    // What was kept of the entry belongs to this editor now.
    if (!this.isSaved) await this.#readKeptWork();
  }

  establishBaseline() {
    if (this.#baseline === null && !this.preparing) this.#baseline = this.#untouched();
  }

  /** A mood alone may be left behind without a question, but a lock or a reload must not take it. */
  get isWorthKeeping() {
    if (this.isSaved) return false;
    const isChanged = this.#baseline === null || this.#fingerprint() !== this.#baseline;
    const hasMood = this.inputs.entryId === undefined && this.draft.mood !== null;
    return hasMood || isChanged || this.keepsUnchanged;
  }

  /** Keeps the unsaved work, or drops what is kept once there is nothing to lose. */
  mirror() {
    // Words that are being saved were kept before. Kept once more, they would come back as unsaved.
    if (this.isSaved || this.saving || !this.#mirrorRead || this.#dropped) return;
    if (this.isWorthKeeping) this.#keep();
    else this.inputs.draftStore.clear();
  }

  #keep() {
    // An existing entry has its star stored already.
    const starred = this.inputs.entryId === undefined && this.starred;
    const untouched = this.#fingerprint() === this.#baseline;
    const snapshot = snapshotEntryDraft(this.draft);
    void this.inputs.draftStore.write({ ...snapshot, ...(starred && { starred }), untouched });
  }

  acceptDiscard() {
    this.#baseline = this.#fingerprint();
  }

  async save(): Promise<EntrySaveResult | undefined> {
    if (this.saving || this.preparing) return undefined;
    if (this.isSaved) {
      await this.leave();
      return undefined;
    }
    const { draft, starred } = this;
    if (draft.mood === null) return undefined;
    this.#dropDeletedTags();

    this.saving = true;
    let settle!: () => void;
    const settled = new Promise<void>((resolve) => (settle = resolve));
    const { entryId } = this.inputs;
    const running = {
      entryId,
      epochDay: draft.epochDay,
      draft,
      starred,
      destination: '/',
      settled,
    };
    this.#running = running;
    let id: number;
    const moodOnly = draft.hasMoodOnlyContent;
    try {
      const pathOf = this.inputs.destination(moodOnly);
      id = await draft.save(this.inputs.entries, { starred, ...this.inputs.creation() });
      this.inputs.draftStore.clear();
      running.destination = pathOf?.(id) ?? '/';
      this.savedDestination = running.destination;
    } finally {
      this.saving = false;
      this.#running = undefined;
      settle();
    }
    if (this.#disposed) return undefined;
    return { id, moodOnly, navigated: await this.leave() };
  }

  /** Answers whether the next screen opened. */
  async leave(): Promise<boolean> {
    this.leaving = true;
    try {
      await this.inputs.navigate(this.savedDestination);
      return true;
    } catch (error) {
      console.error('could not navigate after saving the entry', error);
      this.navigationFailed = true;
      return false;
    } finally {
      this.leaving = false;
    }
  }

  /** Nothing of it would be missed: it is saved or given up, or nothing was written. */
  get isSettled() {
    if (this.isSaved) return true;
    if (!this.#mirrorRead) return false;
    if (this.#baseline === null) return this.draft.isEmpty || this.draft.hasMoodOnlyContent;
    return this.#fingerprint() === this.#baseline;
  }

  /** `keepDraft`: its unsaved work must come back. */
  dispose(keepDraft: boolean) {
    this.#disposed = true;
    if (this.#running) parked = this.#running;
    else if (!keepDraft) {
      this.#dropped = true;
      this.inputs.draftStore.clear();
    } else if (!this.#mirrorRead && !this.saving && !this.holdsFaceOnly) {
      // Words are kept only once older work has been read: a lock before that must not take them.
      this.#keep();
    }
  }
}

/** For a component's setup. */
export const bindEntrySaveController = (inputs: EntrySaveInputs) => {
  const controller = new EntrySaveController(inputs);
  $effect(() => controller.mirror());
  $effect(() => {
    if (!controller.preparing) untrack(() => controller.establishBaseline());
  });
  return controller;
};
