const en = {
  subtitle: 'Letters stay hidden in the app until the date you choose.',
  writeALetter: 'Write a letter',
  noneYet: 'No letters yet',
  waiting: 'Waiting',
  open: 'Open',
  readyToRead: (count: number) => `Ready to read (${count})`,

  sealed: 'Sealed',
  opensOn: (date: string) => `Opens ${date}`,
  ready: 'Ready',
  closeTheLetter: 'Close the letter',
  deleteLetter: 'Delete letter',
  deleteThisLetter: 'Delete this letter?',

  opensToday: 'A letter opens today',
  openIt: 'Open it',
  gone: 'This letter is gone',

  letter: 'Letter',
  dearFutureMe: 'Dear future me...',
  unlockOn: 'Unlock on',
  sealLetter: 'Seal letter',
  textNeeded: 'Write some text before sealing your letter.',
  dateNeeded: 'Choose a valid unlock date before sealing your letter.',
  letterSealed: 'Letter sealed.',
  savedAndReady: 'Letter saved and ready to read.',
};

const pl: typeof en = {
  subtitle: 'Listy są ukryte w aplikacji do dnia, który wybierzesz.',
  writeALetter: 'Napisz list',
  noneYet: 'Nie ma jeszcze listów',
  waiting: 'Czekają',
  open: 'Otwarte',
  readyToRead: (count) => `Do przeczytania (${count})`,

  sealed: 'Zapieczętowany',
  opensOn: (date) => `Otworzy się ${date}`,
  ready: 'Gotowy',
  closeTheLetter: 'Zamknij list',
  deleteLetter: 'Usuń list',
  deleteThisLetter: 'Usunąć ten list?',

  opensToday: 'Dzisiaj otwiera się list',
  openIt: 'Otwórz',
  gone: 'Tego listu już nie ma',

  letter: 'List',
  dearFutureMe: 'Drogie ja z przyszłości…',
  unlockOn: 'Dzień otwarcia',
  sealLetter: 'Zapieczętuj list',
  textNeeded: 'Zanim zapieczętujesz list, napisz coś.',
  dateNeeded: 'Zanim zapieczętujesz list, wybierz dzień otwarcia.',
  letterSealed: 'Zapieczętowano list.',
  savedAndReady: 'Zapisano list. Można go już przeczytać.',
};

export const texts = LOCALE === 'pl' ? pl : en;
