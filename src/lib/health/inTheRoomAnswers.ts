/**
 * What the person notes at an appointment, question by question. It waits here for the entry about the
 * visit, until the journal locks. A screen that reads it here, rather than keep a copy, forgets it with
 * the lock, too. A phone locks in the middle of a visit, so the journal has it as well, among the forms
 * that aren't saved yet, and gives it back once it is open again.
 */
import { SvelteMap } from 'svelte/reactivity';
import { journal } from '#lib/data/journal.ts';
import type { ChecklistItem } from '#lib/data/health/checklists.ts';
import { onSessionReset } from '#lib/data/journal/resetHooks.ts';
import { structurallyEqual } from '#lib/data/rules/structurallyEqual.ts';

export interface PrepAnswer {
  readonly question: string;
  readonly answer: string;
}

export interface VisitAnswers {
  readonly appointmentId: string;
  readonly answers: readonly PrepAnswer[];
}

/** As they are typed, by the id of their question. */
type AnswerTexts = Readonly<Record<string, string>>;

type Visit = {
  readonly answers: readonly PrepAnswer[];
  readonly texts: AnswerTexts;
  /** By their ids, also those that have been taken off the list since. Older releases kept none. */
  readonly questions?: Readonly<Record<string, string>>;
  /** They stand in an entry. */
  readonly isWritten?: boolean;
};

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

const formOf = (appointmentId: string) => `in-the-room ${appointmentId}`;

export const keepInTheRoomAnswers = (
  appointmentId: string,
  items: readonly Pick<ChecklistItem, 'id' | 'content'>[],
  texts: AnswerTexts,
) => {
  // What was said stays, though its question may be off the list by now.
  const before = visits.get(appointmentId);
  const questions = {
    ...before?.questions,
    ...Object.fromEntries(items.map(({ id, content }) => [id, content])),
  };
  const asked = Object.entries(questions).map(([id, content]) => ({ id, content }));
  const allTexts = { ...before?.texts, ...texts };
  const visit = { answers: pairPrepAnswers(asked, allTexts), texts: allTexts, questions };
  visits.set(appointmentId, visit);
  // What the journal can't take is still here.
  journal.unsavedForms
    .keep(formOf(appointmentId), { changes: [], start: visit })
    .catch(() => undefined);
};

/** After a lock or a reload. */
export const bringBackInTheRoomAnswers = async (appointmentId: string) => {
  if (visits.has(appointmentId)) return;
  const forms = await journal.unsavedForms.getForms().catch(() => undefined);
  const visit = forms?.get(formOf(appointmentId))?.start as Visit | undefined;
  if (visit && !visits.has(appointmentId)) visits.set(appointmentId, visit);
};

/** Those that aren't among the known ones, or are different there. */
export const answersBeyond = (answers: readonly PrepAnswer[], known: readonly PrepAnswer[]) =>
  answers.filter((one) => !known.some((other) => structurallyEqual(one, other)));

/** They stand in an entry now. */
export const noteAnswersWritten = async (appointmentId: string, written: readonly PrepAnswer[]) => {
  await bringBackInTheRoomAnswers(appointmentId);
  const visit = visits.get(appointmentId);
  // More was said after the entry had been begun.
  if (visit && answersBeyond(visit.answers, written).length > 0) return;
  if (visit) visits.set(appointmentId, { ...visit, isWritten: true });
  journal.unsavedForms.forget(formOf(appointmentId)).catch(() => undefined);
};

/** Until an entry has them, they stand nowhere else. */
export const hasUnwrittenAnswers = (appointmentId: string): boolean => {
  const visit = visits.get(appointmentId);
  return visit !== undefined && !visit.isWritten && visit.answers.length > 0;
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
