/**
 * Words the title of the More screen and its link into the journal search, in Polish or English by
 * LOCALE.
 */
const en = {
  title: 'Health, body, transition steps, support and media',
  searchJournal: (query: string) => `Search your journal for “${query}”`,
};
const pl: typeof en = {
  title: 'Zdrowie, ciało, kroki tranzycji, wsparcie i media',
  searchJournal: (query) => `Szukaj w dzienniku: „${query}”`,
};

export const texts = LOCALE === 'pl' ? pl : en;
