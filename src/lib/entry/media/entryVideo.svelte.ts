/** Video notes on their way into an entry: recorded here, or taken from a file or the phone. */
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import { NoteRecording } from './noteRecording.svelte.ts';
import { mediaTexts as texts } from './texts.ts';
import { claimPendingVideo, INTERRUPTED, takeVideoNote } from './videoNotes.ts';
import { startVideoRecording, type CameraRefusal, type VideoRecorder } from './videoRecorder.ts';
import type { EntrySaveController } from '../entrySaveController.svelte.ts';

const REFUSALS: Readonly<Record<CameraRefusal, string>> = {
  unsupported: texts.videoUnsupported,
  unavailable: texts.couldNotOpenVideoCamera,
};

export class EntryVideo {
  /** The phone's camera or a file chooser is open, or what came from there is being prepared. */
  taking = $state(false);
  #reencoding = $state(false);
  readonly #closing = new AbortController();
  readonly recording: NoteRecording<VideoRecorder>;

  constructor(private readonly controller: EntrySaveController) {
    this.recording = new NoteRecording({
      start: (signal) => this.#start(signal),
      keep: (video) => controller.draft.addVideo(video),
      prepare: (operation) => controller.prepare(operation),
      failureText: texts.couldNotFinishVideo,
    });
  }

  get busy() {
    return this.taking || this.recording.phase !== 'idle';
  }
  get compressing() {
    return this.#reencoding || this.recording.phase === 'finishing';
  }

  take = (source: 'camera' | 'file') => this.#add((options) => takeVideoNote(source, options));

  /** Answers whether the lock had held one back. */
  claim = () => this.#add(claimPendingVideo);

  /** Nothing that is still being prepared is wanted any more. */
  close() {
    this.#closing.abort();
  }

  /** The journal has locked: a video that isn't ready yet waits for the editor to come back. */
  interrupt() {
    this.#closing.abort(INTERRUPTED);
  }

  async #add(get: typeof claimPendingVideo) {
    if (this.busy || this.#closing.signal.aborted) return false;
    let added = false;
    this.taking = true;
    await this.controller.prepare(async () => {
      const { signal } = this.#closing;
      const video = await get({ signal, onCompressing: () => (this.#reencoding = true) });
      if (!video || signal.aborted) return;
      this.controller.draft.addVideo(video);
      added = true;
    });
    this.taking = false;
    this.#reencoding = false;
    return added;
  }

  async #start(signal: AbortSignal) {
    const started = await startVideoRecording(signal);
    if (typeof started !== 'string') return started;
    showToast(REFUSALS[started], {
      kind: 'failed',
      actionLabel: kitMessages.addFile,
      onAction: () => void this.take('file'),
    });
    return undefined;
  }
}
