const en = {
  greeting: (name: string, date: string) => `Hi ${name} · ${date}`,
  anchorToday: (name: string) => `${name}, today`,
  entriesSince: (entries: string, date: string) => `${entries} since ${date}`,
  loggedAt: (time: string) => `Logged at ${time}`,

  tomorrow: 'Tomorrow',
  showFewer: 'Show fewer',
  moreThisMonth: (count: number) => `${count} more this month`,

  pinned: 'Pinned',
  arrangeRows: 'Arrange these rows',
  pinARow: 'Pin a row here',

  gettingStarted: 'Getting started',
  done: 'Done',
  markADate: 'Mark a date that matters',
  addRegimen: 'Add your regimen',
  addRegimenHint: 'Doses and medication stock.',
  writeLetter: 'Write to your future self',
  writeLetterHint: 'Sealed until the day you pick.',
  startPhotos: 'Start a photo timeline',
  everythingElse: 'Everything else',
};
const pl: typeof en = {
  greeting: (name, date) => `Cześć, ${name} · ${date}`,
  anchorToday: (name) => `${name}, dziś`,
  entriesSince: (entries, date) => `${entries} od ${date}`,
  loggedAt: (time) => `Zapisano o ${time}`,

  tomorrow: 'Jutro',
  showFewer: 'Pokaż mniej',
  moreThisMonth: (count) => `Jeszcze ${count} w tym miesiącu`,

  pinned: 'Przypięte',
  arrangeRows: 'Ułóż tę listę',
  pinARow: 'Przypnij pozycję',

  gettingStarted: 'Na początek',
  done: 'Zrobione',
  markADate: 'Zaznacz ważną datę',
  addRegimen: 'Dodaj kurację',
  addRegimenHint: 'Dawki i zapas leków.',
  writeLetter: 'Napisz do siebie z przyszłości',
  writeLetterHint: 'Zapieczętowane do dnia, który wybierzesz.',
  startPhotos: 'Zacznij oś czasu ze zdjęć',
  everythingElse: 'Cała reszta',
};

export const texts = LOCALE === 'pl' ? pl : en;
