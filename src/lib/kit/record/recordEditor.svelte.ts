/**
 * Behind a list of records: the one record that is open for editing, and the one that may be
 * deleted. The list itself stays with the screen.
 */
import { untrack } from 'svelte';
import { storageFullKind } from '#lib/data/rules/storageFull.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { kitMessages } from '../texts/kitMessages.ts';
import { applyUpsert, deepClone, editorValueFor, resolveDeleteTarget } from './editorModel.ts';
import { createGuardedRunner } from './saveRunners.svelte.ts';
import { recordTexts } from './texts.ts';
import { isUndoHandle, offerUndo } from './undoWindow.ts';
import { WorkingCopy } from './workingCopy.svelte.ts';
import type { UnsavedForm } from '#lib/data/prefs/unsavedForms.ts';
import type { FormKeeper } from './formKeeper.svelte.ts';

interface StoredRecord {
  readonly id: string;
}

/** `Working` is what the form edits; it has the record's `id`, unless it is new. */
export interface RecordEditorOptions<Stored extends StoredRecord, Working extends object> {
  /** Gets the open copy itself. Answers false when it refuses to save, and says itself why. */
  upsert?(copy: Working): Promise<unknown>;
  /** What to say after a save; nothing says nothing. */
  saved?(copy: Working): string | null | undefined;
  /** May answer with what `runUndoableDelete` gives. */
  remove?(id: string): Promise<unknown>;
  deleted?(record: Stored): string | null | undefined;
  findById(id: string): Stored | null | undefined;
  blank?(): Working;
  /** New ones begin filled in, each with something else: no unsaved text may slip from one to another. */
  readonly beginsFilled?: boolean;
  /** Fields that get a new value when a new record comes back after a lock, such as the time. */
  renew?(copy: Working, begun: Working): Partial<Working>;
  fromRecord?(record: Stored): Working;
}

const idOf = (copy: object | null) => (copy as { readonly id?: string } | null)?.id || undefined;

/** A class, so that the sheet and the screen share its reactive fields. */
export class RecordEditor<Stored extends StoredRecord, Working extends object> {
  readonly #options: RecordEditorOptions<Stored, Working>;
  readonly #copy = new WorkingCopy<Working | null>(null);
  #keeper: FormKeeper | undefined;
  #failure = $state<string>();

  saving = $state(false);
  deleteTarget = $state.raw<Stored | null>(null);
  deleting = $state(false);
  deleteFailed = $state(false);

  readonly #runDelete = createGuardedRunner(
    () => {},
    (busy) => (this.deleting = busy),
  );

  constructor(options: RecordEditorOptions<Stored, Working>) {
    this.#options = options;
  }

  /** The open working copy. */
  get editor() {
    return this.#copy.value;
  }
  set editor(copy: Working | null) {
    this.#keeper?.forget();
    this.#copy.value = copy;
    const { beginsFilled, renew } = this.#options;
    const unsaved =
      copy && this.#keeper?.resume(idOf(copy), copy, beginsFilled, renew !== undefined);
    if (unsaved) this.#copy.change(unsaved);
    this.#failure = undefined;
  }
  get changed() {
    return this.#copy.changed;
  }

  /** For the sheet's setup: what is typed comes back after a lock, and so does the sheet. */
  keepWith(keeper: FormKeeper) {
    this.#keeper = keeper;
    let waiting = true;
    $effect(() => {
      if (!waiting || !keeper.ready) return;
      const open = this.editor;
      if (!open) {
        waiting = keeper.taken !== undefined && !this.#reopen(keeper.taken);
        return;
      }
      waiting = false;
      // The record was opened before its unsaved text had been read.
      if (!untrack(() => this.changed)) this.editor = open;
    });
    $effect(() => {
      const copy = deepClone(this.editor);
      const { changed } = this;
      untrack(() => {
        if (copy && changed) keeper.keep(idOf(copy), copy, this.#copy.saved!);
        else if (copy) keeper.forget();
      });
    });
  }

  /** Answers false while the record hasn't been read. */
  #reopen({ id, start }: UnsavedForm): boolean {
    const { blank, findById } = this.#options;
    const record = id ? findById(id) : null;
    if (id && !record) return false;
    untrack(() => {
      if (record) this.openEditor(record);
      else if (blank || start) {
        const begun = { ...blank?.(), ...start } as Working;
        this.editor = begun;
        this.#copy.takeSaved(this.#options.renew?.(this.editor!, begun) ?? {});
      }
    });
    return true;
  }

  get saveFailed() {
    return this.#failure !== undefined;
  }
  get saveFailure() {
    return this.#failure;
  }
  get isNew() {
    return !idOf(this.editor);
  }

  openEditor(record?: Stored | null) {
    this.editor = editorValueFor(this.#options, record);
  }

  /** Part of the open copy has been saved; the rest stays unsaved. */
  takeSaved(part: Partial<Working>) {
    this.#copy.takeSaved(part);
  }

  #takeNewer() {
    const { findById, fromRecord } = this.#options;
    const id = idOf(this.editor);
    const record = id && findById(id);
    const stored = record && fromRecord?.(record);
    if (stored) this.#copy.takeNewer(stored);
  }

  async save() {
    if (this.saving) return;
    this.#takeNewer();
    const copy = this.editor;
    if (!copy) return;
    const isStillOpen = () => this.editor === copy;
    this.saving = true;
    this.#failure = undefined;
    try {
      if (!(await applyUpsert(copy, this.#options.upsert))) return;
      if (isStillOpen()) this.editor = null;
      const { saved = () => sharedMessages.saved } = this.#options;
      const message = saved(copy);
      if (message) showToast(message, { kind: 'record-saved' });
    } catch (error) {
      console.error('could not save a record', error);
      if (!isStillOpen()) return;
      this.#failure = storageFullKind(error) ? recordTexts.notEnoughSpace : recordTexts.changesKept;
    } finally {
      this.saving = false;
    }
  }

  /** Without a target it means the open record. */
  askToDelete(target?: string | Stored | null, { keepEditor = false } = {}): Stored | null {
    const { remove, findById } = this.#options;
    if (!remove) return null;
    const open = { id: idOf(this.editor) };
    const record = resolveDeleteTarget({ findById, open, target });
    if (!record) return null;
    this.deleteTarget = record;
    this.deleteFailed = false;
    if (!keepEditor) this.editor = null;
    return record;
  }

  cancelDelete() {
    if (this.deleting) return;
    this.deleteTarget = null;
    this.deleteFailed = false;
  }

  async confirmDelete() {
    const { remove, deleted = () => kitMessages.deleted } = this.#options;
    const target = this.deleteTarget;
    if (!target || this.deleting || !remove) return;
    this.deleteFailed = false;
    let undo: unknown;
    const isDone = await this.#runDelete(async () => (undo = await remove(target.id)), '');
    const isStillTarget = this.deleteTarget === target;
    if (!isDone) {
      if (isStillTarget) this.deleteFailed = true;
      return;
    }
    if (isStillTarget) this.deleteTarget = null;
    if (idOf(this.editor) === target.id) this.editor = null;
    const message = deleted(target);
    if (isUndoHandle(undo)) offerUndo(undo, message || kitMessages.deleted);
    else if (message) showToast(message, { kind: 'record-deleted' });
  }
}

export const recordEditor = <Stored extends StoredRecord, Working extends object>(
  options: RecordEditorOptions<Stored, Working>,
) => new RecordEditor(options);
