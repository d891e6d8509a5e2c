/** Which screens show no navigation, told from their path. */
import { dateOfEpochDay, epochDayOfYmd, type EpochDay } from '#lib/data/rules/epochDay.ts';

const ONBOARDING = '/onboarding';
const IN_THE_ROOM = '/health/appointments/in-the-room';
const COMING_BACK = '/coming-back';
const NEW_ENTRY = /^\/entry\/new\/([^/]+)\/?$/;

const dayOfSegment = (segment: string, today: EpochDay) => {
  if (segment === 'today') return today;
  if (/^\d+$/.test(segment)) return Number(segment);
  const date = /^(\d{4})-(\d{2})-(\d{2})$/.exec(segment);
  return date ? epochDayOfYmd(Number(date[1]), Number(date[2]), Number(date[3])) : undefined;
};

/** Reads the day out of an address; null for anything that is no day. */
export const parseDayRouteParam = (segment: string, today: EpochDay): EpochDay | null => {
  const day = dayOfSegment(segment, today);
  if (day === undefined || !Number.isSafeInteger(day) || day < 0) return null;
  return Number.isNaN(dateOfEpochDay(day).getTime()) ? null : day;
};

export const isChromelessPath = (path: string) =>
  path.startsWith(ONBOARDING) || path === IN_THE_ROOM;

export const isChromelessScreen = (path: string) => isChromelessPath(path) || path === COMING_BACK;

/** The day for which an address begins an entry; null for every other address. */
export const dayOfNewEntry = (path: string, today: EpochDay): EpochDay | null => {
  const segment = NEW_ENTRY.exec(path)?.[1];
  if (segment === undefined) return null;
  try {
    return parseDayRouteParam(decodeURIComponent(segment), today);
  } catch {
    return null;
  }
};

/** The editor for today or an earlier day, too, shows no bar. */
export const isChromelessRoute = (path: string, today: EpochDay = Number.MAX_SAFE_INTEGER) => {
  if (isChromelessScreen(path)) return true;
  const day = dayOfNewEntry(path, today);
  return day !== null && day <= today;
};

/** Such a navigation plays no transition. */
export const isChromelessTransition = (from: string | undefined, to: string) => {
  if (from === undefined) return true;
  if (from.startsWith(ONBOARDING) && !to.startsWith(ONBOARDING)) return false;
  return isChromelessPath(from) || isChromelessPath(to);
};
