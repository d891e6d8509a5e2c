/** Times of day as people type them and as the keyboard steps through them. */
import { twoDigits } from '#lib/data/rules/epochDay.ts';

export interface ClockTime {
  readonly hour: number;
  readonly minute: number;
}

export const HOURS = 24;
export const MINUTES = 60;

/** Also "930", "9.30" and "9,30": some number pads have no colon, and Polish ones no point. */
export const parseTimeText = (text: string): ClockTime | undefined => {
  const typed = /^(\d{1,2})[:.,]?(\d{2})$/.exec(text.trim());
  if (!typed) return undefined;
  const [hour, minute] = typed.slice(1).map(Number);
  return hour < HOURS && minute < MINUTES ? { hour, minute } : undefined;
};

/** "HH:MM", as times are stored. */
export const timeText = ({ hour, minute }: ClockTime) => `${twoDigits(hour)}:${twoDigits(minute)}`;

const STEPS: Readonly<Record<string, number>> = {
  ArrowUp: 1,
  ArrowDown: -1,
  PageUp: 10,
  PageDown: -10,
  Home: -Infinity,
  End: Infinity,
};

/** Undefined for a key that means nothing to a drum. It doesn't go round. */
export const drumKeyStep = (key: string, current: number, count: number): number | undefined =>
  Object.hasOwn(STEPS, key) ? Math.max(0, Math.min(count - 1, current + STEPS[key])) : undefined;
