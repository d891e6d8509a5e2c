/**
 * Holds the wording of the cycle events page in English and Polish and exports the set that fits
 * LOCALE, with English for any locale but Polish. The Polish object is typed after the English
 * one, so both need the same entries.
 */
const en = {
  noPredictions: 'No predictions.',
  log: 'Log a cycle event',
  whatToLog: 'Log bleeding, spotting or a month with neither.',
  history: 'Cycle history',
  regimenEpisode: 'Regimen episode',

  newEvent: 'New cycle event',
  editEvent: 'Edit cycle event',
  deleteEvent: 'Delete cycle event',
  deleteQuestion: (kind: string, date: string) => `Delete the ${kind} entry from ${date}?`,
};

const pl: typeof en = {
  noPredictions: 'Bez prognoz.',
  log: 'Zapisz zdarzenie cyklu',
  whatToLog: 'Zapisz krwawienie, plamienie albo miesiąc bez nich.',
  history: 'Historia cyklu',
  regimenEpisode: 'Kuracja',

  newEvent: 'Nowe zdarzenie cyklu',
  editEvent: 'Edytuj zdarzenie cyklu',
  deleteEvent: 'Usuń zdarzenie cyklu',
  deleteQuestion: (kind, date) => `Usunąć zapis „${kind}” z dnia ${date}?`,
};

export const texts = LOCALE === 'pl' ? pl : en;
