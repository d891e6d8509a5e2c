/** The lines of a pitch drawing, in its own units: 100 from the top to the bottom. */
import type { PitchFrame } from '#lib/data/voice/track.ts';
import { placeOnPitchAxis, type PitchAxis } from './pitchAxis.ts';
import { readDensityAt, type DensityBin } from './pitchDensity.ts';

export const FIELD_HEIGHT = 100;
export const TRACE_WIDTH = 300;
/** How far the highest point of a density stands out from its spine. */
const DENSITY_REACH = 82;

export const heightOfPitch = (hz: number, axis: PitchAxis): number =>
  (1 - placeOnPitchAxis(hz, axis)) * FIELD_HEIGHT;

const point = (x: number, y: number) => `${x.toFixed(1)},${y.toFixed(1)}`;

/** Joins the points of each stretch without a gap; a single one makes no line. */
export const joinStretches = (
  places: readonly ({ readonly x: number; readonly y: number } | null)[],
): string[] => {
  const stretches: string[][] = [[]];
  for (const place of places) {
    if (place) stretches.at(-1)!.push(point(place.x, place.y));
    else stretches.push([]);
  }
  return stretches.filter(({ length }) => length > 1).map((points) => points.join(' '));
};

/** The pitch over a take, a line for each time that the voice was heard. */
export const drawTrace = (frames: readonly PitchFrame[], axis: PitchAxis): string[] =>
  joinStretches(
    frames.map(({ hz }, index) => {
      if (hz === null) return null;
      const x = frames.length > 1 ? (index * TRACE_WIDTH) / (frames.length - 1) : TRACE_WIDTH;
      return { x, y: heightOfPitch(hz, axis) };
    }),
  );

export const drawDensity = (
  density: readonly DensityBin[],
  axis: PitchAxis,
  spine = 0,
  direction: 1 | -1 = 1,
): string =>
  density
    .map(({ hz, weight }) =>
      point(spine + direction * weight * DENSITY_REACH, heightOfPitch(hz, axis)),
    )
    .join(' ');

/** How far a density stands out at a pitch. */
export const densityReach = (density: readonly DensityBin[], hz: number): number =>
  readDensityAt(density, hz) * DENSITY_REACH;
