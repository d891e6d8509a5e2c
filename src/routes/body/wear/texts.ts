/**
 * Holds the wording for logging wear time, its reminders and the weekly hours chart, in English
 * and Polish, and picks one set when the module loads. Numbers and dates are put into the
 * sentences as they come, so callers format them beforehand where it matters. The two sets share
 * their keys, but examples follow each language's habits, such as 6.5 and 6,5.
 */
const en = {
  logSession: 'Log a wear session',
  nothingLately: (days: number) => `Nothing in the last ${days} days`,

  cueTitle: 'Binder duration cue',
  // The number of hours is passed in, so the text can't drift from the limit that the cue uses.
  cueHint: (hours: number) => `Tells you when a running binder session passes ${hours} hours.`,

  whatToLog: 'What are you logging?',
  howToLog: 'How are you logging this?',
  now: 'Now',
  earlier: 'Earlier',
  durationHours: 'Duration (hours)',
  durationPlaceholder: 'e.g. 6.5',
  enterDuration: 'Enter the duration as a number of hours, such as 8.5.',
  note: 'Comfort or pain note (optional)',
  worthKnowing: 'Worth knowing',
  remindMe: 'Remind me',
  hoursAfterStart: 'Hours after starting',
  enterReminderHours: 'Enter after how many hours to remind you, as a number.',
  noWearLimit: 'The app does not set a wear limit.',
  remindersOff: 'Wear time reminders are switched off.',
  remindersClosed: 'Reminders stop while this section is closed.',
  reminderPast: 'That time has already passed.',
  stoppedAndSaved: 'Stopped and saved.',
  deleteQuestion: (date: string) => `Delete the session from ${date}?`,

  hoursEachWeek: 'Hours worn each week',
  range: 'Range',
  // The short form is for tight places; the full one below always says "days", so it suits counts
  // above one.
  shortDays: (days: number) => `${days}d`,
  days: (days: number) => `${days} days`,
  // The hours are text here, unlike in the cue, so any rounding is done before the call.
  weekOf: (date: string, hours: string) => `Week of ${date}: ${hours} hours`,
};

/**
 * Typed after the English set: a new key there has to be added here before the types agree.
 */
const pl: typeof en = {
  logSession: 'Zapisz sesję noszenia',
  nothingLately: (days) => `Przez ostatnie ${days} dni nic nie zapisano`,

  cueTitle: 'Informacja o długim noszeniu bindera',
  // The ending of "godzin" suits numbers such as 10 or 12; a limit of 3 would need a different
  // form.
  cueHint: (hours) => `Pojawia się, gdy sesja z binderem trwa już ponad ${hours} godzin.`,

  whatToLog: 'Co chcesz zapisać?',
  howToLog: 'Jak chcesz to zapisać?',
  now: 'Od teraz',
  earlier: 'Po fakcie',
  durationHours: 'Czas trwania (w godzinach)',
  durationPlaceholder: 'np. 6,5',
  enterDuration: 'Wpisz czas trwania jako liczbę godzin, np. 8,5.',
  note: 'Notatka o wygodzie lub bólu (opcjonalnie)',
  worthKnowing: 'Warto wiedzieć',
  remindMe: 'Przypomnij mi',
  hoursAfterStart: 'Ile godzin od początku',
  enterReminderHours: 'Wpisz, po ilu godzinach przypomnieć, jako liczbę.',
  noWearLimit: 'Aplikacja nie wyznacza limitu noszenia.',
  remindersOff: 'Przypomnienia o czasie noszenia są wyłączone.',
  remindersClosed: 'Dopóki ta sekcja jest zamknięta, przypomnienia z niej nie przychodzą.',
  reminderPast: 'Ta pora już minęła.',
  stoppedAndSaved: 'Zatrzymano i zapisano.',
  deleteQuestion: (date) => `Usunąć sesję z ${date}?`,

  hoursEachWeek: 'Godziny noszenia w kolejnych tygodniach',
  range: 'Okres',
  // Polish has no one-letter form here, so the short and the full label are the same. The plural
  // suits counts above one.
  shortDays: (days) => `${days} dni`,
  days: (days) => `${days} dni`,
  // The abbreviated "godz." fits any number, so the hours need no matching ending.
  weekOf: (date, hours) => `Tydzień od ${date}: ${hours} godz.`,
};

export const texts = LOCALE === 'pl' ? pl : en;
