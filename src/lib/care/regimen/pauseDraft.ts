/** A pause that is being added, and how those that are there read. */
import type { DosePause } from '#lib/data/care/doses/doseSchedule.ts';
import type { DosePauseUpsert } from '#lib/data/care/doses/doseSchedules.ts';
import { isInvertedRange } from '#lib/data/rules/dayRanges.ts';
import {
  epochDayFromIsoDate,
  epochDayFromIsoDateOrToday,
  isoDateOfEpochDay,
  todayEpochDay,
} from '#lib/data/rules/epochDay.ts';
import { formatDayShort } from '#lib/kit/format/days.ts';
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';
import type { PauseReason } from '#lib/messages/vocabularyNames.ts';
import { regimenTexts as texts } from './texts.ts';

/** Days are "YYYY-MM-DD", or empty. */
export interface PauseDraft {
  start: string;
  end: string;
  reason: PauseReason;
}

export const newPauseDraft = (): PauseDraft => ({
  start: isoDateOfEpochDay(todayEpochDay()),
  end: '',
  reason: 'planned',
});

export const pauseFromDraft = (
  episodeId: string,
  { start, end, reason }: PauseDraft,
): DosePauseUpsert => ({
  episodeId,
  startEpochDay: epochDayFromIsoDateOrToday(start),
  endEpochDay: epochDayFromIsoDate(end) ?? null,
  reason,
});

export const missingFromPause = (draft: PauseDraft): string => {
  if (!draft.start) return texts.choosePauseStart;
  return isInvertedRange(pauseFromDraft('', draft)) ? kitMessages.endBeforeStart : '';
};

export const pauseTitle = ({ startEpochDay, endEpochDay }: DosePause): string =>
  endEpochDay === null
    ? `${formatDayShort(startEpochDay)} · ${texts.stillGoing}`
    : `${formatDayShort(startEpochDay)} – ${formatDayShort(endEpochDay)}`;
