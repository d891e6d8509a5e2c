/** One recording at a time, from the press that starts it to its place in the entry. */
import { stopPlayback } from '#lib/kit/media/play/solePlayback.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';

export interface Recorder {
  /** Settles when the recording is over by itself. */
  readonly ended: Promise<unknown>;
  stop(): Promise<Uint8Array | undefined>;
}

interface NoteRecordingInputs<Running extends Recorder> {
  /** Answers undefined when the person gave up, or was told why it can't be done. */
  start(signal: AbortSignal): Promise<Running | undefined>;
  keep(recording: Uint8Array): void;
  /** Holds back every save until the recording has its place. */
  prepare(operation: () => Promise<void>): Promise<void>;
  readonly failureText: string;
}

export class NoteRecording<Running extends Recorder> {
  phase = $state<'idle' | 'starting' | 'running' | 'finishing'>('idle');
  /** Until the recording has its place, so that nothing jumps meanwhile. */
  recorder = $state.raw<Running>();
  /**
   * The last recording ended without the person, for instance because the microphone was unplugged. What
   * was recorded is kept.
   */
  endedAlone = $state(false);
  #givingUp = new AbortController();
  #stop = () => {};
  #done = Promise.resolve();

  constructor(private readonly inputs: NoteRecordingInputs<Running>) {}

  toggle = () => {
    if (this.phase === 'running') this.#stop();
    else if (this.phase === 'idle') this.#done = this.inputs.prepare(() => this.#record());
  };

  /** Something else has taken the screen: what was recorded so far is kept. */
  finish() {
    if (this.phase === 'starting') this.#givingUp.abort();
    else this.#stop();
    return this.#done;
  }

  /** The editor has gone, and its entry with it. */
  discard() {
    this.#givingUp.abort();
    this.#stop();
  }

  async #record() {
    const { start, keep, failureText } = this.inputs;
    this.#givingUp = new AbortController();
    const { signal } = this.#givingUp;
    const stopped = new Promise<void>((resolve) => (this.#stop = resolve));
    // People may leave the browser's question about the microphone unanswered.
    const givenUp = new Promise<undefined>((resolve) => {
      signal.addEventListener('abort', () => resolve(undefined));
    });
    this.phase = 'starting';
    this.endedAlone = false;
    // The microphone would record a voice note that is still playing.
    stopPlayback();
    try {
      const recorder = await Promise.race([start(signal), givenUp]);
      if (!recorder) return;
      this.recorder = recorder;
      this.phase = 'running';
      const ended = recorder.ended.catch(() => undefined);
      const isAlone = await Promise.race([stopped.then(() => false), ended.then(() => true)]);
      this.phase = 'finishing';
      const recording = await recorder.stop();
      if (!recording || signal.aborted) return;
      keep(recording);
      this.endedAlone = isAlone;
    } catch (error) {
      console.error('a recording could not be finished', error);
      if (!signal.aborted) showToast(failureText, { kind: 'failed' });
    } finally {
      this.phase = 'idle';
      this.recorder = undefined;
    }
  }
}
