const en = { title: 'Today' };
const pl: typeof en = { title: 'Dzisiaj' };

export const texts = LOCALE === 'pl' ? pl : en;
