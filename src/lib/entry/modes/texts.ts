/**
 * Holds the wording for managing modes in English and Polish, and picks one set when the module
 * loads; typing Polish by English keeps their keys alike.
 */
const en = {
  addMode: 'Add mode',
  newMode: 'New mode',
  editMode: 'Edit mode',
  saveMode: 'Save mode',
  nameExample: 'e.g. Femme, At work',
  hidden: 'hidden',
  colour: 'Colour',
  // Prints the number as given, so callers pass one counted from one.
  colourNumber: (index: number) => `Colour ${index}`,
  noModesYet: 'No modes yet.',
  whatFor: 'For a way of presenting you move between: boy mode, girl mode.',
};
const pl: typeof en = {
  addMode: 'Dodaj prezentację',
  newMode: 'Nowa prezentacja',
  editMode: 'Edytuj prezentację',
  saveMode: 'Zapisz prezentację',
  nameExample: 'np. Femme, W pracy',
  hidden: 'ukryta',
  colour: 'Kolor',
  colourNumber: (index) => `Kolor ${index}`,
  noModesYet: 'Nie ma jeszcze żadnej prezentacji',
  whatFor: 'Na prezentacje, między którymi się przełączasz, np. chłopięcą i dziewczęcą.',
};

export const modeTexts = LOCALE === 'pl' ? pl : en;
