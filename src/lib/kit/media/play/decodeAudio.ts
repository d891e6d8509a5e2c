/** Decodes recordings, for their waveform and for the analysis of a voice. */
import { readPhotoFileDirect } from '#lib/data/photos/readPhotos.ts';
import { MediaBudgetError } from '../import/mediaLimits.ts';
import { assertAudioDuration } from './audioInfo.ts';
import { cachedPeaks, computePeaks, MAX_WAVE_BARS, PEAK_SAMPLE_RATE } from './waveform.ts';

/** Refuses a recording that is too long, and fails for bytes that are no sound. */
const decode = async (bytes: Uint8Array, sampleRate: number): Promise<Float32Array[]> => {
  assertAudioDuration(bytes);
  // The decoder takes its bytes away; it gets a copy.
  const copy = new Uint8Array(bytes).buffer;
  const sound = await new OfflineAudioContext(1, 1, sampleRate).decodeAudioData(copy);
  return Array.from({ length: sound.numberOfChannels }, (_, index) => sound.getChannelData(index));
};

/** All channels as one. */
export const decodeAudioMono = async (
  bytes: Uint8Array,
  sampleRate: number,
): Promise<Float32Array> => {
  const channels = await decode(bytes, sampleRate);
  if (channels.length === 1) return channels[0];
  const mono = new Float32Array(channels[0].length);
  for (const channel of channels) {
    for (let index = 0; index < mono.length; index += 1) {
      mono[index] += channel[index] / channels.length;
    }
  }
  return mono;
};

export const peaksFromAudioBytes = async (bytes: Uint8Array, sampleRate: number, bars: number) =>
  computePeaks(await decode(bytes, sampleRate), bars);

/** The waveform of given bytes, or of a stored file. Null when there is none to show. */
export const recordingPeaks = (fileName: string | null, bytes: Uint8Array | null) =>
  cachedPeaks(bytes ? null : fileName, async () => {
    const sound = bytes ?? (fileName === null ? undefined : await readPhotoFileDirect(fileName));
    if (!sound) return null;
    try {
      return await peaksFromAudioBytes(sound, PEAK_SAMPLE_RATE, MAX_WAVE_BARS);
    } catch (error) {
      if (error instanceof MediaBudgetError) return null;
      throw error;
    }
  });
