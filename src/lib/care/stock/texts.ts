/** The sheets of the medication stock, in words. */
const en = {
  addTitle: 'Add stock',
  editTitle: 'Edit stock',
  add: 'Add medication stock',
  save: 'Save stock',
  noneYet: 'No stock tracked yet',
  noneYetText: 'A run-out estimate appears once enough doses are logged.',
  excludedDoses: (count: number) =>
    `Doses left out of these projections because their drug wasn't clear: ${count}.`,

  recordedOn: (date: string) => `Recorded ${date}`,
  notEnoughDoses: 'Not enough dose data yet to project a run-out',
  alreadyOut: "Already out, based on what you've logged",
  runningLow: (date: string) => `Running low, projected around ${date}`,
  runsOut: (date: string) => `Projected to run out around ${date}`,
  enough: (date: string) => `Lasts until its regimen ends on ${date}`,
  regimenEnded: (date: string) => `Its regimen ended on ${date}`,
  openedOn: (date: string) => `Opened ${date}`,
  windowUntil: (date: string) => `Window until ${date}`,
  pastWindow: (date: string) => `Past its window since ${date}`,
  expires: (date: string) => `Expires ${date}`,
  expired: (date: string) => `Expired ${date}`,

  drugExamples: 'e.g. estradiol valerate or testosterone cypionate',
  otherDrug: (drugs: string) =>
    `None of your current regimens has this name, so their doses won't be taken off. They are called: ${drugs}.`,
  quantity: 'Quantity',
  quantityHint: 'The last count. Enter how much you have now.',
  quantityPlaceholder: 'e.g. 10',
  unitPlaceholder: 'e.g. vials, pills',
  dosesPerUnit: 'Doses per unit',
  dosesPerUnitPlaceholder: 'e.g. 5',
  dosesPerUnitHint:
    'How many doses one vial, pen or pack holds. Leave empty if 1 pack = 1 dose. If you take 2 pills for one dose, enter 0.5. When your dose changes, enter the quantity you have now, too.',
  restockTime: 'Restock time (days)',
  restockTimePlaceholder: 'e.g. 21',
  restockTimeHint: "Leave empty if you don't know.",
  asOf: 'As of',
  opened: 'Opened',
  window: 'Window',
  windowModes: { days: 'Days', end: 'End date' },
  windowDaysPlaceholder: 'e.g. 28',
  expiryDate: 'Expiry date',
  pharmacyNote: 'Pharmacy note',
  pharmacyNotePlaceholder: 'e.g. which pharmacy, batch number',

  enterDrug: 'Enter a drug name.',
  enterQuantity: 'Enter how many you have.',
  enterUnit: 'Enter a unit.',
  enterDosesPerUnit: 'Doses per unit must be a number.',
  enterRestockDays: 'Restock time must be a whole number of days.',
  enterWindowDays: 'The window must be a whole number of days.',
  enterCost: 'The cost must be one amount.',

  alreadyTracked: (drug: string) => `${drug} is already tracked`,
  alreadyTrackedText: (left: string) =>
    `${left}. The new count takes its place, so enter everything you have. What you left empty stays as it was.`,
  replaceCount: 'Replace the count',

  stopTracking: (drug: string) => `Stop tracking ${drug}`,
  stopTrackingQuestion: (drug: string) => `Stop tracking ${drug}?`,
  stopTrackingHint: 'Its count and its run-out reminder go. Logged doses stay.',
  stopTrackingConfirm: 'Stop tracking',
  stopped: (drug: string) => `No longer tracking ${drug}.`,
};

const pl: typeof en = {
  addTitle: 'Dodaj zapas',
  editTitle: 'Edytuj zapas',
  add: 'Dodaj zapas leku',
  save: 'Zapisz zapas',
  noneYet: 'Nie ma jeszcze zapisanego zapasu',
  noneYetText: 'Gdy zapiszesz dość dawek, pojawi się tu, na jak długo wystarczy.',
  excludedDoses: (count) =>
    `Dawki pominięte w tych szacunkach, bo nie wiadomo, jaki to lek: ${count}.`,

  recordedOn: (date) => `Stan z ${date}`,
  notEnoughDoses: 'Za mało zapisanych dawek, żeby oszacować koniec zapasu',
  alreadyOut: 'Według zapisanych dawek zapas już się skończył',
  runningLow: (date) => `Zapas się kończy, szacunkowo około ${date}`,
  runsOut: (date) => `Wystarczy do około ${date}`,
  enough: (date) => `Wystarczy do końca kuracji, ${date}`,
  regimenEnded: (date) => `Kuracja skończyła się ${date}`,
  openedOn: (date) => `Otwarcie ${date}`,
  windowUntil: (date) => `Do zużycia do ${date}`,
  pastWindow: (date) => `Termin po otwarciu minął ${date}`,
  expires: (date) => `Ważność do ${date}`,
  expired: (date) => `Termin ważności minął ${date}`,

  drugExamples: 'np. walerianian estradiolu albo cypionian testosteronu',
  otherDrug: (drugs) =>
    `Żadna z obecnych kuracji nie ma takiej nazwy, więc ich dawki nie będą odejmowane. Nazwy w kuracjach: ${drugs}.`,
  quantity: 'Ilość',
  quantityHint: 'Stan z ostatniego liczenia. Wpisz, ile masz teraz.',
  quantityPlaceholder: 'np. 10',
  unitPlaceholder: 'np. fiolki, tabletki',
  dosesPerUnit: 'Dawki w jednej sztuce',
  dosesPerUnitPlaceholder: 'np. 5',
  dosesPerUnitHint:
    'Ile dawek jest w jednej fiolce, penie albo opakowaniu. Zostaw puste, jeśli 1 opakowanie = 1 dawka. Jeśli na jedną dawkę bierzesz 2 tabletki, wpisz 0,5. Gdy dawka się zmieni, wpisz też, ile masz teraz.',
  restockTime: 'Czas na uzupełnienie (dni)',
  restockTimePlaceholder: 'np. 21',
  restockTimeHint: 'Zostaw puste, jeśli nie wiesz.',
  asOf: 'Stan na dzień',
  opened: 'Data otwarcia',
  window: 'Czas na zużycie',
  windowModes: { days: 'Dni', end: 'Data końcowa' },
  windowDaysPlaceholder: 'np. 28',
  expiryDate: 'Termin ważności',
  pharmacyNote: 'Notatka o aptece',
  pharmacyNotePlaceholder: 'np. która apteka, numer serii',

  enterDrug: 'Wpisz nazwę leku.',
  enterQuantity: 'Wpisz ilość.',
  enterUnit: 'Wpisz jednostkę.',
  enterDosesPerUnit: 'Wpisz liczbę dawek w jednej sztuce.',
  enterRestockDays: 'Czas na uzupełnienie musi być liczbą całych dni.',
  enterWindowDays: 'Czas na zużycie musi być liczbą całych dni.',
  enterCost: 'Koszt musi być jedną kwotą.',

  alreadyTracked: (drug) => `Ten lek ma już zapas: ${drug}`,
  alreadyTrackedText: (left) =>
    `${left}. Nowa ilość zastąpi poprzednią, więc wpisz wszystko, co masz. To, co jest puste, zostanie bez zmian.`,
  replaceCount: 'Zastąp ilość',

  stopTracking: (drug) => `Przestań śledzić: ${drug}`,
  stopTrackingQuestion: (drug) => `Przestać śledzić zapas: ${drug}?`,
  stopTrackingHint: 'Znikną zapisana ilość i przypomnienie o końcu zapasu. Zapisane dawki zostaną.',
  stopTrackingConfirm: 'Przestań śledzić',
  stopped: (drug) => `Zapas nie jest już śledzony: ${drug}.`,
};

export const stockTexts = LOCALE === 'pl' ? pl : en;
