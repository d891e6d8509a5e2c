/*
 * Holds the wording of the hair removal screen and its form in both languages and picks one set
 * when the module loads. The pain words form a list from 1 to 5, so a rating is found at its
 * number less one: 3 is at index 2. English takes them from the shared severity labels, with empty
 * text where there is none; Polish spells them out.
 */
import { undoHint } from '#lib/messages/undoTime.ts';
import { severityLabel } from '#lib/messages/vocabularyNames.ts';

const en = {
  logHairRemoval: 'Log a hair-removal session',
  logSession: 'Log a session',
  sessionSaved: 'Session saved',
  addPhoto: 'Add photo',
  sessions: 'Sessions',
  areas: 'Areas',
  sinceLastSession: 'Since last session',
  noSessions: 'No sessions logged',

  newSession: 'New session',
  editSession: 'Edit session',
  deleteSession: 'Delete session',
  deleteQuestion: (area: string) => `Delete this ${area} session?`,
  deleteHint: `Its photos go with it. ${undoHint}`,

  method: 'Method',
  area: 'Area',
  minutes: 'Minutes',
  minutesPlaceholder: 'e.g. 60',
  // The lower limit is part of the sentence, and only the upper one is passed in, so a change to
  // the minimum has to be made in both languages by hand.
  enterMinutes: (most: number) => `Minutes must be a whole number from 1 to ${most}.`,
  pain: 'Pain',
  notRated: 'Not rated',
  /** From 1 to 5. */
  pains: [1, 2, 3, 4, 5].map((rating) => severityLabel(rating) ?? ''),
  provider: 'Provider',
  providerPlaceholder: "e.g. the clinic's name",
  saveFirst: 'Save the session first, then attach photos to it.',
};

/**
 * Typed after the English set, which demands the same keys, though not the same number of pain
 * words.
 */
const pl: typeof en = {
  logHairRemoval: 'Zapisz sesję depilacji',
  logSession: 'Zapisz sesję',
  sessionSaved: 'Zapisano sesję',
  addPhoto: 'Dodaj zdjęcie',
  sessions: 'Sesje',
  areas: 'Miejsca',
  sinceLastSession: 'Od ostatniej sesji',
  noSessions: 'Nie zapisano żadnej sesji',

  newSession: 'Nowa sesja',
  editSession: 'Edytuj sesję',
  deleteSession: 'Usuń sesję',
  // After the colon the area can stand in its basic form, without a Polish case ending.
  deleteQuestion: (area) => `Usunąć tę sesję: ${area}?`,
  deleteHint: `Razem z nią znikną jej zdjęcia. ${undoHint}`,

  method: 'Metoda',
  area: 'Miejsce',
  minutes: 'Minuty',
  minutesPlaceholder: 'np. 60',
  enterMinutes: (most) => `Minuty muszą być liczbą całkowitą od 1 do ${most}.`,
  pain: 'Ból',
  notRated: 'Bez oceny',
  pains: ['ledwo zauważalny', 'łagodny', 'umiarkowany', 'wyraźny', 'silny'],
  provider: 'Gabinet lub osoba',
  providerPlaceholder: 'np. nazwa gabinetu',
  saveFirst: 'Najpierw zapisz sesję, potem dodaj do niej zdjęcia.',
};

export const texts = LOCALE === 'pl' ? pl : en;
