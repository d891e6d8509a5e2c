/** What was deleted can be taken back for a short while. */
import { ChangedSinceError, journal, type Journal } from '#lib/data/journal.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { UNDO_SECONDS } from '#lib/messages/undoTime.ts';
import { hasFocusTrap } from '#lib/shell/overlay/focusTraps.ts';
import { isKeyboardReaching } from '#lib/shell/toasts/keyboardReach.ts';
import { dismissToast, showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { recordTexts } from './texts.ts';

const HELD_POLL_MS = 250;

/** A delete that is done, but not yet for good. */
export interface UndoHandle {
  /** Whose rows it changed. */
  readonly tables: readonly string[];
  /** `inPart`: without what belonged to records that are gone for good by now. */
  undo(options?: { readonly inPart?: boolean }): Promise<void>;
  /** From now on there is no way back; files that nothing needs any more are removed. */
  finish(): Promise<void>;
}

export const isUndoHandle = (value: unknown): value is UndoHandle =>
  typeof value === 'object' && value !== null && 'undo' in value && 'finish' in value;

type UndoableBody = Parameters<Journal['undoable']>[0];

/** `remove` must use the areas it is given: the journal itself waits for this delete to end. */
export const runUndoableDelete = (remove: UndoableBody): Promise<UndoHandle> =>
  journal.undoable(remove);

interface UndoWindowOptions {
  readonly ms?: number;
  /** While true, the time doesn't count. */
  held?(): boolean;
  /** The time is up. */
  onClose?(): void;
}

/** Deletions that may still be taken back, each until that is decided. */
const undecided = new Set<Promise<void>>();

export const openUndoWindow = (
  handle: UndoHandle,
  { ms = UNDO_SECONDS * 1000, held = () => false, onClose }: UndoWindowOptions = {},
) => {
  let ended = false;
  let timer: ReturnType<typeof setTimeout>;
  const { promise: decision, resolve } = Promise.withResolvers<void>();
  undecided.add(decision);
  const decide = () => {
    undecided.delete(decision);
    resolve();
  };

  /** Somebody who was held up gets the whole time again. */
  const wait = () => {
    timer = held()
      ? setTimeout(wait, HELD_POLL_MS)
      : setTimeout(() => (held() ? wait() : expire()), ms);
  };
  const end = () => {
    if (ended) return false;
    ended = true;
    clearTimeout(timer);
    return true;
  };
  const close = () => {
    if (!end()) return;
    decide();
    void handle.finish();
  };
  /** The record that this one belongs to may have been deleted later, and may have to come back first. */
  const takeBack = async (): Promise<void> => {
    try {
      await handle.undo();
      decide();
    } catch {
      decide();
      if (undecided.size === 0) return handle.undo({ inPart: true });
      await Promise.race(undecided);
      await takeBack();
    }
  };
  const expire = () => {
    close();
    onClose?.();
  };
  wait();

  return {
    close,
    /** False when it was too late. After a failure, another window may bring everything back. */
    async undo() {
      if (!end()) return false;
      await takeBack();
      return true;
    },
  };
};

/** For what isn't called a deletion. */
interface UndoWords {
  readonly kind?: string;
  readonly restored?: string;
  readonly couldNotUndo?: string;
}

export const offerUndo = (
  handle: UndoHandle,
  message: string,
  {
    kind = 'record-deleted',
    restored = recordTexts.restored,
    couldNotUndo = recordTexts.couldNotUndo,
  }: UndoWords = {},
) => {
  const takeBack = async ({ undo }: Pick<typeof undoWindow, 'undo'>) => {
    try {
      if (await undo()) showToast(restored, { kind: 'saved' });
    } catch (error) {
      console.error('could not undo a deletion', error);
      if (error instanceof ChangedSinceError) {
        showToast(couldNotUndo, { kind: 'failed' });
        await handle.finish();
      } else offerAgain();
    }
  };
  const offerAgain = () =>
    showToast(couldNotUndo, {
      kind: 'failed',
      actionLabel: sharedMessages.tryAgain,
      duration: UNDO_SECONDS * 1000,
      onAction: () => void takeBack(openUndoWindow(handle)),
      onExpire: () => void handle.finish(),
    });

  const undoWindow = openUndoWindow(handle, {
    held: () => hasFocusTrap() || isKeyboardReaching(),
    onClose: () => dismissToast(toast),
  });
  const toast = showToast(message, {
    kind,
    actionLabel: sharedMessages.undo,
    duration: null,
    onAction: () => void takeBack(undoWindow),
    // The journal locks.
    onExpire: () => undoWindow.close(),
  });
};
