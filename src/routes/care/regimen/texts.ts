const en = {
  noneYet: 'No regimen logged yet',
  addFirst: 'Add a current or past regimen episode.',
  enterYourOwn: 'Enter your own',
  current: 'Current',
  notHrt: 'Not HRT',
  hidden: 'Hidden',
  showAgain: (drug: string) => `Show ${drug} again`,
};

const pl: typeof en = {
  noneYet: 'Nie ma jeszcze żadnej kuracji',
  addFirst: 'Dodaj obecną albo dawną kurację.',
  enterYourOwn: 'Wpisz własną',
  current: 'Obecna',
  notHrt: 'Nie HRT',
  hidden: 'Ukryte',
  showAgain: (drug) => `Przywróć: ${drug}`,
};

export const texts = LOCALE === 'pl' ? pl : en;
