/** Voice notes on their way into an entry: recorded here, or taken from a file. */
import { importAudioFile } from '#lib/kit/media/record/importAudioFile.ts';
import { startVoiceRecording, type RecorderHandle } from '#lib/kit/media/record/voiceRecorder.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { NoteRecording } from './noteRecording.svelte.ts';
import { mediaTexts as texts } from './texts.ts';
import type { EntrySaveController } from '../entrySaveController.svelte.ts';

/**
 * Both ways in run inside the controller's `prepare` and end in the draft's `addRecording`. When
 * the journal locks, `EntryMedia` awaits `recording.finish()` and `adding` before it reads the
 * draft's recordings.
 */
export class EntryVoice {
  readonly recording: NoteRecording<RecorderHandle>;
  /** A file is being chosen, or read. */
  adding = $state.raw<Promise<void>>();

  constructor(private readonly controller: EntrySaveController) {
    this.recording = new NoteRecording({
      start: startVoiceRecording,
      keep: (recording) => controller.draft.addRecording(recording),
      prepare: (operation) => controller.prepare(operation),
      failureText: texts.couldNotFinishRecording,
    });
  }

  /**
   * Either way in is enough, and neither checks for the other.
   */
  get busy() {
    return this.adding !== undefined || this.recording.phase !== 'idle';
  }

  addFile = () => {
    // A second call meanwhile gets the same promise, so only one import runs; clearing it
    // afterwards lets the next call start anew.
    this.adding ??= this.controller
      .prepare(() => this.#addFile())
      .finally(() => (this.adding = undefined));
    return this.adding;
  };

  async #addFile() {
    try {
      const recording = await importAudioFile();
      // Without a recording the draft stays as it was, and no toast appears.
      if (recording) this.controller.draft.addRecording(recording);
    } catch (error) {
      // Were this error to reject `adding`, the `Promise.all` in `EntryMedia` would fail at a
      // lock, and none of the entry's held media could be brought back.
      console.error('a recording could not be added from a file', error);
      showToast(kitMessages.couldNotOpenFilePicker, { kind: 'failed' });
    }
  }
}
