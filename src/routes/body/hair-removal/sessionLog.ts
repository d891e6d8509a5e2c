/** What the sessions tell about weeks and areas. They come by day, the earliest first. */
import type { HairRemovalSession } from '#lib/data/body/hairRemoval.ts';
import type { HairRemovalArea } from '#lib/data/body/hairRemovalAreas.ts';
import type { DayRange, EpochDay } from '#lib/data/rules/epochDay.ts';

type Sessions = readonly HairRemovalSession[];

/** The latest day first; those of one day stay in the order in which they were written. */
export const sessionsBetween = (sessions: Sessions, { start, end }: DayRange) =>
  sessions
    .filter(({ epochDay }) => epochDay >= start && epochDay <= end)
    .sort((a, b) => b.epochDay - a.epochDay);

/** What is only planned doesn't count. */
export const lastDayOfAreas = (
  sessions: Sessions,
  today: EpochDay,
): ReadonlyMap<HairRemovalArea, EpochDay> =>
  new Map(
    sessions
      .filter(({ epochDay }) => epochDay <= today)
      .map(({ area, epochDay }) => [area, epochDay]),
  );

/** How far back the week lies that somebody wants to see first: the last one with a session. */
export const weeksSinceLastSession = (sessions: Sessions, today: EpochDay): number => {
  const last = sessions.findLast(({ epochDay }) => epochDay <= today);
  return last ? Math.floor((today - last.epochDay) / 7) : 0;
};
