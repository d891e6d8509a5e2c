/** Places pitches on a drawing as they are heard: each octave takes as much room as the next. */
import { formatFixed } from '#lib/kit/format/numbers.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';

export interface PitchAxis {
  readonly lowHz: number;
  readonly highHz: number;
}

/** Where the person feels at ease with their voice. */
export interface ComfortBand {
  readonly lowHz: number;
  readonly highHz: number;
}

const SEMITONES = 12;
const MARGIN_SEMITONES = 3;
const MARGIN = 2 ** (MARGIN_SEMITONES / SEMITONES);
export const [COMFORT_LOWEST_HZ, COMFORT_HIGHEST_HZ] = [60, 500];

export const semitonesBetween = (fromHz: number, toHz: number): number =>
  SEMITONES * Math.log2(toHz / fromHz);

/** No drawing shows less, so that a small movement never looks like a large one. */
export const MIN_PITCH_AXIS: PitchAxis = { lowHz: 70, highHz: 330 };

export const fitPitchAxis = (
  hz: readonly (number | null)[],
  comfort: ComfortBand | null = null,
): PitchAxis => {
  let { lowHz, highHz } = MIN_PITCH_AXIS;
  for (const value of [...hz, comfort?.lowHz, comfort?.highHz]) {
    if (!value) continue;
    lowHz = Math.min(lowHz, value / MARGIN);
    highHz = Math.max(highHz, value * MARGIN);
  }
  return { lowHz, highHz };
};

/** Zooms in on a note that is held. */
export const makeSteadinessAxis = (medianHz: number): PitchAxis => ({
  lowHz: medianHz / MARGIN,
  highHz: medianHz * MARGIN,
});

/** From 0 at the low end to 1 at the high end. */
export const placeOnPitchAxis = (hz: number, { lowHz, highHz }: PitchAxis): number =>
  Math.min(1, Math.max(0, Math.log2(hz / lowHz) / Math.log2(highHz / lowHz)));

/** Null while the person has set no band, or one that can't be. */
export const readComfortBand = (a: number | null, b: number | null): ComfortBand | null => {
  if (a === null || b === null) return null;
  const [lowHz, highHz] = [Math.min(a, b), Math.max(a, b)];
  const isUsable = lowHz >= COMFORT_LOWEST_HZ && highHz <= COMFORT_HIGHEST_HZ && lowHz < highHz;
  return isUsable ? { lowHz, highHz } : null;
};

// What stands beside it

const TICK_HZ = 50;

export const makeHzTicks = ({ lowHz, highHz }: PitchAxis): number[] => {
  const first = Math.ceil(lowHz / TICK_HZ);
  const count = Math.floor(highHz / TICK_HZ) - first + 1;
  return Array.from({ length: Math.max(0, count) }, (_, index) => (first + index) * TICK_HZ);
};

/** The least distance of two labels, as a part of the axis. */
const LABEL_ROOM = 0.08;

/**
 * Leaves out labels that have no room: they would push each other away from their pitch, and a voice would
 * seem a third higher than it was.
 */
export const makeRoomyHzTicks = (axis: PitchAxis): number[] => {
  const room = LABEL_ROOM * semitonesBetween(axis.lowHz, axis.highHz);
  return makeHzTicks(axis).filter(
    (hz) => hz % 100 === 0 || semitonesBetween(hz, hz + TICK_HZ) >= room,
  );
};

export const makeSemitoneTicks = (medianHz: number): number[] =>
  Array.from(
    { length: 2 * MARGIN_SEMITONES + 1 },
    (_, index) => medianHz * 2 ** ((index - MARGIN_SEMITONES) / SEMITONES),
  );

export const formatHzLabel = (hz: number): string => kitMessages.hertz(formatFixed(hz, 0));

export const formatSignedSemitones = (semitones: number): string => {
  // Adding 0 takes the sign from a negative zero.
  const whole = Math.round(semitones) + 0;
  return whole > 0 ? `+${whole}` : String(whole);
};

/**
 * Moves labels apart that would lie over each other. Positions are measured from the top, and begin
 * with the lowest tick.
 */
export const spreadTickPositions = (
  positions: readonly number[],
  gap: number,
  height: number,
): number[] => {
  const spread = [...positions];
  for (let index = 1; index < spread.length; index += 1) {
    const missing = gap - (spread[index - 1] - spread[index]);
    if (missing <= 0) continue;
    spread[index - 1] = Math.min(height, spread[index - 1] + missing / 2);
    spread[index] -= missing / 2;
  }
  for (let index = spread.length - 1; index > 0; index -= 1) {
    spread[index] = Math.max(0, spread[index]);
    if (spread[index - 1] - spread[index] < gap) {
      spread[index - 1] = Math.min(height, spread[index] + gap);
    }
  }
  return spread;
};
