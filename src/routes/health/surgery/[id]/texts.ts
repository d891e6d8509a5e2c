/*
 * Holds the words for the screen of a single procedure, in English and Polish, and exports the set
 * that fits `LOCALE`. Names, dates and item contents are passed in as finished strings and put
 * into the sentence unchanged, so formatting is up to the caller. The hint about undoing a
 * deletion comes from the shared messages and is built into the text here.
 */
import { undoHint } from '#lib/messages/undoTime.ts';

const en = {
  setDate: 'Set the date',
  todayIsSurgeryDay: 'Today is surgery day',
  // The surgery day itself is day 0, so the day after it reads "Day 1 post-op".
  dayPostOp: (days: number) => `Day ${days} post-op`,
  addAsMilestone: 'Add as milestone',
  archivedProcedure: 'Archived procedure',

  notesPlaceholder: 'Anything you want to remember.',
  saveNotes: 'Save notes',
  notesSaved: 'Notes saved.',

  compareStretch: 'Compare this stretch',
  countsThroughToday: 'Counts through today, since recovery is still going.',
  noEntriesBefore: 'No journal entries before surgery to compare with.',
  noEntriesInPeriod: 'No journal entries in the preceding comparison period.',

  surgeryDayMilestone: 'Surgery day milestone',
  recordAsMilestone: (name: string) => `Record ${name} as a transition milestone?`,
  milestoneLinked: 'Milestone linked',
  recordedAs: (name: string) => `Recorded as milestone: ${name}`,

  deleteProcedure: 'Delete procedure',
  deleteQuestion: (name: string) => `Delete ${name}?`,
  // The flag changes the end of the list, so that "and" stands before its last item: "photos,
  // checklist and dilation schedule" or "photos and checklist". Each branch brings its own comma
  // or space, so none may be added before it.
  deleteHint: (hasDilation: boolean) =>
    `Its consult dates, notes, photos${hasDilation ? ', checklist and dilation schedule' : ' and checklist'} go with it. ${undoHint}`,

  noConsults: 'No consult dates yet.',
  addConsult: 'Add a consult',
  addConsultDate: 'Add a consult date',
  consultDate: 'Consult date',
  // Carries the date, so that the buttons of several consults can be told apart.
  removeConsult: (date: string) => `Remove the consult on ${date}`,
  deleteConsult: 'Delete consult',
  deleteConsultQuestion: (date: string) => `Delete the consult on ${date}?`,
  consultDeleted: 'Consult deleted.',
  addQuestion: 'Add a question',
  questionForConsult: 'A question for a consult',
  question: 'Question',
  questionPlaceholder: 'What do you want to ask?',

  checklist: 'Checklist',
  emptyChecklist: 'Nothing on the list yet.',
  // The labels of an item's controls repeat its content, since a list has the same controls once
  // per item. They come in pairs, one for each state: tick and untick, flag and unflag.
  tick: (content: string) => `Tick off ${content}`,
  untick: (content: string) => `Untick ${content}`,
  flag: (content: string) => `Mark ${content} as still open`,
  unflag: (content: string) => `Unmark ${content} as still open`,
  deleteNamed: (content: string) => `Delete ${content}`,
  deleteItemTitle: 'Delete item',
  deleteItemQuestion: 'Delete this item?',
  addItem: 'Add an item',
  newItem: 'New item',
  itemPlaceholder: 'e.g. buy gauze',

  woundHealing: 'Wound healing progression',
  noPhotos: 'No recovery photos yet.',
  recoveryPhotos: 'Recovery photos',
  photoDate: 'Photo date',
  choosePhoto: 'Choose a photo',
  deletePhotoFrom: (date: string) => `Delete the photo from ${date}`,
};

/**
 * Takes its type from the English texts, so both sets must have the same keys, and parameter types
 * needn't be repeated.
 */
const pl: typeof en = {
  setDate: 'Ustal datę',
  todayIsSurgeryDay: 'Dzisiaj jest dzień operacji',
  dayPostOp: (days) => `Dzień ${days} po operacji`,
  addAsMilestone: 'Dodaj jako kamień milowy',
  archivedProcedure: 'Zabieg w archiwum',

  notesPlaceholder: 'Wszystko, co chcesz zapamiętać.',
  saveNotes: 'Zapisz notatki',
  notesSaved: 'Zapisano notatki.',

  compareStretch: 'Porównaj ten czas',
  countsThroughToday: 'Liczy się do dzisiaj, bo rekonwalescencja jeszcze trwa.',
  noEntriesBefore: 'W dzienniku nie ma wpisów sprzed operacji, z którymi można porównać.',
  noEntriesInPeriod: 'W dzienniku nie ma wpisów z poprzedniego okresu tej samej długości.',

  surgeryDayMilestone: 'Dzień operacji jako kamień milowy',
  // The name follows a colon here and in the texts below. Polish would have to inflect a name
  // inside the sentence, and a name somebody typed can't be inflected.
  recordAsMilestone: (name) => `Zapisać jako kamień milowy tranzycji: ${name}?`,
  milestoneLinked: 'Połączono z kamieniem milowym',
  recordedAs: (name) => `Zapisano jako kamień milowy: ${name}`,

  deleteProcedure: 'Usuń zabieg',
  deleteQuestion: (name) => `Usunąć: ${name}?`,
  // Built like the English one: ", lista i harmonogram dylatacji" or " i lista" closes the list,
  // and the flag must mean the same in both.
  deleteHint: (hasDilation) =>
    `Razem z nim znikną daty konsultacji, notatki, zdjęcia${hasDilation ? ', lista i harmonogram dylatacji' : ' i lista'}. ${undoHint}`,

  noConsults: 'Nie ma jeszcze dat konsultacji.',
  addConsult: 'Dodaj konsultację',
  addConsultDate: 'Dodaj datę konsultacji',
  consultDate: 'Data konsultacji',
  removeConsult: (date) => `Usuń konsultację: ${date}`,
  deleteConsult: 'Usuń konsultację',
  deleteConsultQuestion: (date) => `Usunąć konsultację: ${date}?`,
  consultDeleted: 'Usunięto konsultację.',
  addQuestion: 'Dodaj pytanie',
  questionForConsult: 'Pytanie na konsultację',
  question: 'Pytanie',
  questionPlaceholder: 'O co chcesz zapytać?',

  checklist: 'Lista',
  emptyChecklist: 'Na liście nic jeszcze nie ma.',
  // The colon keeps the content out of the grammar of the sentence, whatever was typed.
  tick: (content) => `Odhacz: ${content}`,
  untick: (content) => `Cofnij odhaczenie: ${content}`,
  flag: (content) => `Oznacz jako nadal otwarte: ${content}`,
  unflag: (content) => `Usuń oznaczenie „nadal otwarte”: ${content}`,
  deleteNamed: (content) => `Usuń: ${content}`,
  deleteItemTitle: 'Usuń pozycję',
  deleteItemQuestion: 'Usunąć tę pozycję?',
  addItem: 'Dodaj pozycję',
  newItem: 'Nowa pozycja',
  itemPlaceholder: 'np. kupić gazę',

  woundHealing: 'Postępy gojenia',
  noPhotos: 'Nie ma jeszcze zdjęć z rekonwalescencji.',
  recoveryPhotos: 'Zdjęcia z rekonwalescencji',
  photoDate: 'Data zdjęcia',
  choosePhoto: 'Wybierz zdjęcie',
  deletePhotoFrom: (date) => `Usuń zdjęcie: ${date}`,
};

/**
 * Chosen once on loading; there is no switching afterwards.
 */
export const texts = LOCALE === 'pl' ? pl : en;
