import { plural } from '#lib/messages/plural.ts';
import { undoHint } from '#lib/messages/undoTime.ts';

const en = {
  social: 'Social and presentation',
  socialHint: 'Coming out, name and pronouns, clothes, voice, hair and makeup.',
  legal: 'Polish legal steps',
  legalHint: 'Changing the sex marker in court.',
  offerMilestone: 'Offer a milestone',
  offerMilestoneHint: 'When you tick a step, ask whether to add it to your timeline.',

  aboutPack: 'About this country pack',
  notAdvice: 'A description of the procedure, not legal advice.',

  stepsLeft: (count: number) =>
    `${count} ${plural(count, { one: 'step left', other: 'steps left' })}`,
  status: { checked: 'checked', 'not-my-path': 'not my path', unchecked: 'not checked' },
  openStep: (goal: string) => `Open: ${goal}`,

  itsMilestone: 'This step’s milestone',
  hideHint: 'Hiding removes this step from your list. Its status, milestone and documents stay.',
  hideStep: 'Hide step',
  hiddenHint: 'This step is hidden from your list. Its status, milestone and documents stay.',
  restoreStep: 'Restore step',

  hiddenSteps: 'Hidden steps',
  countHidden: (count: number) => `Hidden steps (${count})`,
  openToRestore: 'Open a step to restore it to your list.',

  asMilestone: (goal: string) => `Add "${goal}" as a milestone?`,
  milestonePlaceholder: 'e.g. First laser session',
  optionalPhoto: 'Photo (optional)',

  newStep: 'New step',
  yourStep: 'Your step',
  addStep: 'Add step',
  saveWording: 'Save wording',
  deleteStep: 'Delete step',
  deleteQuestion: (name: string) => `Delete ${name}?`,
  deleteStepHint: (documents: number, undo: string) =>
    documents === 0
      ? undo
      : `${documents} ${plural(documents, {
          one: 'document filed here is kept and stops',
          other: 'documents filed here are kept and stop',
        })} being filed under this step. ${undo}`,

  newCategory: 'New category',
  categoryName: 'Category name',
  categoryPlaceholder: 'Coming out, wardrobe, work',
  addCategory: 'Add category',
  editCategory: (category: string) => `Edit category: ${category}`,
  saveName: 'Save name',
  deleteCategory: 'Delete category',
  deleteCategoryHint: (steps: number) =>
    steps === 0
      ? `It has no steps in it. ${undoHint}`
      : `Its ${steps} ${plural(steps, {
          one: 'step goes',
          other: 'steps go',
        })} with it. ${undoHint}`,

  institutions: 'Name and document changes',
  countNotDone: (count: number) => `${count} not done`,
  addInstitution: 'Add an institution',
  institutionPlaceholder: 'Insurer, clinic, phone operator',
  changes: 'Changes',
  recordChange: 'Record a change',
  whereItStands: 'Where it stands now',
  notePlaceholder: 'Sent on to the kuratorium',
  record: 'Record',
  deleteChange: (date: string) => `Delete the change from ${date}`,
  hideInstitutionHint: 'Hiding removes it from your list. Its changes and documents stay.',
  hideInstitution: 'Hide institution',
  hiddenInstitutionHint:
    'This institution is hidden from your list. Its changes and documents stay.',
  restoreInstitution: 'Restore institution',
  removeInstitution: 'Remove institution',
  removeQuestion: (name: string) => `Remove ${name}?`,
  removeHint: (changes: number) =>
    changes === 0
      ? `Documents filed here stay in Documents. ${undoHint}`
      : `Its ${changes} ${plural(changes, {
          one: 'change goes',
          other: 'changes go',
        })} with it, and documents filed here stay in Documents. ${undoHint}`,
};

const pl: typeof en = {
  social: 'Relacje i prezentacja',
  socialHint: 'Coming out, imię i zaimki, ubrania, głos, włosy i makijaż.',
  legal: 'Polskie kroki prawne',
  legalHint: 'Zmiana oznaczenia płci w sądzie.',
  offerMilestone: 'Proponuj kamień milowy',
  offerMilestoneHint: 'Gdy odhaczysz krok, pojawi się pytanie, czy dodać go do osi czasu.',

  aboutPack: 'O krokach dla tego kraju',
  notAdvice: 'To opis procedury, a nie porada prawna.',

  stepsLeft: (count) =>
    plural(count, {
      one: `Został ${count} krok`,
      few: `Zostały ${count} kroki`,
      many: `Zostało ${count} kroków`,
      other: `Zostało ${count} kroku`,
    }),
  status: { checked: 'zrobione', 'not-my-path': 'nie moja droga', unchecked: 'do zrobienia' },
  openStep: (goal) => `Otwórz: ${goal}`,

  itsMilestone: 'Kamień milowy tego kroku',
  hideHint: 'Ukryty krok znika z listy. Jego stan, kamień milowy i dokumenty zostają.',
  hideStep: 'Ukryj krok',
  hiddenHint: 'Ten krok jest ukryty na liście. Jego stan, kamień milowy i dokumenty zostają.',
  restoreStep: 'Przywróć krok',

  hiddenSteps: 'Ukryte kroki',
  countHidden: (count) => `Ukryte kroki (${count})`,
  openToRestore: 'Otwórz krok, żeby przywrócić go na listę.',

  asMilestone: (goal) => `Dodać „${goal}” jako kamień milowy?`,
  milestonePlaceholder: 'np. Pierwszy zabieg laserem',
  optionalPhoto: 'Zdjęcie (opcjonalnie)',

  newStep: 'Nowy krok',
  yourStep: 'Twój krok',
  addStep: 'Dodaj krok',
  saveWording: 'Zapisz treść',
  deleteStep: 'Usuń krok',
  deleteQuestion: (name) => `Usunąć: ${name}?`,
  deleteStepHint: (documents, undo) =>
    documents === 0
      ? undo
      : `${plural(documents, {
          one: `${documents} dokument zostaje, ale nie będzie już przypisany do tego kroku.`,
          few: `${documents} dokumenty zostają, ale nie będą już przypisane do tego kroku.`,
          many: `${documents} dokumentów zostaje, ale nie będzie już przypisanych do tego kroku.`,
          other: `${documents} dokumentu zostaje, ale nie będzie już przypisane do tego kroku.`,
        })} ${undo}`,

  newCategory: 'Nowa kategoria',
  categoryName: 'Nazwa kategorii',
  categoryPlaceholder: 'Coming out, ubrania, praca',
  addCategory: 'Dodaj kategorię',
  editCategory: (category) => `Edytuj kategorię: ${category}`,
  saveName: 'Zapisz nazwę',
  deleteCategory: 'Usuń kategorię',
  deleteCategoryHint: (steps) =>
    steps === 0
      ? `Nie ma w niej kroków. ${undoHint}`
      : `${plural(steps, {
          one: `Razem z nią zniknie ${steps} krok.`,
          few: `Razem z nią znikną ${steps} kroki.`,
          many: `Razem z nią zniknie ${steps} kroków.`,
          other: `Razem z nią zniknie ${steps} kroku.`,
        })} ${undoHint}`,

  institutions: 'Zmiana danych i dokumentów',
  countNotDone: (count) => `Do załatwienia: ${count}`,
  addInstitution: 'Dodaj instytucję',
  institutionPlaceholder: 'Ubezpieczyciel, przychodnia, operator',
  changes: 'Zmiany',
  recordChange: 'Zapisz zmianę',
  whereItStands: 'Na jakim to jest etapie',
  notePlaceholder: 'Przekazano do kuratorium',
  record: 'Zapisz',
  deleteChange: (date) => `Usuń zmianę z dnia ${date}`,
  hideInstitutionHint: 'Ukryta instytucja znika z listy. Jej zmiany i dokumenty zostają.',
  hideInstitution: 'Ukryj instytucję',
  hiddenInstitutionHint: 'Ta instytucja jest ukryta na liście. Jej zmiany i dokumenty zostają.',
  restoreInstitution: 'Przywróć instytucję',
  removeInstitution: 'Usuń instytucję',
  removeQuestion: (name) => `Usunąć: ${name}?`,
  removeHint: (changes) =>
    changes === 0
      ? `Przypisane do niej dokumenty zostaną w Dokumentach. ${undoHint}`
      : `${plural(changes, {
          one: `Razem z nią zniknie ${changes} zmiana`,
          few: `Razem z nią znikną ${changes} zmiany`,
          many: `Razem z nią zniknie ${changes} zmian`,
          other: `Razem z nią zniknie ${changes} zmiany`,
        })}, a przypisane do niej dokumenty zostaną w Dokumentach. ${undoHint}`,
};

export const texts = LOCALE === 'pl' ? pl : en;
