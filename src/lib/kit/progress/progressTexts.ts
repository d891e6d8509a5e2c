const en = {
  percent: (percent: number) => `${percent}%`,
  stop: 'Stop',
  stopping: 'Stopping…',
};
const pl: typeof en = {
  percent: (percent) => `${percent}%`,
  stop: 'Przerwij',
  stopping: 'Przerywanie…',
};

export const progressTexts = LOCALE === 'pl' ? pl : en;
