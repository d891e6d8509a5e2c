/*
 * Holds the wording of the permission screens in two languages and explains what each permission
 * is good for. The language is settled once, when the module loads, while the explanation is put
 * together at each call from the platform and the disguise. Titles and reasons are looked up by
 * permission key, so a new permission needs an entry under the same key in both languages. Some
 * sentences are functions, because a name or a list of times goes into them.
 */
import { prefs } from '#lib/data/prefs/prefs.svelte.ts';
import { pickDisguised } from '#lib/disguise/disguise.ts';
import { msgAppName, msgDecoyName } from '#lib/messages/sharedMessages.ts';
import { isNative } from '#lib/native/platform.ts';

/**
 * The Polish table and the type `Permission` both follow from this one. `title` has eleven keys
 * and `why` ten: the reason for `biometric` stands apart as `whyBiometric`, since it needs the
 * name of the app. `whyOnPhone` lists just those reasons that differ on a phone.
 */
const en = {
  otherAccess: 'Other device access',
  allow: 'Allow',
  // "Microphone" gives "Allow Microphone", the name by which the browser test finds the button.
  allowThing: (thing: string) => `Allow ${thing}`,
  // The browser test relies on this wording too, for example "Open the system settings for Exact
  // timing".
  openSettingsFor: (thing: string) => `Open the system settings for ${thing}`,
  allowed: 'Allowed',
  browserBlocked: 'Browser blocked',
  browserHolds: "Change it in the browser's own site settings.",
  noAnswer: 'The system did not answer. Try again, or open the settings.',
  phoneStaysOffline:
    'The Android app has no internet permission. Exports, shared files and external links go through other apps, which may use the network.',
  staysOnDevice:
    'Journal content is processed on this device. Exporting, sharing or opening external links can involve other services.',

  wontRemind: "The phone won't remind you",
  notificationsOff: 'Notifications are off for this app.',
  remindersSwitchedOff: 'Reminders are switched off.',
  remindersPaused: 'Reminders are paused until an old copy on this phone is locked or erased.',
  // Takes the times as one finished string and adds the full stop itself: "08:00, 20:00" gives
  // "Switched off in Reminders: 08:00, 20:00."
  switchedOff: (times: string) => `Switched off in Reminders: ${times}.`,
  openReminders: 'Open Reminders',
  inQuietHours: "The phone won't remind you in your quiet hours",
  openNotices: 'Open Notices and notifications',

  title: {
    notifications: 'Notifications',
    exactAlarms: 'Exact timing',
    microphone: 'Microphone',
    camera: 'Camera',
    takePhoto: 'Taking a photo',
    pickFile: 'Picking a photo or a file',
    backupFolder: 'The backup folder',
    print: 'Printing',
    clipboard: 'The clipboard',
    batteryOptimisation: 'Battery optimisation',
    biometric: 'Your fingerprint or face',
  },
  /** What it is good for. */
  why: {
    notifications: 'How a reminder or the daily check-in reaches you.',
    exactAlarms: 'A reminder rings at the minute you set.',
    microphone: 'Voice notes, voice practice and video sound.',
    camera: 'Photos, progress photos and video notes.',
    takePhoto: 'The system camera hands back that one picture.',
    pickFile: 'The picker hands over one file.',
    backupFolder: 'Chosen once, and backups go there and nowhere else.',
    print: 'The system print dialog decides where the page goes.',
    clipboard:
      'Copies the recovery key to the system clipboard. After a minute, the app tries to clear it if it still holds the key. Your browser may block this.',
    batteryOptimisation: 'Helps reminders run while the phone sleeps. Set it from Reminders.',
  },
  // The name is handed in, so that the sentence doesn't give the real one away in disguise:
  // "Notes" gives "Your system checks it, not Notes."
  whyBiometric: (appName: string) =>
    `Your system checks it, not ${appName}. The app only learns whether the check succeeded.`,
  /** Where the phone does it in another way. */
  whyOnPhone: {
    microphone: 'Voice notes and voice practice.',
    camera: 'Progress photos, and the system camera for photos and video notes.',
    clipboard:
      'The app marks copied recovery keys as sensitive and clears them after a minute, or when you return.',
  },
};

/**
 * `typeof en` demands the same keys, nested ones included, and gives the functions below their
 * parameter types.
 */
const pl: typeof en = {
  otherAccess: 'Inny dostęp do urządzenia',
  allow: 'Zezwól',
  // After a colon the title can stand as it is, "Zezwól: Mikrofon", where a running sentence would
  // need another case for some titles.
  allowThing: (thing) => `Zezwól: ${thing}`,
  openSettingsFor: (thing) => `Otwórz ustawienia systemowe: ${thing}`,
  allowed: 'Dozwolone',
  browserBlocked: 'Blokada w przeglądarce',
  browserHolds: 'Możesz to zmienić w ustawieniach witryny w przeglądarce.',
  noAnswer: 'System nie odpowiedział. Spróbuj ponownie albo otwórz ustawienia.',
  phoneStaysOffline:
    'Aplikacja na Androida nie ma dostępu do internetu. Eksport, udostępnianie plików i linki zewnętrzne działają przez inne aplikacje, a te mogą korzystać z sieci.',
  staysOnDevice:
    'Treść dziennika jest przetwarzana na tym urządzeniu. Przy eksporcie, udostępnianiu i otwieraniu linków zewnętrznych mogą brać udział inne usługi.',

  wontRemind: 'Telefon o tym nie przypomni',
  notificationsOff: 'Powiadomienia tej aplikacji są wyłączone.',
  remindersSwitchedOff: 'Przypomnienia są wyłączone.',
  remindersPaused:
    'Przypomnienia nie przychodzą, dopóki stara kopia na tym telefonie nie zostanie zabezpieczona lub usunięta.',
  switchedOff: (times) => `Wyłączone w Przypomnieniach: ${times}.`,
  openReminders: 'Otwórz Przypomnienia',
  inQuietHours: 'W godzinach ciszy telefon o tym nie przypomni',
  openNotices: 'Otwórz Komunikaty i powiadomienia',

  title: {
    notifications: 'Powiadomienia',
    exactAlarms: 'Dokładna godzina',
    microphone: 'Mikrofon',
    camera: 'Aparat',
    takePhoto: 'Robienie zdjęcia',
    pickFile: 'Wybór zdjęcia lub pliku',
    backupFolder: 'Folder kopii zapasowych',
    print: 'Drukowanie',
    clipboard: 'Schowek',
    batteryOptimisation: 'Optymalizacja baterii',
    biometric: 'Odcisk palca lub twarz',
  },
  why: {
    notifications: 'Tak docierają do ciebie przypomnienia i codzienny check-in.',
    exactAlarms: 'Przypomnienie odzywa się co do minuty.',
    microphone: 'Notatki głosowe, ćwiczenia głosu i dźwięk w notatkach wideo.',
    camera: 'Zdjęcia, zdjęcia postępów i notatki wideo.',
    takePhoto: 'Aparat systemowy przekazuje tylko to jedno zdjęcie.',
    pickFile: 'Okno wyboru przekazuje tylko jeden plik.',
    backupFolder: 'Wybierasz go raz i kopie trafiają tylko tam.',
    print: 'O tym, dokąd trafi strona, decyduje systemowe okno drukowania.',
    clipboard:
      'Klucz odzyskiwania jest kopiowany do schowka systemowego. Jeśli po minucie nadal tam jest, aplikacja spróbuje go usunąć. Przeglądarka może to zablokować.',
    batteryOptimisation:
      'Pomaga przypomnieniom działać, gdy telefon śpi. Ustawisz to w Przypomnieniach.',
  },
  // The name stands in its basic form here, so any app name fits without an ending.
  whyBiometric: (appName) =>
    `Sprawdza je system, a nie ${appName}. Aplikacja dowiaduje się tylko, czy się udało.`,
  whyOnPhone: {
    microphone: 'Notatki głosowe i ćwiczenia głosu.',
    camera: 'Zdjęcia postępów oraz aparat systemowy do zdjęć i notatek wideo.',
    clipboard:
      'Aplikacja oznacza skopiowany klucz odzyskiwania jako poufny i usuwa go ze schowka po minucie albo po twoim powrocie.',
  },
};

/**
 * Either table fits the same type, so the code below needn't know the language.
 */
export const texts = LOCALE === 'pl' ? pl : en;

/**
 * Taken from `why`, so it leaves out `biometric`, which `explainPermission` has to add to its
 * parameter.
 */
type Permission = keyof typeof en.why;

/** Reactive: one of them names the app, which may be in disguise. */
export const explainPermission = (key: Permission | 'biometric'): string => {
  // Has to come first: `biometric` has no entry in `why`, and returning here narrows the key for
  // the lookups below. Reading `prefs.disguise` during the call, not once at load, is what lets a
  // shown text follow the switch.
  if (key === 'biometric') {
    return texts.whyBiometric(pickDisguised(prefs.disguise, msgAppName, msgDecoyName));
  }
  // `Partial` admits that most keys have no wording for phones. In a browser the object is empty,
  // so each key falls through to `why`.
  const onPhone: Partial<Record<Permission, string>> = isNative() ? texts.whyOnPhone : {};
  // On a phone `camera` gets its own sentence, while `print` has none there and gets the general
  // one.
  return onPhone[key] ?? texts.why[key];
};
