const en = {
  tabs: { record: 'Benchmark', practise: 'Practise', compare: 'Compare' },
  staysInJournal: 'What you save here stays in your journal.',
};

const pl: typeof en = {
  tabs: { record: 'Próbka', practise: 'Ćwicz', compare: 'Porównaj' },
  staysInJournal: 'To, co tu zapiszesz, zostaje w dzienniku.',
};

export const texts = LOCALE === 'pl' ? pl : en;
