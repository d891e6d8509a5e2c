/** How often a voice was at each pitch, as a smooth hill instead of single counts. */
import type { PitchFrame } from '#lib/data/voice/track.ts';
import { semitonesBetween, type PitchAxis } from './pitchAxis.ts';

export interface DensityBin {
  readonly hz: number;
  /** 1 where the voice was most often. */
  readonly weight: number;
}

const BINS = 96;
const LEAST_BANDWIDTH = 1;

/** From the low end of the axis to its high end; null without a voice. */
export const estimatePitchDensity = (
  frames: readonly PitchFrame[],
  axis: PitchAxis,
): DensityBin[] | null => {
  const heard = frames.flatMap(({ hz }) => (hz === null ? [] : semitonesBetween(axis.lowHz, hz)));
  if (heard.length === 0) return null;
  const bandwidth = chooseDensityBandwidth(heard);
  const step = semitonesBetween(axis.lowHz, axis.highHz) / (BINS - 1);
  const weights = Array.from({ length: BINS }, (_, bin) =>
    heard.reduce((sum, at) => sum + Math.exp(-0.5 * ((bin * step - at) / bandwidth) ** 2), 0),
  );
  const highest = Math.max(...weights);
  if (highest === 0) return null;
  return weights.map((weight, bin) => ({
    hz: axis.lowHz * 2 ** ((bin * step) / 12),
    weight: weight / highest,
  }));
};

/** In semitones: the more was heard, and the closer together, the finer. */
export const chooseDensityBandwidth = (semitones: readonly number[]): number => {
  const count = semitones.length;
  if (count < 2) return LEAST_BANDWIDTH;
  const mean = semitones.reduce((sum, value) => sum + value, 0) / count;
  const squares = semitones.reduce((sum, value) => sum + (value - mean) ** 2, 0);
  const deviation = Math.sqrt(squares / (count - 1));
  return Math.max(LEAST_BANDWIDTH, 1.06 * deviation * count ** -0.2);
};

export const readDensityAt = (density: readonly DensityBin[], hz: number): number => {
  const [first, last] = [density[0], density.at(-1)];
  if (!last) return 0;
  if (hz <= first.hz) return first.weight;
  if (hz >= last.hz) return last.weight;
  const position =
    (Math.log2(hz / first.hz) / Math.log2(last.hz / first.hz)) * (density.length - 1);
  const below = Math.min(Math.floor(position), density.length - 2);
  const [from, to] = [density[below].weight, density[below + 1].weight];
  return from + (to - from) * (position - below);
};
