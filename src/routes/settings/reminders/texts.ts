/*
 * Holds the English and Polish wording for the reminder screens and exports one of the two sets.
 * The English object sets the shape and the Polish one is typed after it, so both offer the same
 * keys and parameters. Most entries are fixed strings; the functions put ready-made text, such as
 * a title or a formatted date, into a sentence. No date is formatted and no schedule worked out
 * here, and only the wording of day counts is fetched from kitMessages. The choice between the
 * sets falls once, when the module loads.
 */
import { kitMessages } from '#lib/kit/texts/kitMessages.ts';

/**
 * Not declared as const, so each plain entry has the type string and the Polish text may differ.
 * Adding a key here fails type checking until pl has it too.
 */
const en = {
  add: 'Add a reminder',

  checkInHint: 'Skipped if you already have an entry today',
  pauseUntil: 'Pause check-in until',
  notPaused: 'Not paused',
  // Both arguments go in as they come: '3 May' and '09:00' give “Back on 3 May at 09:00.” The full
  // stop belongs to the text, so it must not be added again.
  backOn: (date: string, time: string) => `Back on ${date} at ${time}.`,

  unknownPermissions:
    'If notifications or exact alarms are off, reminders may not appear or may be late.',
  copyUnprotected: 'Old reminders could not be locked',
  copyUnprotectedText:
    'A copy from an earlier version is still stored unprotected on this phone. Reminders are paused until it is locked or erased.',
  eraseInstead: 'Erase the old copy instead',
  eraseInsteadText: 'Your reminders stay in the journal and are set again once the copy is gone.',
  eraseCopy: 'Erase old copy',
  notificationsOff: 'Notifications are off',
  mayBeLate: 'Reminders may be late',
  mayBeLateText:
    'Exact alarms are off, so Android can deliver a reminder later than the time you set. Turning them off also cancels reminders already set, until the app next opens or the phone restarts.',
  allowExactAlarms: 'Allow exact alarms',
  switchedOff: 'Reminders are switched off',
  switchedOffText: 'None of these appear until you switch them back on.',
  openNotices: 'Open Notices and notifications',
  batterySavers: 'Reminders and battery savers',
  batterySaversText:
    "If reminders stop arriving, allow the app to run in the background in your phone's battery settings.",
  openBatterySettings: 'Open battery settings',

  enable: (title: string) => `Enable ${title}`,
  everyDay: 'Every day',
  // countDays supplies the number together with its noun, and this only puts a word in front.
  // Nothing here turns an interval of 1 into everyDay; that choice stays with the code that picks
  // the text.
  everyNDays: (days: number) => `Every ${kitMessages.countDays(days)}`,
  once: 'Once',
  tomorrow: 'Tomorrow',
  // The argument lands in the middle of the phrase, so it has to read well after “Passed”, without
  // a capital of its own.
  passed: (when: string) => `Passed ${when}`,

  newReminder: 'New reminder',
  editReminder: 'Edit reminder',
  gone: 'This reminder is gone',
  backToReminders: 'Back to reminders',
  namePlaceholder: 'e.g. Estradiol patch',
  repeats: 'Repeats',
  daily: 'Daily',
  next: (when: string) => `Next in schedule: ${when}`,
  inQuietHours: "That is in your quiet hours, when the phone won't remind you.",
  medication: 'Medication',
  medicationHint: 'Pick one and the notification opens its dose log, with Taken and Skip on it.',
  rescheduled: 'Reminders are rescheduled when the phone restarts.',
  permissionsAndBattery: 'Reminder permissions and battery settings',
  save: 'Save reminder',
  untitled: 'Reminder',
  deleteReminder: 'Delete reminder',
  deleteQuestion: (title: string) => `Delete “${title}”?`,
};

/**
 * The type makes a missing or misspelt key an error and also types the parameters below, which is
 * why they carry no annotations. Two keys may share one translation: everyDay and daily are both
 * “Codziennie”.
 */
const pl: typeof en = {
  add: 'Dodaj przypomnienie',

  checkInHint: 'Bez pytania, jeśli dzisiaj jest już wpis',
  pauseUntil: 'Przerwa w check-inie do',
  notPaused: 'Bez przerwy',
  backOn: (date, time) => `Wróci ${date} o ${time}.`,

  unknownPermissions:
    'Jeśli powiadomienia lub dokładne alarmy są wyłączone, przypomnienia mogą się nie pojawić albo przyjść później.',
  copyUnprotected: 'Nie udało się zabezpieczyć starych przypomnień',
  copyUnprotectedText:
    'Na tym telefonie jest jeszcze niezabezpieczona kopia z wcześniejszej wersji. Przypomnienia nie przychodzą, dopóki nie zostanie zabezpieczona lub usunięta.',
  eraseInstead: 'Możesz też usunąć starą kopię',
  eraseInsteadText: 'Przypomnienia zostaną w dzienniku i ustawią się od nowa, gdy kopia zniknie.',
  eraseCopy: 'Usuń starą kopię',
  notificationsOff: 'Powiadomienia są wyłączone',
  mayBeLate: 'Przypomnienia mogą się spóźniać',
  mayBeLateText:
    'Dokładne alarmy są wyłączone, więc Android może pokazać przypomnienie później, niż ustawiono. Ich wyłączenie kasuje też ustawione już przypomnienia – do następnego otwarcia aplikacji albo ponownego uruchomienia telefonu.',
  allowExactAlarms: 'Zezwól na dokładne alarmy',
  switchedOff: 'Przypomnienia są wyłączone',
  switchedOffText: 'Żadne z nich się nie pojawi, dopóki znowu ich nie włączysz.',
  openNotices: 'Otwórz Komunikaty i powiadomienia',
  batterySavers: 'Przypomnienia a oszczędzanie baterii',
  batterySaversText:
    'Jeśli przypomnienia przestaną przychodzić, pozwól aplikacji działać w tle w ustawieniach baterii telefonu.',
  openBatterySettings: 'Otwórz ustawienia baterii',

  // The colon lets the title stay in its basic form; straight after the verb, Polish would need
  // another case ending.
  enable: (title) => `Włącz: ${title}`,
  everyDay: 'Codziennie',
  everyNDays: (days) => `Co ${kitMessages.countDays(days)}`,
  once: 'Raz',
  tomorrow: 'Jutro',
  // The verb agrees with “Termin”, not with the reminder's title, so it fits whatever the reminder
  // is called.
  passed: (when) => `Termin minął ${when}`,

  newReminder: 'Nowe przypomnienie',
  editReminder: 'Edycja przypomnienia',
  gone: 'Tego przypomnienia już nie ma',
  backToReminders: 'Wróć do przypomnień',
  namePlaceholder: 'np. plaster z estradiolem',
  repeats: 'Powtarzanie',
  daily: 'Codziennie',
  next: (when) => `Następny termin: ${when}`,
  inQuietHours: 'To pora w godzinach ciszy, kiedy telefon nie przypomina.',
  medication: 'Lek',
  medicationHint:
    'Gdy wybierzesz lek, powiadomienie otworzy jego dawki i da przyciski Przyjęta i Pomiń.',
  rescheduled: 'Po ponownym uruchomieniu telefonu przypomnienia ustawiają się od nowa.',
  permissionsAndBattery: 'Uprawnienia przypomnień i ustawienia baterii',
  save: 'Zapisz przypomnienie',
  untitled: 'Przypomnienie',
  deleteReminder: 'Usuń przypomnienie',
  deleteQuestion: (title) => `Usunąć „${title}”?`,
};

/**
 * Anything but 'pl' falls back to English. Since this runs once, a later change of language shows
 * only after the module is loaded again.
 */
export const texts = LOCALE === 'pl' ? pl : en;
