/** What is said about bringing in the other diary, and what was brought in before. */
import { plural } from '#lib/messages/plural.ts';
import type { LeftBehind } from '#lib/data/archive/daylio/backupImport.ts';

/**
 * The English texts also set the shape that the Polish ones must have. The `satisfies` on
 * leftBehind makes a kind without a text a type error, and describeBackup looks its labels up
 * there by kind. The keys of `sources` are the same two words that DaylioRun puts into `handle`,
 * so renaming one means renaming the other.
 */
const en = {
  importFromDaylio: 'Import from Daylio',
  whatIsTaken: 'CSV export or .daylio backup',
  daylioFile: 'Daylio file',
  chooseFile: 'Choose a .csv or .daylio file…',
  reading: 'Reading the file…',

  csvHasEntriesOnly:
    'A CSV has entries only. For milestones, photos and voice notes, export a backup (.daylio) in Daylio and import that instead.',
  // Only a notice: describeBackup shows it above the sections and still offers the import.
  unexpectedVersion: (version: number) =>
    `Unrecognised Daylio backup version: ${version}. Check the preview for anything left out.`,
  entriesToAdd: 'Entries to add',
  activitiesToTags: 'Activities to tags',
  // For the CSV preview, where new tags are said to go into “Imported”. With 5 matched and 2 new
  // it reads "5 matched · 2 new in “Imported”". The backup preview uses matchedAndNew, which names
  // no such place.
  matchedAndNewInImported: (matched: number, added: number) =>
    `${matched} matched · ${added} new in “Imported”`,
  notes: 'Notes',
  kept: 'kept',
  moodMapping: 'Mood mapping',
  notMapped: 'not mapped',
  noMoodsInFile: 'No moods in this file.',

  arriving: 'Arriving',
  entries: 'Entries',
  milestones: 'Milestones',
  tags: 'Tags',
  // describeBackup shows this only when at least one tag is new, so `added` is 1 or more there.
  matchedAndNew: (matched: number, added: number) => `${matched} matched · ${added} new`,
  scales: 'Scales',
  attachments: 'Photos and voice notes',
  nothingNewInBackup: 'Everything in this backup is already here.',
  nothingNewInCsv: 'Everything in this CSV is already here.',
  noEntriesInCsv: 'This CSV has no entries.',
  moods: 'Moods',
  noPosition: 'no position',
  noMoodsInBackup: 'This backup has no moods.',
  leftBehindTitle: 'Left behind',
  leftBehind: {
    goals: 'Goals',
    statistics: 'Daylio’s own statistics',
    achievements: 'Achievements',
    preferences: 'Daylio’s settings',
    reminders: 'Daylio’s reminders',
    templates: 'Writing templates',
    icons: 'Mood and tag icons',
    anniversaries: 'Yearly repeats on milestones',
    scales: 'Scales this app can’t read',
    assets: 'Attachments missing from the file',
    unnamed: 'Records with no name of their own',
    days: 'Records from before 1970',
  } satisfies Record<LeftBehind['kind'], string>,
  addsOnly: 'Adds new data without changing existing entries.',

  // The number stands inside a sentence here, so the noun must agree with it: 1 gives "Import 1
  // entry" and 3 gives "Import 3 entries". describeCsv asks for this text only when the count is
  // above 0.
  importEntries: (count: number) =>
    `Import ${count} ${plural(count, { one: 'entry', other: 'entries' })}`,
  importWhatIsListed: 'Import what’s listed',
  importing: 'Importing…',
  importingEntries: 'Importing entries…',
  importingFiles: 'Importing photos and recordings…',
  writingJournal: 'Writing your journal…',
  // The numbers follow a colon, so no plural forms are needed: "Entries: 1" reads as well as
  // "Entries: 12". The counts come from the commit or, if its answer was lost, from the log of
  // imports.
  csvImported: (entries: number, tags: number) =>
    `Imported. Entries: ${entries}, new tags: ${tags}.`,
  // Photos and voice notes arrive as one number, just as the preview adds photoCount and
  // audioCount into one row.
  backupImported: (entries: number, milestones: number, attachments: number) =>
    `Imported. Entries: ${entries}, milestones: ${milestones}, photos and voice notes: ${attachments}.`,

  emptyFile: 'This file has nothing in it.',
  overOneGigabyte: 'This file is over 1 GB.',
  csvTooLarge: 'This CSV is too large to import. Nothing has been imported.',
  backupTooLarge: 'This Daylio backup is too large to open. Nothing has been imported.',
  fromIphone:
    'This backup came from Daylio on iPhone. Only Android backups can be read. Nothing has been imported.',
  unreadable:
    'This file couldn’t be read as a Daylio export or backup. If it’s on a cloud drive, save it to this device first. Nothing has been imported.',
  unreadableBackup:
    'This file couldn’t be read as a Daylio backup. If it’s on a cloud drive, save it to this device first. Nothing has been imported.',
  // Takes labels already joined with commas. They are quoted as the file has them, so that the
  // person can find them in Daylio.
  unmappedLabels: (labels: string) =>
    `These mood labels aren’t mapped: ${labels}. Nothing has been imported. Rename them in Daylio to a default English or Polish mood, export again, and retry.`,
  // Takes joined names too, with namelessMood standing in where a mood has none.
  moodsWithoutPosition: (names: string) =>
    `These moods have no position on the scale: ${names}. Nothing has been imported.`,
  namelessMood: 'a mood with no name of its own',
  // The day comes in already formatted by formatDayFull. It is the only pointer to the photo, and
  // the text asks the person to delete it, so describeFailure uses this only when the fault lies
  // in the file.
  unreadablePhoto: (day: string) =>
    `The photo from ${day} can’t be read. Nothing has been imported. Remove it in Daylio, export again, and retry.`,
  picturesScrambled:
    'To hide who you are, your browser scrambles pictures, so nothing has been imported. Allow this site to read canvas data, then import again.',
  couldNotFinish: 'The Daylio import couldn’t be finished.',

  importHistory: 'Import history',
  sources: { daylio: 'Daylio', 'daylio-backup': 'Daylio backup' },
  nothingNew: 'nothing new',
  counts: {
    // Number and noun without a sentence around them: 0 gives "0 entries", 1 gives "1 entry".
    entries: (count: number) => `${count} ${plural(count, { one: 'entry', other: 'entries' })}`,
    tags: (count: number) => `${count} ${plural(count, { one: 'tag', other: 'tags' })}`,
    milestones: (count: number) =>
      `${count} ${plural(count, { one: 'milestone', other: 'milestones' })}`,
    attachments: (count: number) =>
      `${count} ${plural(count, { one: 'photo or voice note', other: 'photos and voice notes' })}`,
  },
};

/**
 * Typed as the English object, so a key that is absent or extra here is a type error, and the
 * parameters below get their types without being annotated.
 */
const pl: typeof en = {
  importFromDaylio: 'Import z Daylio',
  whatIsTaken: 'Eksport CSV albo kopia .daylio',
  daylioFile: 'Plik z Daylio',
  chooseFile: 'Wybierz plik .csv lub .daylio…',
  reading: 'Odczytywanie pliku…',

  csvHasEntriesOnly:
    'W pliku CSV są tylko wpisy. Jeśli chcesz przenieść też kamienie milowe, zdjęcia i notatki głosowe, zapisz w Daylio kopię zapasową (.daylio) i zaimportuj ją zamiast tego pliku.',
  unexpectedVersion: (version) =>
    `Nieznana wersja kopii z Daylio: ${version}. Sprawdź w podglądzie, czy niczego nie brakuje.`,
  entriesToAdd: 'Wpisy do dodania',
  activitiesToTags: 'Aktywności jako tagi',
  // The number comes after the noun, which spares the declension: "dopasowane: 5 · nowe w
  // „Zaimportowane”: 2" is right for any count.
  matchedAndNewInImported: (matched, added) =>
    `dopasowane: ${matched} · nowe w „Zaimportowane”: ${added}`,
  notes: 'Notatki',
  kept: 'zostają',
  moodMapping: 'Dopasowanie nastrojów',
  notMapped: 'bez dopasowania',
  noMoodsInFile: 'W tym pliku nie ma nastrojów.',

  arriving: 'Do dodania',
  entries: 'Wpisy',
  milestones: 'Kamienie milowe',
  tags: 'Tagi',
  matchedAndNew: (matched, added) => `dopasowane: ${matched} · nowe: ${added}`,
  scales: 'Skale',
  attachments: 'Zdjęcia i notatki głosowe',
  nothingNewInBackup: 'Wszystko z tej kopii już tu jest.',
  nothingNewInCsv: 'Wszystko z tego pliku CSV już tu jest.',
  noEntriesInCsv: 'W tym pliku CSV nie ma żadnych wpisów.',
  moods: 'Nastroje',
  noPosition: 'bez miejsca na skali',
  noMoodsInBackup: 'W tej kopii nie ma nastrojów.',
  leftBehindTitle: 'Tego nie da się przenieść',
  leftBehind: {
    goals: 'Cele',
    statistics: 'Statystyki z Daylio',
    achievements: 'Osiągnięcia',
    preferences: 'Ustawienia Daylio',
    reminders: 'Przypomnienia z Daylio',
    templates: 'Szablony notatek',
    icons: 'Ikony nastrojów i tagów',
    anniversaries: 'Coroczne powtórzenia kamieni milowych',
    scales: 'Skale, których ta aplikacja nie odczyta',
    assets: 'Załączniki, których brakuje w pliku',
    unnamed: 'Zapisy bez własnej nazwy',
    days: 'Zapisy sprzed 1970 roku',
  },
  addsOnly: 'Dodaje nowe dane i nie zmienia istniejących wpisów.',

  // Polish has three forms for whole numbers: 1 wpis, 3 wpisy, 5 wpisów. The last digits decide,
  // with an exception for the teens, so 22 takes "wpisy" but 12 takes "wpisów", as does 0. `other`
  // is the form for fractions. The verb takes the accusative, which for this noun looks the same
  // as the forms in counts.
  importEntries: (count) =>
    `Importuj ${count} ${plural(count, { one: 'wpis', few: 'wpisy', many: 'wpisów', other: 'wpisu' })}`,
  importWhatIsListed: 'Importuj to, co na liście',
  importing: 'Importowanie…',
  importingEntries: 'Importowanie wpisów…',
  importingFiles: 'Importowanie zdjęć i nagrań…',
  writingJournal: 'Zapisywanie dziennika…',
  // Built with colons like the English text, so none of the four plural forms is needed.
  csvImported: (entries, tags) => `Zaimportowano. Wpisy: ${entries}, nowe tagi: ${tags}.`,
  backupImported: (entries, milestones, attachments) =>
    `Zaimportowano. Wpisy: ${entries}, kamienie milowe: ${milestones}, zdjęcia i notatki głosowe: ${attachments}.`,

  emptyFile: 'Ten plik jest pusty.',
  overOneGigabyte: 'Ten plik jest za duży (max 1 GB).',
  csvTooLarge: 'Ten plik CSV jest za duży, żeby go zaimportować. Nic nie zaimportowano.',
  backupTooLarge: 'Ta kopia z Daylio jest za duża, żeby ją otworzyć. Nic nie zaimportowano.',
  fromIphone:
    'Ta kopia pochodzi z Daylio na iPhonie. Da się odczytać tylko kopie z Androida. Nic nie zaimportowano.',
  unreadable:
    'Nie udało się odczytać tego pliku jako eksportu ani kopii z Daylio. Jeśli jest na dysku w chmurze, najpierw zapisz go na tym urządzeniu. Nic nie zaimportowano.',
  unreadableBackup:
    'Nie udało się odczytać tego pliku jako kopii z Daylio. Jeśli jest na dysku w chmurze, najpierw zapisz go na tym urządzeniu. Nic nie zaimportowano.',
  // The advice names Polish and English default names alike, as the English text does; a change to
  // one has to be made in both.
  unmappedLabels: (labels) =>
    `Te nastroje nie mają dopasowania: ${labels}. Nic nie zaimportowano. Zmień w Daylio ich nazwy na domyślne, polskie lub angielskie, wyeksportuj plik jeszcze raz i spróbuj ponownie.`,
  moodsWithoutPosition: (names) =>
    `Te nastroje nie mają miejsca na skali: ${names}. Nic nie zaimportowano.`,
  namelessMood: 'nastrój bez własnej nazwy',
  // The day stands after "z dnia", so the sentence around it needs no change whatever the date.
  unreadablePhoto: (day) =>
    `Nie da się odczytać zdjęcia z dnia ${day}. Nic nie zaimportowano. Usuń je w Daylio, wyeksportuj kopię jeszcze raz i spróbuj ponownie.`,
  picturesScrambled:
    'Przeglądarka chroni prywatność i zniekształca obrazy, więc nic nie zaimportowano. Zezwól tej stronie na odczyt danych canvas i zaimportuj jeszcze raz.',
  couldNotFinish: 'Nie udało się dokończyć importu z Daylio.',

  importHistory: 'Historia importów',
  sources: { daylio: 'Daylio', 'daylio-backup': 'Kopia z Daylio' },
  nothingNew: 'nic nowego',
  counts: {
    entries: (count) =>
      `${count} ${plural(count, { one: 'wpis', few: 'wpisy', many: 'wpisów', other: 'wpisu' })}`,
    // The same split as for entries: 1 tag, 2 tagi, 5 tagów, 12 tagów, 22 tagi.
    tags: (count) =>
      `${count} ${plural(count, { one: 'tag', few: 'tagi', many: 'tagów', other: 'tagu' })}`,
    // Noun and adjective decline together, so each form spells out both words: 1 kamień milowy, 4
    // kamienie milowe, 14 kamieni milowych.
    milestones: (count) =>
      `${count} ${plural(count, { one: 'kamień milowy', few: 'kamienie milowe', many: 'kamieni milowych', other: 'kamienia milowego' })}`,
    // The conjunction changes along with the nouns: "lub" for one, since it is either a photo or a
    // voice note, and "i" for 2 or more.
    attachments: (count) =>
      `${count} ${plural(count, { one: 'zdjęcie lub notatka głosowa', few: 'zdjęcia i notatki głosowe', many: 'zdjęć i notatek głosowych', other: 'zdjęcia lub notatki głosowej' })}`,
  },
};

/**
 * Chosen once, when the module is first evaluated, so text already in use doesn't follow a later
 * change of language. A locale other than 'pl' gets English.
 */
export const texts = LOCALE === 'pl' ? pl : en;
