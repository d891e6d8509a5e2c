/** Follows the pitch of a voice while it speaks, as the finished recording will be measured. */
import type { PitchFrame } from '#lib/data/voice/track.ts';
import { detectPitchAt, getPitchWindow, measureFrameRms } from '../analysis/pitch.ts';
import { judgeTakeQuality, type QualityProfile, type TakeQuality } from '../analysis/quality.ts';
import { createQualitySignals } from '../analysis/signals.ts';

const RECENT_FRAMES_KEPT = 200;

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
  const collector = createQualitySignals(hopSeconds);
  const recent: PitchFrame[] = [];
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

  const analyseFrame = (at: number) => {
    const hz = detectPitchAt(waiting, at, window);
    collector.observeFrame(measureFrameRms(waiting, at, hop), hz);
    recent.push({ atSeconds: nextStart / sampleRate, hz });
    if (recent.length > RECENT_FRAMES_KEPT) recent.shift();
    nextStart += hop;
  };

  return {
    push(block) {
      collector.observeSamples(block);
      pushedCount += block.length;
      append(block);
      let at = 0;
      for (; at + span <= waitingCount; at += hop) analyseFrame(at);
      if (at === 0) return;
      waiting.copyWithin(0, at, waitingCount);
      waitingCount -= at;
    },
    read: () => judgeTakeQuality(collector.signals(), profile),
    recentFrames: (count) => recent.slice(Math.max(0, recent.length - count)),
    secondsCaptured: () => pushedCount / sampleRate,
  };
};
