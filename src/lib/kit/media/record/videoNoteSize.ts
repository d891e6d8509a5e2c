/** How large and how long a video note may be, so that it fits into the journal. */
import { RECORDING_MAX_BYTES } from '../import/mediaLimits.ts';

export const VIDEO_NOTE_MAX_MS = 60_000;

export const VIDEO_NOTE_RECORDER_BITRATES = {
  videoBitsPerSecond: 2_000_000,
  audioBitsPerSecond: 96_000,
} as const;

const SHORT_SIDE = 1080;
const LONG_SIDE = 1920;
const AUDIO_BITRATE = 64_000;
/** The rest is for the container, and for an encoder that isn't exact. */
const SHARE_FOR_MEDIA = 0.85;

export const videoNoteConstraints = (): MediaStreamConstraints => ({
  video: { width: { max: LONG_SIDE }, height: { max: LONG_SIDE } },
  audio: true,
});

export const fitVideoNoteSize = (width: number, height: number) => {
  const factor = Math.min(
    1,
    SHORT_SIDE / Math.min(width, height),
    LONG_SIDE / Math.max(width, height),
  );
  return { width: Math.round(width * factor), height: Math.round(height * factor) };
};

/** For a video that has to be encoded again. An unknown length counts as the longest. */
export const videoBitratesForDuration = (ms: number) => {
  const seconds = (ms > 0 ? Math.min(ms, VIDEO_NOTE_MAX_MS) : VIDEO_NOTE_MAX_MS) / 1000;
  const total = Math.floor((RECORDING_MAX_BYTES * 8 * SHARE_FOR_MEDIA) / seconds);
  return { videoBitsPerSecond: total - AUDIO_BITRATE, audioBitsPerSecond: AUDIO_BITRATE };
};
