/**
 * Gets one document from the person, ready to be stored. What goes wrong is told in a toast. Whoever
 * leaves the app to pick may come back to a locked journal: the pick then waits for the next visit.
 */
import { onDestroy } from 'svelte';
import { lockedSinceLeave } from '#lib/data/photos/lockedSinceLeave.ts';
import { holdPendingPhotos, takePendingPhotos } from '#lib/data/photos/pendingPhotos.ts';
import { DocumentRefusedError, prepareDocument } from '#lib/kit/media/import/documents.ts';
import { UnsupportedImageError } from '#lib/kit/media/import/imageHeader.ts';
import { createDocumentPicker } from '#lib/kit/media/import/mediaPickers.ts';
import { tellIfLostToLock } from '#lib/kit/media/import/lostToLock.ts';
import { PickDeferredError } from '#lib/kit/media/import/phonePick.ts';
import { readPickedFile } from '#lib/kit/media/import/readPickedFile.ts';
import { importTexts } from '#lib/kit/media/import/texts.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { texts } from './texts.ts';
import type { DocumentFiles } from '#lib/data/transition/documents.ts';

/**
 * A held pick is stored and taken back under this pair, so both calls must use the same values.
 */
const CLAIM_BY = 'document';
const SCREEN = '/media/documents';

/**
 * Every kind of refusal needs an entry, or the type check fails.
 */
const REFUSALS: Record<DocumentRefusedError['kind'], string> = {
  'too-large': importTexts.fileUpTo25Mb,
  'too-many-pixels': importTexts.tooManyPixels,
  unsupported: texts.unreadable,
};

const tell = (message: string) => void showToast(message, { kind: 'failed' });

/**
 * Undefined means that no special text exists. Callers then log the error and show a general
 * message.
 */
const refusalText = (error: unknown) => {
  if (error instanceof DocumentRefusedError) return REFUSALS[error.kind];
  if (!(error instanceof UnsupportedImageError)) return undefined;
  if (error.kind === 'scrambled') return importTexts.picturesScrambled;
  return error.kind === 'heic' ? importTexts.heicNotSupported : undefined;
};

/**
 * Doesn't reject on a file that can't be prepared: it tells the person and gives undefined, which
 * `run` takes as nothing to receive.
 */
const prepare = async (bytes: Uint8Array): Promise<DocumentFiles | undefined> => {
  try {
    return await prepareDocument(bytes);
  } catch (error) {
    const refusal = refusalText(error);
    if (!refusal) console.error('a picked document could not be read', error);
    tell(refusal ?? texts.unreadable);
    return undefined;
  }
};

const settlePickFailure = (error: unknown, logLine: string) => {
  // A lock during the pick is no failure. The tokens are held for `claim` on a later visit,
  // without a toast.
  if (error instanceof PickDeferredError) {
    holdPendingPhotos(CLAIM_BY, SCREEN, error.tokens);
    return;
  }
  const refusal = refusalText(error);
  if (!refusal) console.error(logLine, error);
  tell(refusal ?? kitMessages.couldNotOpenFilePicker);
};

/** For a component's setup. `receive` isn't called once the component has gone. */
export const createDocumentImport = (receive: (files: DocumentFiles) => void) => {
  const picker = createDocumentPicker({ deferIf: lockedSinceLeave });
  let busy = $state(false);
  let isGone = false;
  onDestroy(() => (isGone = true));

  const run = async (get: () => Promise<DocumentFiles | undefined>, logLine: string) => {
    // A second call while one runs is dropped, not queued. `busy` is set before the first await,
    // so a double tap starts one run.
    if (busy) return;
    busy = true;
    try {
      const files = await get();
      if (files && isGone) tellIfLostToLock();
      else if (files) receive(files);
    } catch (error) {
      settlePickFailure(error, logLine);
    } finally {
      // Also after a refusal or an error, so that another file can be picked.
      busy = false;
    }
  };

  return {
    get busy() {
      return busy;
    },

    pick: () =>
      run(async () => {
        // An empty pick leaves `bytes` undefined, and the run ends quietly.
        const [bytes] = await picker.pick();
        const files = bytes && (await prepare(bytes));
        // Preparing takes time in which the journal can lock, so the picker is asked once more
        // before the files are handed over. What it throws goes to `settlePickFailure`.
        if (files) await picker.recheck();
        return files;
      }, 'the document picker failed'),

    /** What a lock has held back. */
    async claim() {
      const pending = takePendingPhotos(CLAIM_BY, SCREEN);
      if (!pending) return;
      await run(async () => {
        // The import takes one document at a time, so the first token is the one that is read.
        const files = await prepare(await readPickedFile(pending.tokens[0]));
        if (files) showToast(importTexts.pickReadyAfterLock);
        return files;
      }, 'a document kept through a lock could not be read');
    },
  };
};
