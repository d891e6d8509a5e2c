/** A session while it is being written. */
import {
  SESSION_MINUTES_MAX,
  SESSION_MINUTES_MIN,
  type HairRemovalMethod,
  type HairRemovalSession,
} from '#lib/data/body/hairRemoval.ts';
import { HAIR_REMOVAL_AREAS, type HairRemovalArea } from '#lib/data/body/hairRemovalAreas.ts';
import {
  epochDayFromIsoDateOrToday,
  isoDateOfEpochDay,
  todayEpochDay,
} from '#lib/data/rules/epochDay.ts';
import {
  blankCostDraft,
  costDraftFromCost,
  costFromDraft,
  isCostAmountValid,
  type CostDraft,
} from '#lib/kit/form/cost/costDraft.ts';
import { parseDecimal } from '#lib/kit/format/numbers.ts';

/**
 * Kept as text because the form uses the empty string for no rating; saving turns it into a
 * number.
 */
export type Pain = '1' | '2' | '3' | '4' | '5';

export interface SessionDraft {
  /**
   * Missing on a new draft; one made from a stored session keeps its id, and saving passes it on.
   */
  readonly id?: string;
  date: string;
  area: HairRemovalArea;
  method: HairRemovalMethod;
  /** Empty: not rated. */
  painRating: Pain | '';
  /** As typed; empty when nobody looked at the clock. */
  minutes: string;
  cost: CostDraft;
  provider: string;
  note: string;
}

/**
 * The date is held as ISO text for the form, and every field starts with a value, never undefined.
 */
export const newSessionDraft = (
  day = todayEpochDay(),
  area: HairRemovalArea = HAIR_REMOVAL_AREAS[0],
): SessionDraft => ({
  date: isoDateOfEpochDay(day),
  area,
  method: 'laser',
  painRating: '',
  minutes: '',
  cost: blankCostDraft(),
  provider: '',
  note: '',
});

/**
 * The reverse of sessionFromDraft: null ratings and minutes become empty text, and numbers become
 * text to type over.
 */
export const sessionDraftOf = (session: HairRemovalSession): SessionDraft => ({
  id: session.id,
  date: isoDateOfEpochDay(session.epochDay),
  area: session.area,
  method: session.method,
  painRating: session.painRating === null ? '' : (String(session.painRating) as Pain),
  minutes: session.minutes === null ? '' : String(session.minutes),
  cost: costDraftFromCost(session.cost),
  provider: session.provider,
  note: session.note ?? '',
});

/**
 * Blank input, even spaces alone, means null, while " 60 " gives 60.
 */
const minutesOf = ({ minutes }: SessionDraft) => (minutes.trim() ? parseDecimal(minutes) : null);

/**
 * No minutes at all is valid. Otherwise they must be whole and within both limits: 1440 passes,
 * while 1441 and "1,5" don't.
 */
export const areMinutesValid = (draft: SessionDraft): boolean => {
  const minutes = minutesOf(draft);
  return (
    minutes === null ||
    (Number.isInteger(minutes) && minutes >= SESSION_MINUTES_MIN && minutes <= SESSION_MINUTES_MAX)
  );
};

export const canSaveSession = (draft: SessionDraft): boolean =>
  areMinutesValid(draft) && isCostAmountValid(draft.cost);

/**
 * Call it only once canSaveSession agrees, as nothing is checked here.
 */
export const sessionFromDraft = (draft: SessionDraft) => {
  // The date is split off so that the text doesn't travel along with the epoch day that replaces
  // it. The converted fields come after the spread and so win over their typed versions.
  const { date, ...fields } = draft;
  return {
    ...fields,
    epochDay: epochDayFromIsoDateOrToday(date),
    painRating: draft.painRating ? Number(draft.painRating) : null,
    minutes: minutesOf(draft),
    cost: costFromDraft(draft.cost),
  };
};
