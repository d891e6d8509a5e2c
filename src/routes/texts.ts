const en = {
  notFound: 'Nothing here',
  notFoundBody: 'There is no page at this address.',
  failed: 'Something went wrong',
  failedBody: 'This screen could not be shown.',
  goToToday: 'Go to Today',
};
const pl: typeof en = {
  notFound: 'Nic tu nie ma',
  notFoundBody: 'Pod tym adresem nie ma żadnej strony.',
  failed: 'Coś poszło nie tak',
  failedBody: 'Nie udało się pokazać tego ekranu.',
  goToToday: 'Przejdź do ekranu Dzisiaj',
};

export const texts = LOCALE === 'pl' ? pl : en;
