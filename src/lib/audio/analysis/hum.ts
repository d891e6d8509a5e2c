/**
 * A fridge, a fan or a charger hums at a pitch, as a voice does, and far more steadily. What gives it
 * away is that it is much quieter than whoever speaks beside it.
 */
import { createDbHistogram, measureLoudest } from './levels.ts';
import type { HeardFrame } from './pitch.ts';

/** 20 dB. The last syllables of a sentence are quiet, too, but not so quiet. */
const FAR_BELOW = 0.1;
/** Half a second. What is loud for less may be no voice. */
const LOUD_FRAMES = 50;

/** How loud the loud moments of a take are; 0 without a pitch. */
export const measureLoudness = (frames: readonly HeardFrame[]): number => {
  const levels = createDbHistogram();
  for (const { hz, rms } of frames) if (hz !== null) levels.add(rms);
  return measureLoudest(levels, LOUD_FRAMES);
};

/** Leaves a pitch only to what is loud enough for a voice. `spokenRms` is how loud it was before. */
export const keepVoice = (frames: readonly HeardFrame[], spokenRms = 0): readonly HeardFrame[] => {
  const quietest = FAR_BELOW * Math.max(spokenRms, measureLoudness(frames));
  return frames.map((frame) =>
    frame.hz !== null && frame.rms < quietest ? { ...frame, hz: null } : frame,
  );
};
