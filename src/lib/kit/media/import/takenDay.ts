/** Reads from a picture's file on which day it was taken. */
import { epochDayOfYmd, todayEpochDay, type EpochDay } from '#lib/data/rules/epochDay.ts';

/** Cameras write the date near the beginning of the file. */
const HEAD_BYTES = 2 ** 17;
const CAMERA_TIME = /(\d{4}):(\d\d):(\d\d) \d\d:\d\d:\d\d/g;

/** The earliest date in the file: later ones tell when the picture was changed. Undefined without any. */
export const readTakenDay = (
  bytes: Uint8Array,
  today: EpochDay = todayEpochDay(),
): EpochDay | undefined => {
  const head = new TextDecoder('latin1').decode(bytes.subarray(0, HEAD_BYTES));
  const days = [...head.matchAll(CAMERA_TIME)].flatMap(
    ([, year, month, day]) => epochDayOfYmd(Number(year), Number(month), Number(day)) ?? [],
  );
  // Without the right time, programs write the first day of 1970, and cameras any date at all.
  return days.filter((day) => day > 0 && day <= today).sort((a, b) => a - b)[0];
};
