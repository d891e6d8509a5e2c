/** A tryout as its form edits it. */
import {
  epochDayFromIsoDate,
  epochDayFromIsoDateOrToday,
  isoDateOfEpochDay,
  todayEpochDay,
} from '#lib/data/rules/epochDay.ts';
import type { Tryout, TryoutKind } from '#lib/data/transition/tryouts.ts';

export interface TryoutDraft {
  kind: TryoutKind;
  label: string;
  description: string;
  /** "YYYY-MM-DD", or empty. */
  start: string;
  end: string;
}

/** The label says all there is to say about a name or pronouns. */
export const hasDescription = (kind: TryoutKind) => kind === 'style' || kind === 'makeup';
/** Only they can be kept for good. */
export const isAdoptable = (kind: TryoutKind) => kind === 'name' || kind === 'pronouns';

export const blankTryout = (): TryoutDraft => ({
  kind: 'name',
  label: '',
  description: '',
  start: isoDateOfEpochDay(todayEpochDay()),
  end: '',
});

export const draftOfTryout = (tryout: Tryout): TryoutDraft => ({
  kind: tryout.kind,
  label: tryout.label,
  description: tryout.description ?? '',
  start: isoDateOfEpochDay(tryout.startEpochDay),
  end: tryout.endEpochDay === null ? '' : isoDateOfEpochDay(tryout.endEpochDay),
});

export const tryoutFromDraft = (draft: TryoutDraft): Omit<Tryout, 'id'> => ({
  kind: draft.kind,
  label: draft.label,
  description: hasDescription(draft.kind) ? draft.description : null,
  startEpochDay: epochDayFromIsoDateOrToday(draft.start),
  endEpochDay: epochDayFromIsoDate(draft.end) ?? null,
});

export const endsBeforeStart = (draft: TryoutDraft): boolean => {
  const { startEpochDay, endEpochDay } = tryoutFromDraft(draft);
  return endEpochDay !== null && endEpochDay < startEpochDay;
};

export const canSaveTryout = (draft: TryoutDraft): boolean =>
  draft.label.trim() !== '' && !endsBeforeStart(draft);
