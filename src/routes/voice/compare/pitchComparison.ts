/** What two benchmarks show beside each other. */
import { parsePitchTrack } from '#lib/data/voice/track.ts';
import { fitPitchAxis, type ComfortBand, type PitchAxis } from '#lib/audio/drawing/pitchAxis.ts';
import { estimatePitchDensity } from '#lib/audio/drawing/pitchDensity.ts';
import { formatFixed, parseDecimal } from '#lib/kit/format/numbers.ts';
import type { PitchPair } from '#lib/audio/drawing/pitchPair.svelte.ts';
import type { VoiceBenchmark } from '#lib/data/voice/benchmarks.ts';

type Drawn = Pick<VoiceBenchmark, 'pitchTrack' | 'f0MedianHz'>;

/** Undefined where the pitch of either isn't kept over time. */
export const drawPitchPair = (
  earlier: Drawn,
  later: Drawn,
  comfort: ComfortBand | null,
): { axis: PitchAxis; pair: PitchPair } | undefined => {
  // Mapping the two in a fixed order keeps before with earlier and after with later.
  const [before, after] = [earlier, later].map(({ pitchTrack }) => parsePitchTrack(pitchTrack));
  if (!before || !after) return undefined;
  // Both takes are pooled, so that one axis spans them and their shapes can be compared by height.
  const heard = [...before, ...after].map(({ hz }) => hz);
  // The medians are fields of their own, not taken from the frames, so they are added for the axis
  // to take in.
  const axis = fitPitchAxis([...heard, earlier.f0MedianHz, later.f0MedianHz], comfort);
  const [left, right] = [before, after].map((frames) => estimatePitchDensity(frames, axis));
  // One side without a density drops the whole pair.
  if (!left || !right) return undefined;
  return {
    axis,
    pair: {
      earlier: { density: left, medianHz: earlier.f0MedianHz },
      later: { density: right, medianHz: later.f0MedianHz },
    },
  };
};

/** What rounds to nothing has no sign. */
export const formatSignedDelta = (difference: number, decimals: number): string => {
  // Rounded before the sign is chosen: -0.04 at one decimal becomes a zero and returns bare, while
  // -0.26 becomes 0.3 with a minus in front.
  const text = formatFixed(Math.abs(difference), decimals);
  if (parseDecimal(text) === 0) return text;
  return `${difference > 0 ? '+' : '-'}${text}`;
};
