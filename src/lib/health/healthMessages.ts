/** Words for visits, surgery and dilation that several screens show. */
const en = {
  appointment: 'Appointment',
  details: 'Details',
  notes: 'Notes',
  optional: 'Optional',
  whatHappened: 'What happened?',

  inTheRoom: 'In the room',
  clinicianVisitSummary: 'Clinician visit summary',
  addToAppointmentPrepList: 'Add to appointment prep list',
  addedToAppointmentPrepList: 'Added to appointment prep list',
  howDidYourAppointmentGo: 'How did your appointment go?',
  writeAboutIt: 'Write about it',

  procedure: 'Procedure',
  consults: 'Consults',
  // The procedure's name goes in as the person wrote it, so a visit without a kind for "Top
  // surgery" is titled "Consult: Top surgery".
  consultAbout: (procedure: string) => `Consult: ${procedure}`,
  surgeryDay: 'Surgery day',
  surgeryDate: 'Surgery date',
  noDateSet: 'no date set',
  /** Both take a counted word, as in "3 days". */
  daysSinceSurgery: (days: string) => `${days} since surgery`,
  daysToGo: (days: string) => `${days} to go`,

  /** Only where a day has several. */
  sessionIndexOfCount: (index: number, count: number) => `Session ${index} of ${count}`,
};

/**
 * The type ties this to the English set: a key left out here, or a function with other parameters,
 * fails the type check. It also gives the functions below their parameter types.
 */
const pl: typeof en = {
  appointment: 'Wizyta',
  details: 'Szczegóły',
  notes: 'Notatki',
  optional: 'Opcjonalnie',
  whatHappened: 'Co się wydarzyło?',

  inTheRoom: 'W gabinecie',
  clinicianVisitSummary: 'Podsumowanie na wizytę',
  addToAppointmentPrepList: 'Dodaj do listy pytań na wizytę',
  addedToAppointmentPrepList: 'Dodano do listy pytań na wizytę',
  howDidYourAppointmentGo: 'Jak poszła wizyta?',
  writeAboutIt: 'Napisz o tym',

  procedure: 'Zabieg',
  consults: 'Konsultacje',
  consultAbout: (procedure) => `Konsultacja: ${procedure}`,
  surgeryDay: 'Dzień operacji',
  surgeryDate: 'Data operacji',
  noDateSet: 'nie ustalono daty',
  daysSinceSurgery: (days) => `${days} od operacji`,
  // The counted word comes last here and first in English, which is why these are functions and
  // not endings to append: "3 dni" becomes "Jeszcze 3 dni".
  daysToGo: (days) => `Jeszcze ${days}`,

  sessionIndexOfCount: (index, count) => `Sesja ${index} z ${count}`,
};

/**
 * Chosen once, as the module loads; anything but 'pl' gets English.
 */
export const healthMessages = LOCALE === 'pl' ? pl : en;
