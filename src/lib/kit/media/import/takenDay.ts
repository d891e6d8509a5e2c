/** On which day a picture was taken, as it says itself. */
import { epochDayOfYmd, todayEpochDay, type EpochDay } from '#lib/data/rules/epochDay.ts';

/** What a camera writes about a picture stands before the picture. */
const HEAD_BYTES = 2 ** 17;
const CAMERA_TIME = /(\d{4}):(\d\d):(\d\d) \d\d:\d\d:\d\d/g;

/** The earliest of its times: the others tell when it was changed. Undefined where it has none. */
export const readTakenDay = (
  bytes: Uint8Array,
  today: EpochDay = todayEpochDay(),
): EpochDay | undefined => {
  const head = new TextDecoder('latin1').decode(bytes.subarray(0, HEAD_BYTES));
  const days = [...head.matchAll(CAMERA_TIME)].flatMap(
    ([, year, month, day]) => epochDayOfYmd(Number(year), Number(month), Number(day)) ?? [],
  );
  // Where nobody knows the time, programs write the first day of 1970, and a camera any other.
  return days.filter((day) => day > 0 && day <= today).sort((a, b) => a - b)[0];
};
