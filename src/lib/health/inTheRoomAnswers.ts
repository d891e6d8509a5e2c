/**
 * What the person notes at an appointment, question by question. It is never stored: it waits here
 * for the entry about the visit, until the journal locks. A screen that reads it here, rather than
 * keep a copy, forgets it with the lock, too.
 */
import { SvelteMap } from 'svelte/reactivity';
import type { ChecklistItem } from '#lib/data/health/checklists.ts';
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';

export interface PrepAnswer {
  readonly question: string;
  readonly answer: string;
}

/** As they are typed, by the id of their question. */
type AnswerTexts = Readonly<Record<string, string>>;

interface Visit {
  readonly answers: readonly PrepAnswer[];
  readonly texts: AnswerTexts;
}

/** By appointment. */
const visits = new SvelteMap<string, Visit>();
onSessionReset(() => visits.clear());

/** The questions that have an answer. */
export const pairPrepAnswers = (
  items: readonly Pick<ChecklistItem, 'id' | 'content'>[],
  texts: AnswerTexts,
): PrepAnswer[] =>
  items
    .map(({ id, content }) => ({ question: content, answer: (texts[id] ?? '').trim() }))
    .filter(({ answer }) => answer !== '');

export const keepInTheRoomAnswers = (
  appointmentId: string,
  items: readonly Pick<ChecklistItem, 'id' | 'content'>[],
  texts: AnswerTexts,
) => {
  visits.set(appointmentId, { answers: pairPrepAnswers(items, texts), texts: { ...texts } });
};

export const readInTheRoomAnswers = (appointmentId: string): readonly PrepAnswer[] =>
  visits.get(appointmentId)?.answers ?? [];

/** To go on with; questions that are gone are left out. */
export const readInTheRoomDraft = (
  appointmentId: string,
  itemIds: readonly string[],
): Record<string, string> => {
  const texts = Object.entries(visits.get(appointmentId)?.texts ?? {});
  return Object.fromEntries(texts.filter(([id]) => itemIds.includes(id)));
};
