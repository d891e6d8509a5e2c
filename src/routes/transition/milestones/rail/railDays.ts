/** How far down the rail each day lies, before its texts push anything apart. */
import type { EpochDay } from '#lib/data/rules/epochDay.ts';

const PIXELS_PER_DAY = 1.5;
/** Long silences in the past take little room, however long they are. */
const FOLD_FROM_DAYS = 45;
const FOLD_HEIGHT = 46;

/** Indexed from `first`; the last slot is the day after `last`. */
export const placeDays = (
  { first, last }: { readonly first: EpochDay; readonly last: EpochDay },
  occupied: ReadonlySet<EpochDay>,
  today: EpochDay,
): Float64Array => {
  const positions = new Float64Array(last - first + 2);
  let y = 0;
  let day = first;

  const placeNext = (step: number) => {
    positions[day - first] = y;
    y += step;
    day += 1;
  };

  placeNext(PIXELS_PER_DAY);
  while (day <= last + 1) {
    let end = day;
    while (end < last && !occupied.has(end)) end += 1;
    const length = end - day;
    const folds = length >= FOLD_FROM_DAYS && occupied.has(end) && end < today;
    const step = folds ? FOLD_HEIGHT / length : PIXELS_PER_DAY;
    do placeNext(step);
    while (day < end);
  }
  return positions;
};
