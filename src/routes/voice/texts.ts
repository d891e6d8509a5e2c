const en = {
  tabs: { record: 'Benchmark', practise: 'Practise', compare: 'Compare' },
  savedAsEntries: 'Recordings are saved as journal entries.',
};

const pl: typeof en = {
  tabs: { record: 'Próbka', practise: 'Ćwicz', compare: 'Porównaj' },
  savedAsEntries: 'Nagrania zapisują się jako wpisy w dzienniku.',
};

export const texts = LOCALE === 'pl' ? pl : en;
