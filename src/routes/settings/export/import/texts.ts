import { plural } from '#lib/messages/plural.ts';

const en = {
  import: 'Import',
  backupFile: 'Backup file',
  howToImport: 'How to import',
  modes: {
    merge: {
      title: 'Merge into current',
      text: 'Adds what is missing. Anything changed on both devices keeps only the later version. Settings stay as they are.',
    },
    replace: {
      title: 'Replace this journal',
      text: "Deletes this journal and puts the backup's in its place.",
    },
  },
  importBackup: 'Import backup',
  verifyBackup: 'Verify backup',
  copyingFiles: 'Copying photos and recordings…',
  writingJournal: 'Writing your journal…',
  checkingFiles: 'Checking every photo and recording…',
  replaced: 'Journal replaced with the backup.',
  stayHere: 'Stay in the app until this is done: leaving can end the import.',
  merged: 'Backup merged.',
  leftDeleted: (count: number) =>
    `${count} deleted ${plural(count, { one: 'record stays', other: 'records stay' })} deleted.`,
  readable: 'The backup is readable. Your journal is unchanged.',
};

const pl: typeof en = {
  import: 'Import',
  backupFile: 'Plik kopii zapasowej',
  howToImport: 'Sposób importu',
  modes: {
    merge: {
      title: 'Dołącz do tego dziennika',
      text: 'Dodaje to, czego brakuje. Jeśli coś zmieniono na obu urządzeniach, zostaje tylko późniejsza wersja. Ustawienia się nie zmieniają.',
    },
    replace: {
      title: 'Zastąp ten dziennik',
      text: 'Usuwa ten dziennik i wstawia na jego miejsce dziennik z kopii.',
    },
  },
  importBackup: 'Importuj kopię',
  verifyBackup: 'Sprawdź kopię',
  copyingFiles: 'Kopiowanie zdjęć i nagrań…',
  writingJournal: 'Zapisywanie dziennika…',
  checkingFiles: 'Sprawdzanie każdego zdjęcia i nagrania…',
  replaced: 'Zastąpiono dziennik kopią zapasową.',
  stayHere: 'Nie wychodź z aplikacji, dopóki to trwa: wyjście może przerwać import.',
  merged: 'Dołączono kopię zapasową.',
  leftDeleted: (count) =>
    `${count} ${plural(count, { one: 'usunięty zapis nie wrócił', few: 'usunięte zapisy nie wróciły', other: 'usuniętych zapisów nie wróciło' })}.`,
  readable: 'Kopię da się odczytać. Dziennik się nie zmienił.',
};

export const texts = LOCALE === 'pl' ? pl : en;
