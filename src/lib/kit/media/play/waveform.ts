/** The loudness of a recording over its length, as the bars that a player draws. */
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';

/** As many as are ever drawn: a narrow player averages them. */
export const MAX_WAVE_BARS = 64;
/** In Hz. Enough to tell how loud a moment is. */
export const PEAK_SAMPLE_RATE = 8000;

const MIN_WAVE_BARS = 8;
const BAR_PITCH = 4;
const SILENCE = 1e-6;

/** From 0 to 1, with the loudest at 1. The channels are equally long. */
export const computePeaks = (channels: readonly Float32Array[], bars: number): Float32Array => {
  const count = Math.max(0, bars);
  const length = channels[0]?.length ?? 0;
  const peaks = new Float32Array(count);
  if (count === 0 || length === 0) return peaks;

  peaks.forEach((_, bar) => {
    const [start, end] = sliceOf(bar, length / count);
    peaks[bar] = loudness(channels, start, Math.min(end, length));
  });
  const loudest = Math.max(...peaks);
  return loudest <= SILENCE ? new Float32Array(count) : peaks.map((peak) => peak / loudest);
};

/** The values that a bar stands for: from the first one to before the last one. */
const sliceOf = (bar: number, ratio: number) => {
  const start = Math.floor(bar * ratio);
  return [start, Math.max(start + 1, Math.floor((bar + 1) * ratio))] as const;
};

const loudness = (channels: readonly Float32Array[], start: number, end: number) => {
  let squares = 0;
  for (let index = start; index < end; index += 1) {
    let mono = 0;
    for (const channel of channels) mono += channel[index] / channels.length;
    squares += mono * mono;
  }
  return end > start ? Math.sqrt(squares / (end - start)) : 0;
};

/** As many as fit into a width in px. */
export const waveBarCount = (width: number) => {
  const fitting = Math.floor((Number.isFinite(width) ? width : 0) / BAR_PITCH);
  return Math.max(MIN_WAVE_BARS, Math.min(MAX_WAVE_BARS, fitting));
};

/** Never stretched: asked for more than there are, it answers with those there are. */
export const resamplePeaks = (peaks: Float32Array, count: number): Float32Array => {
  if (count <= 0 || peaks.length === 0) return new Float32Array(0);
  if (count >= peaks.length) return peaks;
  return Float32Array.from({ length: count }, (_, bar) => {
    const share = peaks.subarray(...sliceOf(bar, peaks.length / count));
    return share.reduce((sum, peak) => sum + peak, 0) / share.length;
  });
};

type Peaks = Float32Array | null;

/** By the names of stored files. */
let known = new Map<string, Promise<Peaks>>();

/** Decodes a stored recording once, however many players ask. Without a key nothing is kept. */
export const cachedPeaks = (key: string | null, compute: () => Promise<Peaks>): Promise<Peaks> => {
  if (key === null) return compute();
  const asked = known;
  const forget = () => {
    asked.delete(key);
    return null;
  };
  const running = asked.get(key) ?? compute().then((peaks) => peaks ?? forget(), forget);
  asked.set(key, running);
  return running;
};

// A waveform that is still being computed ends in the old map, which nobody holds any more.
onSessionReset(() => (known = new Map()));
