/**
 * Tells a voice from the hum of a fridge, a fan or a charger, which has a pitch, too. Beside somebody who
 * speaks, a hum is much quieter.
 */
import { createDbHistogram, measureLoudest } from './levels.ts';
import type { HeardFrame } from './pitch.ts';

/** 20 dB below the voice. The last syllables of a sentence are quiet, too, but not that quiet. */
const FAR_BELOW = 0.1;
/** Half a second. A sound that is loud for less may be a knock. */
const LOUD_FRAMES = 50;

/** How loud a take is in its loudest half second with a pitch; 0 without any. */
export const measureLoudness = (frames: readonly HeardFrame[]): number => {
  const levels = createDbHistogram();
  for (const { hz, rms } of frames) if (hz !== null) levels.add(rms);
  return measureLoudest(levels, LOUD_FRAMES);
};

/** Takes the pitch off frames that are too quiet for a voice. `spokenRms`: how loud the voice was before. */
export const keepVoice = (frames: readonly HeardFrame[], spokenRms = 0): readonly HeardFrame[] => {
  const quietest = FAR_BELOW * Math.max(spokenRms, measureLoudness(frames));
  return frames.map((frame) =>
    frame.hz !== null && frame.rms < quietest ? { ...frame, hz: null } : frame,
  );
};
