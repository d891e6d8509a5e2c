/**
 * The pitch of a reading as a short text, so that it can be drawn again without its sound: a value in
 * Hz for each quarter second, empty where no voice was heard, joined by commas.
 */

/** The pitch at one moment; null without a voice. */
export interface PitchFrame {
  readonly atSeconds: number;
  readonly hz: number | null;
}

const FIELD_SECONDS = 0.25;
const MAX_FIELDS = 4800;
const MAX_CHARACTERS = MAX_FIELDS * 6;
const [LOWEST_HZ, HIGHEST_HZ] = [50, 600];

/** Of at least one value. */
export const median = (values: readonly number[]): number =>
  percentile(new Float64Array(values).sort(), 0.5);

/** `sorted` holds at least one value, the smallest first; `fraction` lies between 0 and 1. */
export const percentile = (sorted: ArrayLike<number>, fraction: number): number => {
  const position = fraction * (sorted.length - 1);
  const lower = Math.floor(position);
  const upper = Math.min(lower + 1, sorted.length - 1);
  return sorted[lower] + (sorted[upper] - sorted[lower]) * (position - lower);
};

export const binPitchTrack = (frames: readonly PitchFrame[]): (number | null)[] => {
  const voiced = frames.flatMap(({ atSeconds, hz }) => (hz === null ? [] : [{ atSeconds, hz }]));
  const fields = Map.groupBy(voiced, ({ atSeconds }) => Math.floor(atSeconds / FIELD_SECONDS));
  const length = fields.size > 0 ? Math.max(...fields.keys()) + 1 : 0;
  return Array.from({ length }, (_, index) => {
    const heard = fields.get(index);
    return heard ? median(heard.map(({ hz }) => hz)) : null;
  });
};

export const encodePitchTrack = (values: readonly (number | null)[]): string | null =>
  values.every((value) => value === null)
    ? null
    : values
        .map((value) => (value === null ? '' : (Math.round(value * 10) / 10).toFixed(1)))
        .join(',');

export const parsePitchTrack = (text: string | null): PitchFrame[] | null =>
  !text || text.length > MAX_CHARACTERS
    ? null
    : text.split(',').map((field, index) => ({
        atSeconds: index * FIELD_SECONDS,
        hz: field === '' ? null : Number(field),
      }));

const isValidField = (field: string) =>
  field === '' ||
  (/^\d{1,3}(\.\d+)?$/.test(field) && Number(field) >= LOWEST_HZ && Number(field) <= HIGHEST_HZ);

/** For a text that comes from outside. */
export const isValidPitchTrack = (text: string): boolean => {
  if (text.length > MAX_CHARACTERS) return false;
  const fields = text.split(',');
  return fields.length <= MAX_FIELDS && fields.every(isValidField);
};
