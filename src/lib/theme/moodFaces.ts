/** The five mood faces, from the lowest to the highest: their drawing, rhythm and gaze. */

export const MOODS = [1, 2, 3, 4, 5] as const;
export type Mood = (typeof MOODS)[number];

/** On a square of 24 units. The home-screen widget draws from the same record. */
export const MOOD_FACE_GEOMETRY = {
  block: { x: 0.9, y: 0.9, size: 22.2, radius: 6.4 },
  eyes: [
    { cx: 7.9, cy: 9.3 },
    { cx: 16.1, cy: 9.3 },
  ],
  eyeRadius: 1.45,
  steps: [
    {
      mouth: 'M7.3 17.1A4.95 4.95 0 0 1 16.7 17.1',
      lids: 'M6.2 8.85A2.06 2.06 0 0 0 9.6 8.85M14.4 8.85A2.06 2.06 0 0 0 17.8 8.85',
    },
    { mouth: 'M7.3 16.05A9.15 9.15 0 0 1 16.7 16.05' },
    { mouth: 'M7.3 15.4H16.7' },
    { mouth: 'M7.3 14.75A9.15 9.15 0 0 0 16.7 14.75' },
    {
      mouth: 'M7.3 13.7A4.95 4.95 0 0 0 16.7 13.7',
      lids: 'M6.2 9.75A2.06 2.06 0 0 1 9.6 9.75M14.4 9.75A2.06 2.06 0 0 1 17.8 9.75',
    },
  ] as readonly { readonly mouth: string; readonly lids?: string }[],
} as const;

const rhythm = (look: number, delay: number, direction: -1 | 1) => ({
  look,
  delay,
  direction,
  blink: look / 3,
});

/** Seconds; each mood has its own, so that a row of faces never moves in step. */
export const MOOD_FACE_CYCLES = [
  rhythm(12.9, 0, -1),
  rhythm(14.1, 5.2, 1),
  rhythm(13.5, 2.1, 1),
  rhythm(15.3, 7.9, -1),
  rhythm(13.8, 3.4, 1),
] as const;

/** How far the eyes wander sideways, in units of the drawing. */
export const GAZE_REACH_PX = 1.05;

export const FACE_MAGNIFICATION_MAX = 1.24;
export const FACE_REACH_FACTOR = 1.7;
export const FACE_SCALES_MAX = 1.6;

/** How much a face grows under a pointer at `x`: most at its centre, not at all beyond `reach`. */
export const faceMagnification = (
  x: number,
  centre: number,
  reach: number,
  max = FACE_MAGNIFICATION_MAX,
) => {
  const distance = reach > 0 ? Math.abs(x - centre) / reach : 1;
  return distance >= 1 ? 1 : 1 + (max - 1) * (1 - distance ** 2);
};

export interface FaceRow {
  readonly left: number;
  readonly width: number;
}

const slotCentres = ({ left, width }: FaceRow, count: number) =>
  Array.from({ length: count }, (_, index) => left + (width / count) * (index + 0.5));

const clampToUnit = (value: number) => Math.min(1, Math.max(-1, value));

export const moodFaceScales = (x: number, row: FaceRow, count: number, max = FACE_SCALES_MAX) =>
  slotCentres(row, count).map((centre) =>
    faceMagnification(x, centre, (row.width / count) * FACE_REACH_FACTOR, max),
  );

/** Where each face of a row looks, from -1 (left) to 1 (right), to see a pointer at `x`. */
export const moodFaceGazes = (x: number, row: FaceRow, count: number) =>
  slotCentres(row, count).map((centre) =>
    row.width > 0 ? clampToUnit((x - centre) / (row.width / count)) : 0,
  );

/** The same for faces that look at the chosen one. */
export const moodFaceGazesFromIndex = (chosen: number, count: number) =>
  Array.from({ length: count }, (_, index) => clampToUnit(chosen - index));
