/**
 * Records one take at a time and follows it meanwhile. Whichever way the person leaves, the microphone
 * is let go of.
 */
import { onDestroy } from 'svelte';
import { startLiveAnalysis, type LiveAnalysis } from '#lib/audio/live/liveAnalysis.ts';
import { recordTexts } from '#lib/kit/media/record/texts.ts';
import { showToast } from '#lib/shell/toasts/toasts.svelte.ts';
import type { QualityProfile, TakeQuality } from '#lib/audio/analysis/quality.ts';
import type { PitchFrame } from '#lib/data/voice/track.ts';
import type { MicrophoneRefusal } from '#lib/kit/media/record/voiceRecorder.ts';
import { captureTexts } from './texts.ts';

const POLL_MS = 100;
const FRAMES_SHOWN = 200;
export const LONGEST_TAKE_SECONDS = 120;

export class TakeCapture {
  /** The person is being asked for the microphone. */
  asking = $state(false);
  recording = $state(false);
  refusal = $state<MicrophoneRefusal>();
  /** It was refused, asked for again, and refused again. */
  refusedAgain = $state(false);
  report = $state.raw<TakeQuality | null>(null);
  frames = $state.raw<readonly PitchFrame[]>([]);

  #live: LiveAnalysis | undefined;
  #timer: ReturnType<typeof setInterval> | undefined;
  readonly #leaving = new AbortController();

  /** Must begin with a tap: without one, browsers keep the sound from the page. */
  async start(
    profile: QualityProfile,
    onHeard: (live: LiveAnalysis, report: TakeQuality) => void,
  ): Promise<boolean> {
    if (this.asking || this.#live) return false;
    this.asking = true;
    try {
      const started = await startLiveAnalysis(profile, this.#leaving.signal);
      if (started === null) return false;
      if (typeof started === 'string') {
        this.refusedAgain ||= this.refusal !== undefined;
        this.refusal = started;
        return false;
      }
      if (this.#leaving.signal.aborted) {
        void started.discard();
        return false;
      }
      this.#follow(started, onHeard);
      return true;
    } catch (error) {
      console.error('a take could not be started', error);
      showToast(recordTexts.microphoneFailed, { kind: 'failed' });
      return false;
    } finally {
      this.asking = false;
    }
  }

  #follow(live: LiveAnalysis, onHeard: (live: LiveAnalysis, report: TakeQuality) => void) {
    this.#live = live;
    this.refusal = undefined;
    this.refusedAgain = false;
    this.report = null;
    this.frames = [];
    this.recording = true;
    this.#timer = setInterval(() => {
      this.report = live.read();
      this.frames = live.recentFrames(FRAMES_SHOWN);
      onHeard(live, this.report);
    }, POLL_MS);
  }

  /** Hands the take over to be finished; a second call has nothing to hand over. */
  release(): LiveAnalysis | undefined {
    const live = this.#live;
    this.#live = undefined;
    clearInterval(this.#timer);
    this.recording = false;
    return live;
  }

  get left() {
    return this.#leaving.signal.aborted;
  }
  leave() {
    this.#leaving.abort();
    void this.release()
      ?.discard()
      .catch(() => undefined);
  }
}

/** For a component's setup. */
export const createTakeCapture = () => {
  const capture = new TakeCapture();
  onDestroy(() => capture.leave());
  return capture;
};

/** Answers whether a take is over before the person has ended it, and says why. */
export const isCutOff = (live: LiveAnalysis): boolean => {
  if (live.isCut()) showToast(captureTexts.microphoneGone, { kind: 'failed' });
  else if (live.secondsCaptured() >= LONGEST_TAKE_SECONDS) {
    showToast(captureTexts.stoppedAtTwoMinutes);
  } else return false;
  return true;
};

/** A page that isn't shown draws nothing. */
const LONGEST_DRAWING_MS = 200;

/** What measures a take keeps the page busy: that it does so has to be seen first. */
export const untilDrawn = () =>
  new Promise<void>((resolve) => {
    setTimeout(resolve, LONGEST_DRAWING_MS);
    requestAnimationFrame(() => setTimeout(resolve));
  });
