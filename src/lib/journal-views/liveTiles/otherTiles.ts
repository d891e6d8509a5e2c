/** The tiles that need a single look at the journal each. */
import { wearCueMessages } from '#lib/body/wearGuidanceTexts.ts';
import type { Procedure } from '#lib/data/health/procedures.ts';
import type { EpochDay } from '#lib/data/rules/epochDay.ts';
import { pickNearestProcedure } from '#lib/data/rules/surgeryTiming.ts';
import { isLongBinderSession, type WearSession } from '#lib/data/rules/wearing.ts';
import type { LetterSeal } from '#lib/data/transition/letters.ts';
import { formatClockTime, formatDayShort } from '#lib/kit/format/days.ts';
import { splitHoursMinutesSeconds } from '#lib/kit/format/spans.ts';
import { screenNames } from '#lib/kit/texts/screenNames.ts';
import { wearTimerTitle } from '#lib/kit/texts/wearTexts.ts';
import { sharedMessages } from '#lib/messages/sharedMessages.ts';
import { listUnreadOpenedLetters } from '../letters/letterReading.ts';
import { noticeTexts } from '../notices/texts.ts';
import type { LiveTile } from './liveTiles.ts';
import { liveTileTexts as texts } from './texts.ts';

interface WearClock {
  readonly now: number;
  /** The person wants to hear when a binder has been on for long. */
  readonly cueOn: boolean;
}

export const buildWearTimer = (
  session: WearSession,
  { now, cueOn }: WearClock,
  stop: () => void,
): LiveTile => {
  const { kind, startTimestamp } = session;
  const { hours, minutes, seconds } = splitHoursMinutesSeconds(now - startTimestamp);
  const isLong = isLongBinderSession(session, now, cueOn);
  return {
    key: 'wear-timer',
    tier: 'today',
    title: wearTimerTitle(kind),
    value: texts.wearValue(hours, minutes, seconds),
    note: isLong
      ? wearCueMessages.overEightHours
      : wearCueMessages.startedAt(formatClockTime(startTimestamp)),
    href: '/body/wear',
    action: {
      icon: 'stop',
      text: wearCueMessages.stop,
      label: sharedMessages.stopWear,
      onclick: stop,
      attrs: { 'data-wear-stop': '' },
    },
    attrs: { 'data-wear-running-tile': '', ...(isLong && { 'data-wear-duration-cue': '' }) },
  };
};

/** Counted from the day after surgery, as long as recovery matters most. */
export const buildSurgeryCountdown = (
  procedures: readonly Pick<Procedure, 'name' | 'surgeryEpochDay'>[],
  today: EpochDay,
): LiveTile | undefined => {
  const past = procedures.filter(({ surgeryEpochDay: day }) => day !== null && day < today);
  const nearest = pickNearestProcedure(past, today);
  if (!nearest) return undefined;
  return {
    key: 'surgery-countdown',
    tier: 'moment',
    title: noticeTexts.afterSurgery,
    value: texts.surgeryDay(today - nearest.surgeryEpochDay!),
    note: nearest.name,
    href: '/health/surgery',
    attrs: { 'data-surgery-tile': '' },
  };
};

export const buildSafeSpaceOffer = (dismiss: () => void): LiveTile => ({
  key: 'safe-space-nudge',
  tier: 'notice',
  title: screenNames.safeSpace,
  note: texts.safeSpaceHint,
  href: '/doubt',
  dismiss: { label: texts.dismissSafeSpace, onclick: dismiss },
  attrs: { 'data-safe-space-nudge-tile': '' },
});

export const buildReadyLetter = (
  letters: readonly LetterSeal[],
  today: EpochDay,
  readIds: readonly string[],
  dismiss: () => void,
): LiveTile | undefined => {
  const [first, ...others] = listUnreadOpenedLetters(letters, today, readIds);
  if (!first) return undefined;
  return {
    key: 'ready-letter',
    tier: 'moment',
    title: noticeTexts.readyLetter,
    value: formatDayShort(first.epochDay),
    note: others.length > 0 ? texts.countMore(others.length) : undefined,
    href: `/transition/letters?read=${first.id}`,
    dismiss: {
      label: texts.dismissLetter,
      onclick: dismiss,
      attrs: { 'data-letter-dismiss': '' },
    },
    attrs: { 'data-letter-tile': '' },
  };
};
