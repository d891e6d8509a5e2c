import { twoDigits } from '#lib/data/rules/epochDay.ts';

/** "1:05", or "1:02:05" from an hour on. An unknown length counts as 0. */
export const formatMediaClock = (seconds: number): string => {
  const whole = Number.isFinite(seconds) ? Math.max(0, Math.trunc(seconds)) : 0;
  const [hours, minutes] = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60];
  const rest = twoDigits(whole % 60);
  return hours > 0 ? `${hours}:${twoDigits(minutes)}:${rest}` : `${minutes}:${rest}`;
};
