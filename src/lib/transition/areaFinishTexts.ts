/** Closing, pausing and reopening a section, in words. */
const en = {
  stillTracking: 'Still tracking this?',
  // The day comes in as finished text and is inserted unchanged: "1 Mar 2026" gives "The last
  // thing here is from 1 Mar 2026." Formatting is up to the caller.
  lastThing: (date: string) => `The last thing here is from ${date}.`,
  keepTracking: "No, I'm still tracking this",
  wontAskAgain: "The app won't ask about this again.",

  close: 'Close this section',
  closingMeans:
    'It moves to Closed sections on Transition, and its reminders and tiles stop. Your records stay in charts, search and the clinician summary. You can reopen it any time.',
  dayItEnded: 'The day it ended',
  closeIt: 'Close it',

  pauseForNow: 'Pause this for now',
  pausingMeans:
    'Prompts and tiles stop until you resume. Your records stay, and the pause date shows on charts.',
  dayYouPaused: 'The day you paused',
  pauseIt: 'Pause it',

  notYet: 'Not yet',
  reopen: 'Reopen',
  resume: 'Resume',
  pickedBackUp: 'Picked back up.',
};

/**
 * Typed by the English texts, so a key added there but not here fails the type check.
 */
const pl: typeof en = {
  stillTracking: 'Nadal to śledzisz?',
  // `date` takes its type from the English function.
  lastThing: (date) => `Ostatni zapis tutaj jest z ${date}.`,
  keepTracking: 'Nie zamykaj, nadal to śledzę',
  wontAskAgain: 'Aplikacja więcej o to nie zapyta.',

  close: 'Zamknij tę sekcję',
  closingMeans:
    'Trafi do zamkniętych sekcji na ekranie „Tranzycja”, a jej przypomnienia i kafelki znikną. Zapisy zostają na wykresach, w wyszukiwaniu i w podsumowaniu na wizytę. Możesz ją otworzyć ponownie w każdej chwili.',
  dayItEnded: 'Dzień zakończenia',
  closeIt: 'Zamknij sekcję',

  pauseForNow: 'Wstrzymaj na razie',
  pausingMeans:
    'Podpowiedzi i kafelki znikną do czasu wznowienia. Zapisy zostają, a na wykresach będzie widać dzień wstrzymania.',
  dayYouPaused: 'Dzień wstrzymania',
  pauseIt: 'Wstrzymaj',

  notYet: 'Jeszcze nie',
  reopen: 'Otwórz ponownie',
  resume: 'Wznów',
  pickedBackUp: 'Wznowiono.',
};

/**
 * Chosen once, when the module loads; a locale other than 'pl' gets English. The offers in
 * crossAreaOffers.ts copy several of these strings while that module loads, so a change of wording
 * here also changes their titles and buttons.
 */
export const areaFinishTexts = LOCALE === 'pl' ? pl : en;
