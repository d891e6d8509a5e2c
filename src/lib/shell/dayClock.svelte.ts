/** Screens that stay open over midnight, or in another time zone, move on by themselves. */
import { createSubscriber } from 'svelte/reactivity';
import {
  freshTimeZoneSignature,
  timeZoneSignature,
  todayEpochDay,
  type EpochDay,
} from '#lib/data/rules/epochDay.ts';

const CHECK_MS = 5000;

const moment = () => `${todayEpochDay()}|${freshTimeZoneSignature()}`;

/** Calls `tell` on each new day, and in each new time zone. Answers with a function that ends that. */
export const watchDay = (tell: () => void) => {
  let seen = moment();
  const check = () => {
    const now = moment();
    if (now === seen) return;
    seen = now;
    tell();
  };
  const timer = setInterval(check, CHECK_MS);
  // Timers sleep with the device.
  document.addEventListener('visibilitychange', check);
  return () => {
    clearInterval(timer);
    document.removeEventListener('visibilitychange', check);
  };
};

const subscribe = createSubscriber(watchDay);

export const trackTodayEpochDay = (): EpochDay => {
  subscribe();
  return todayEpochDay();
};

export const trackTimeZoneSignature = (): string => {
  subscribe();
  return timeZoneSignature();
};
