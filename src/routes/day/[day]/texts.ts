/*
 * Holds the day screen's own wording in English and Polish and exports the set for the current
 * locale. The Polish object is typed by the English one, so neither can lack a text that the other
 * has.
 */
import { countEntries } from '#lib/messages/entryCount.ts';

const en = {
  // The counted noun comes from `countEntries`, so this text only adds the words after it and
  // needs no plural forms of its own.
  entriesThisDay: (count: number) => `${countEntries(count)} this day`,
  alsoThisDay: 'Also this day',
  nothingComingUp: 'Nothing coming up',
  nothingLogged: 'Nothing logged this day',
  addEntry: 'Add an entry for this day',
  addAnotherEntry: 'Add another entry for this day',
  startEra: 'Start an era here',

  referred: 'Referred',
  firstNoticed: 'First noticed',
  stillRunning: 'Still running',
  recoveryPhotos: 'Recovery photos',
  document: 'Document',
};
const pl: typeof en = {
  entriesThisDay: (count) => `${countEntries(count)} tego dnia`,
  alsoThisDay: 'Także tego dnia',
  nothingComingUp: 'Nic w planach',
  nothingLogged: 'Nic nie zapisano tego dnia',
  addEntry: 'Dodaj wpis z tego dnia',
  addAnotherEntry: 'Dodaj kolejny wpis z tego dnia',
  startEra: 'Zacznij tu erę',

  referred: 'Skierowanie',
  firstNoticed: 'Zauważone po raz pierwszy',
  stillRunning: 'Wciąż trwa',
  recoveryPhotos: 'Zdjęcia z rekonwalescencji',
  document: 'Dokument',
};

export const texts = LOCALE === 'pl' ? pl : en;
