/** Follows the pitch of a voice while it speaks, as the finished recording will be measured. */
import type { PitchFrame } from '#lib/data/voice/track.ts';
import { keepVoice } from '../analysis/hum.ts';
import { getPitchWindow, hearFrame, type HeardFrame } from '../analysis/pitch.ts';
import { judgeTakeQuality, type QualityProfile, type TakeQuality } from '../analysis/quality.ts';
import { measureSignals } from '../analysis/signals.ts';

const MOST_RECENT_FRAMES = 200;

export interface PitchStream {
  /** Takes the samples that follow on those before, however many there are. */
  push(block: Float32Array): void;
  /** How good the take has been so far. */
  read(): TakeQuality;
  /** The newest ones, the oldest of them first; of two seconds at most. */
  recentFrames(count: number): PitchFrame[];
  secondsCaptured(): number;
}

export const createPitchStream = (sampleRate: number, profile: QualityProfile): PitchStream => {
  const window = getPitchWindow(sampleRate);
  const { span, hop, hopSeconds } = window;
  /** All of the take: once the voice begins, frames before it may turn out to be a hum. */
  const heard: HeardFrame[] = [];
  let frames: readonly HeardFrame[] = [];
  /** Begins with the next frame. */
  let waiting = new Float32Array(2 * span);
  let waitingCount = 0;
  let nextStart = 0;
  let pushedCount = 0;

  const append = (block: Float32Array) => {
    let size = waiting.length;
    while (size < waitingCount + block.length) size *= 2;
    if (size > waiting.length) {
      const larger = new Float32Array(size);
      larger.set(waiting);
      waiting = larger;
    }
    waiting.set(block, waitingCount);
    waitingCount += block.length;
  };

  return {
    push(block) {
      pushedCount += block.length;
      append(block);
      let at = 0;
      for (; at + span <= waitingCount; at += hop) {
        heard.push(hearFrame(waiting, at, window, nextStart / sampleRate));
        nextStart += hop;
      }
      if (at === 0) return;
      waiting.copyWithin(0, at, waitingCount);
      waitingCount -= at;
      frames = keepVoice(heard, profile.spokenRms);
    },
    read: () => judgeTakeQuality(measureSignals(frames, hopSeconds), profile),
    recentFrames: (count) =>
      frames.slice(Math.max(0, frames.length - Math.min(count, MOST_RECENT_FRAMES))),
    secondsCaptured: () => pushedCount / sampleRate,
  };
};
