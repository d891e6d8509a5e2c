const en = {
  title: 'Waiting for you',
  nothing: "Nothing's waiting here right now. Make yourself at home.",
  choose: 'Choose what you want.',
  letter: 'A letter you can read',
  letterOpened: (date: string) => `It unlocked on ${date}.`,
  milestoneDay: (date: string) => `Its day was ${date}.`,
  eraSince: (date: string) => `The era you are in, open since ${date}.`,
  era: 'The era you are in.',
  wearStarted: (date: string) => `It started on ${date}.`,
  doseExpected: (amount: string) => `The schedule expected ${amount}.`,
  done: 'Done for now',
};

const pl: typeof en = {
  title: 'Czeka na ciebie',
  nothing: 'Na razie nic tu na ciebie nie czeka. Rozgość się.',
  choose: 'Wybierz, co chcesz.',
  letter: 'List, który możesz przeczytać',
  letterOpened: (date) => `Otworzył się ${date}.`,
  // Under an adopted name, “jego” would read as “his”.
  milestoneDay: (date) => `Ten dzień przypadł ${date}.`,
  eraSince: (date) => `Era, w której jesteś, otwarta od ${date}.`,
  era: 'Era, w której jesteś.',
  wearStarted: (date) => `Zaczęła się ${date}.`,
  doseExpected: (amount) => `Harmonogram przewidywał ${amount}.`,
  done: 'Na razie tyle',
};

export const texts = LOCALE === 'pl' ? pl : en;
