/** Decides when a long task shows how far it is, so that short ones don't flicker. */
import { tick } from 'svelte';
import { getMotionDuration } from '#lib/shell/motion/tokens.ts';
import {
  finishHoldMs,
  PROGRESS_REFRESH_MS,
  PROGRESS_SHOW_DELAY_MS,
  progressFraction,
} from './progressRules.ts';

interface StartOptions {
  readonly immediate?: boolean;
  readonly onCancel?: () => void;
}

class Reporter {
  visible = $state(false);
  /** Undefined while nobody knows how much there is to do. */
  fraction = $state<number>();
  stopping = $state(false);
  cancellable = $state(false);

  #run = 0;
  #latest: number | undefined;
  #shownAt = 0;
  #showTimer: ReturnType<typeof setTimeout> | undefined;
  #refresh: ReturnType<typeof setInterval> | undefined;
  #onCancel: (() => void) | undefined;

  start({ immediate = false, onCancel }: StartOptions = {}) {
    this.abandon();
    this.#run += 1;
    this.#onCancel = onCancel;
    this.cancellable = onCancel !== undefined;
    if (immediate) this.#show();
    else this.#showTimer = setTimeout(() => this.#show(), PROGRESS_SHOW_DELAY_MS);
  }

  report(done: number, total: number) {
    this.#latest = progressFraction(done, total);
  }

  async finish() {
    this.#clearTimers();
    if (this.visible) {
      const run = this.#run;
      this.fraction = 1;
      await tick();
      const visibleMs = performance.now() - this.#shownAt;
      const slow = getMotionDuration('--dur-slow');
      const hold = finishHoldMs(visibleMs, slow, getMotionDuration('--dur-med'));
      if (hold > 0) await new Promise((resolve) => setTimeout(resolve, hold));
      // The next task may have begun in the meantime.
      if (run !== this.#run) return;
    }
    this.abandon();
  }

  abandon() {
    this.#clearTimers();
    this.#latest = undefined;
    this.#onCancel = undefined;
    this.visible = false;
    this.fraction = undefined;
    this.stopping = false;
    this.cancellable = false;
  }

  cancel() {
    if (!this.#onCancel || this.stopping) return;
    this.stopping = true;
    this.#onCancel();
  }

  #show() {
    this.visible = true;
    this.#shownAt = performance.now();
    this.fraction = this.#latest;
    this.#refresh = setInterval(() => (this.fraction = this.#latest), PROGRESS_REFRESH_MS);
  }

  #clearTimers() {
    clearTimeout(this.#showTimer);
    clearInterval(this.#refresh);
  }
}

export type ProgressReporter = Reporter;

export const createProgressReporter = (): ProgressReporter => new Reporter();
