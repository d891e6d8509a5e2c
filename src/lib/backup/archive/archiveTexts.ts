/** What is said wherever a backup is written, checked or brought in. */
import { msgAppName } from '#lib/messages/sharedMessages.ts';

/**
 * The inner keys are failure codes and the values are what the person reads, so a code can be
 * looked up directly and must be renamed together with whatever produces it. Import and check
 * carry the same seven codes on purpose: each import sentence also says that nothing was imported
 * or that the journal is as it was, while a check changes nothing and leaves that out. A new code
 * for reading archives therefore needs a sentence in both groups. The save group tells apart a
 * journal too large for one file, a full device and a full destination, because the way out
 * differs for each.
 */
const en = {
  backupPassword: 'Backup password',
  chooseBackupFile: 'Choose a backup file…',
  passwordItWasExportedWith: 'The password it was exported with',
  verifying: 'Verifying…',
  importing: 'Importing…',

  replaceQuestion: 'Replace this journal?',
  replaceText:
    "This permanently replaces this device's journal and portable settings with the backup's contents. Your access mode, recovery key and disguise settings stay unchanged.",
  replaceMyJournal: 'Replace my journal',

  pickFailures: {
    'pick-first': 'Pick a backup file first.',
    'password-needed': 'Type the password this backup was made with.',
    'no-password': 'This backup was made without a password. Clear the field, then try again.',
    'empty-file': 'This file has nothing in it. Nothing was imported.',
  },
  importFailures: {
    'wrong-password':
      'That password doesn’t unlock this file. Passwords are case-sensitive, so check and try again. Nothing was imported.',
    'newer-version':
      'This backup was made by a newer version of the app. Update first, then import it. Nothing was imported.',
    'not-an-archive': `This isn’t a backup file from ${msgAppName}. Nothing was imported.`,
    corrupt:
      'This file is damaged and can’t be read to the end. Nothing was imported; your journal is exactly as it was.',
    'no-space':
      'There isn’t enough free space for this backup. Your journal is exactly as it was. Free up some space, then try again.',
    locked:
      'The app locked before the import was done. Your journal is exactly as it was. Import again, and stay in the app until it’s done.',
    failed: 'The import couldn’t be finished. Your journal is exactly as it was.',
  },
  verifyFailures: {
    'wrong-password':
      'That password doesn’t unlock this file. Passwords are case-sensitive, so check and try again.',
    'newer-version':
      'This backup was made by a newer version of the app. Update first, then check it again.',
    'not-an-archive': `This isn’t a backup file from ${msgAppName}.`,
    corrupt: 'This file is damaged and can’t be read to the end.',
    'no-space':
      'There isn’t enough free space to check this backup. Free up some space, then try again.',
    locked: 'The app locked before the check was done. Check again.',
    failed: 'The check couldn’t be finished.',
  },
  saveFailures: {
    'too-large':
      'Your journal is too large for one backup file, so none was saved. Your journal is exactly as it was. Delete some videos or photos from it, then try again.',
    device: 'Not enough free space to prepare the export. Free some up, then try again.',
    destination:
      'The place you chose is full, so the export wasn’t saved. Free up some space there or choose another place.',
  },
};

/**
 * The annotation makes the English object the pattern: a key that is missing or misspelt here,
 * also inside a failure group, is a type error instead of an undefined text on screen. It works
 * because the English object isn't declared as const, so its values count as plain strings and
 * other wording fits. What the type can't check is the meaning, so a promise such as the journal
 * being unchanged has to be kept in step by hand. The app name stands after “aplikacji”, which
 * carries the case ending, so the name itself can be inserted uninflected.
 */
const pl: typeof en = {
  backupPassword: 'Hasło kopii',
  chooseBackupFile: 'Wybierz plik kopii zapasowej…',
  passwordItWasExportedWith: 'Hasło, z którym powstała ta kopia',
  verifying: 'Sprawdzanie…',
  importing: 'Importowanie…',

  replaceQuestion: 'Zastąpić ten dziennik?',
  replaceText:
    'Zawartość kopii na stałe zastąpi dziennik i przenośne ustawienia na tym urządzeniu. Sposób otwierania dziennika, klucz odzyskiwania i kamuflaż się nie zmienią.',
  replaceMyJournal: 'Zastąp mój dziennik',

  pickFailures: {
    'pick-first': 'Najpierw wybierz plik kopii zapasowej.',
    'password-needed': 'Wpisz hasło, z którym powstała ta kopia.',
    'no-password': 'Ta kopia powstała bez hasła. Wyczyść pole hasła i spróbuj ponownie.',
    'empty-file': 'Ten plik jest pusty. Nic nie zaimportowano.',
  },
  importFailures: {
    'wrong-password':
      'To hasło nie otwiera tego pliku. Wielkość liter ma znaczenie: sprawdź i spróbuj ponownie. Nic nie zaimportowano.',
    'newer-version':
      'Ta kopia pochodzi z nowszej wersji aplikacji. Najpierw zaktualizuj aplikację, potem zaimportuj kopię. Nic nie zaimportowano.',
    'not-an-archive': `To nie jest kopia zapasowa z aplikacji ${msgAppName}. Nic nie zaimportowano.`,
    corrupt:
      'Ten plik jest uszkodzony i nie da się go odczytać do końca. Nic nie zaimportowano, a dziennik jest dokładnie taki jak przedtem.',
    'no-space':
      'Brakuje wolnego miejsca na tę kopię. Dziennik jest dokładnie taki jak przedtem. Zwolnij trochę miejsca i spróbuj ponownie.',
    locked:
      'Blokada aplikacji przerwała import. Dziennik jest dokładnie taki jak przedtem. Zaimportuj jeszcze raz i nie wychodź z aplikacji, dopóki import się nie skończy.',
    failed: 'Nie udało się dokończyć importu. Dziennik jest dokładnie taki jak przedtem.',
  },
  verifyFailures: {
    'wrong-password':
      'To hasło nie otwiera tego pliku. Wielkość liter ma znaczenie: sprawdź i spróbuj ponownie.',
    'newer-version':
      'Ta kopia pochodzi z nowszej wersji aplikacji. Najpierw zaktualizuj aplikację, potem sprawdź kopię jeszcze raz.',
    'not-an-archive': `To nie jest kopia zapasowa z aplikacji ${msgAppName}.`,
    corrupt: 'Ten plik jest uszkodzony i nie da się go odczytać do końca.',
    'no-space':
      'Brakuje wolnego miejsca, żeby sprawdzić tę kopię. Zwolnij trochę miejsca i spróbuj ponownie.',
    locked: 'Blokada aplikacji przerwała sprawdzanie. Sprawdź jeszcze raz.',
    failed: 'Nie udało się dokończyć sprawdzania.',
  },
  saveFailures: {
    'too-large':
      'Dziennik nie mieści się w jednym pliku kopii, więc kopia nie powstała. Dziennik jest dokładnie taki jak przedtem. Usuń z niego część nagrań wideo lub zdjęć i spróbuj ponownie.',
    device:
      'Za mało wolnego miejsca, żeby przygotować eksport. Zwolnij trochę miejsca i spróbuj ponownie.',
    destination:
      'W wybranym miejscu nie ma już wolnej przestrzeni, więc eksport się nie zapisał. Zwolnij tam trochę miejsca albo wybierz inne.',
  },
};

/**
 * The choice is made once, when the module is first evaluated, and whoever imports this gets a
 * plain object. A later change of language would not reach it without loading the module again.
 * Only the exact value 'pl' selects Polish; with anything else, such as 'en' or 'pl-PL', the texts
 * are English, so there is no case without texts. Both objects have the same type, so callers can
 * read any key without asking which language is in use. A third language would need its own object
 * of that type and a further branch here.
 */
export const archiveTexts = LOCALE === 'pl' ? pl : en;
