/**
 * Holds the English and Polish wording shared by the rows and sheets of the settings screen, and
 * exports the set that fits LOCALE. Section headings, row states and hints are plain strings; two
 * functions fill in a group name or the state of the reminders. The browser test of the screen
 * looks for the English wording, such as “None ticked”, so changing it here means changing it
 * there.
 */
const en = {
  appearance: 'Appearance',
  theme: 'Theme',
  language: 'Language',
  /** Follow the device. */
  system: 'System',
  light: 'Light',
  dark: 'Dark',
  appIcon: 'App icon',
  square: 'Square',
  round: 'Round',
  moodColours: 'Mood colours',
  moodPreset: { amber: 'Amber', teal: 'Teal', plum: 'Plum', moss: 'Moss' },
  accessibility: 'Accessibility',
  largerText: 'Larger text',
  clearerText: 'Clearer text and borders',
  reduceMotion: 'Reduce motion',
  reduceMotionHint: 'even when the system allows animation',
  /** Under a row: none of its choices is on. */
  off: 'Off',

  tracking: 'Tracking',
  genderScales: 'Gender scales',
  noneTicked: 'None ticked',
  untickingKeeps: 'Unticking keeps past values.',
  tagGroups: 'Tag groups',
  // Names the switch after its group: “Emotions” becomes “Emotions group”.
  groupSwitch: (group: string) => `${group} group`,
  featuresToShow: 'Features to show',
  hidingKeeps: 'Turning a feature off hides it. Nothing you wrote in it is deleted.',
  cycleFollowsRegimen: 'On by itself during a testosterone regimen.',

  remindersAndPrompts: 'Reminders & prompts',
  // With 3 and true this gives “3 active · daily check-in on”. The number is shown as it comes, so
  // 0 reads “0 active”.
  remindersState: (active: number, hasCheckIn: boolean) =>
    `${active} active · daily check-in ${hasCheckIn ? 'on' : 'off'}`,
  yourLists: 'Your lists',

  privacyAndData: 'Privacy & data',
  disguisedAsNotes: 'Disguised as “Notes”',
  notDisguised: 'Off',
  deleteEverything: 'Delete everything',
  startingOver:
    'Starting over permanently deletes every entry, photo and setting on this device and returns to initial setup. You can then restore a saved backup using its own password.',

  supportMyWork: 'Support my work',
  about: 'About',
  version: 'version',
  guide: 'Guide',
  website: 'Website',
  privacyPolicy: 'Privacy policy',
  sourceCode: 'Source code',
};
/**
 * Follows the shape of en, including the four names inside moodPreset. Keys with the same English
 * text can't be merged: off and notDisguised both say “Off”, but Polish needs “Wyłączone” for one
 * and “Wyłączony” for the other.
 */
const pl: typeof en = {
  appearance: 'Wygląd',
  theme: 'Motyw',
  language: 'Język',
  system: 'System',
  light: 'Jasny',
  dark: 'Ciemny',
  appIcon: 'Ikona aplikacji',
  square: 'Kwadratowa',
  round: 'Okrągła',
  moodColours: 'Kolory nastrojów',
  moodPreset: { amber: 'Bursztyn', teal: 'Morski', plum: 'Śliwka', moss: 'Mech' },
  accessibility: 'Dostępność',
  largerText: 'Większy tekst',
  clearerText: 'Wyraźniejszy tekst i krawędzie',
  reduceMotion: 'Mniej ruchu',
  reduceMotionHint: 'nawet gdy system pozwala na animacje',
  off: 'Wyłączone',

  tracking: 'Śledzenie',
  genderScales: 'Skale genderowe',
  noneTicked: 'Brak zaznaczonych',
  untickingKeeps: 'Odznaczenie nie usuwa dotychczasowych wartości.',
  tagGroups: 'Grupy tagów',
  groupSwitch: (group) => `Grupa ${group}`,
  featuresToShow: 'Widoczne funkcje',
  hidingKeeps: 'Wyłączenie funkcji tylko ją ukrywa. Nic, co w niej jest, nie zostanie usunięte.',
  cycleFollowsRegimen: 'Włącza się samo w czasie kuracji testosteronem.',

  remindersAndPrompts: 'Przypomnienia i podpowiedzi',
  // With the number after a colon, the words needn't change with it, as Polish would otherwise ask
  // for: 1 and 5 both follow “Aktywne:”.
  remindersState: (active, hasCheckIn) =>
    `Aktywne: ${active} · codzienny check-in ${hasCheckIn ? 'wł.' : 'wył.'}`,
  yourLists: 'Twoje listy',

  privacyAndData: 'Prywatność i dane',
  disguisedAsNotes: 'Kamuflaż jako „Notatki”',
  notDisguised: 'Wyłączony',
  deleteEverything: 'Usuń wszystko',
  startingOver:
    'Rozpoczęcie od nowa trwale usuwa z tego urządzenia wszystkie wpisy, zdjęcia i ustawienia i wraca do pierwszej konfiguracji. Potem możesz przywrócić kopię zapasową, podając jej hasło.',

  supportMyWork: 'Wesprzyj moją pracę',
  about: 'O aplikacji',
  version: 'wersja',
  guide: 'Przewodnik',
  website: 'Strona internetowa',
  privacyPolicy: 'Polityka prywatności',
  sourceCode: 'Kod źródłowy',
};

/**
 * Decided once at load, so code that copies these strings into lists, as the settings sections do,
 * keeps that language.
 */
export const texts = LOCALE === 'pl' ? pl : en;
