/*
 * Supplies the titles and hints of the notices, and two messages that depend on where the app
 * runs. The language is settled once, when LOCALE picks a table at load, and the notice tables
 * copy their strings from it as they are built. The platform is asked anew at each call of the two
 * message functions, so they have to be called when the text is shown, not kept from an earlier
 * moment.
 */
import { isNative } from '#lib/native/platform.ts';

/**
 * The name of the settings screen stands here twice for each platform, alone and inside the
 * sentence about switching off. Both must use the same words, since a test looks for the one
 * within the other.
 */
const en = {
  wearTimer: 'Wear timer',
  dosePanel: 'Dose panel',
  dosePanelHint: 'The next dose and a shortcut to log it, while a regimen is active.',
  readyLetter: 'Ready letter',
  afterSurgery: 'After surgery',
  afterSurgeryHint: 'The day of recovery, counted from the day after surgery.',
  safeSpace: 'Safe space suggestion',
  safeSpaceHint: 'Offers Safe space after a hard entry.',
  stock: 'Stock running low',
  wrapped: 'Wrapped',
  wrappedHint: 'A recap of each week, month or year once it has ended.',
  onThisDay: 'On this day',
  onThisDayHint: 'Brings back good days from months or years ago.',
  afterCrash: 'After a crash',
  afterCrashHint: 'Offers a problem report on the next start',
  checkInHint: 'On days without an entry, at the time set in Reminders.',
  wearTime: 'Wear time reminder',
  wearTimeHint: 'When a wear session reaches the hours you set for it.',
  backupFailed: 'Backup failed',

  settingsOnPhone: 'Notices and notifications',
  settingsOnWeb: 'Notices in the app',
  turnedOffOnPhone: 'Turned off. Turn it back on in Notices and notifications.',
  turnedOffOnWeb: 'Turned off. Turn it back on in Notices in the app.',
};

/**
 * Polish inflects the name inside the sentence, "Komunikaty" becoming "Komunikatach", so it can't
 * be pasted in from `settingsOnPhone` or `settingsOnWeb`. Whoever renames the screen has to change
 * both by hand.
 */
const pl: typeof en = {
  wearTimer: 'Licznik noszenia',
  dosePanel: 'Panel dawek',
  dosePanelHint: 'Następna dawka i skrót do jej zapisania.',
  readyLetter: 'Gotowy list',
  afterSurgery: 'Po operacji',
  afterSurgeryHint: 'Dzień rekonwalescencji, liczony od dnia po operacji.',
  safeSpace: 'Propozycja Bezpiecznej przestrzeni',
  safeSpaceHint:
    'Proponuje Bezpieczną przestrzeń po wpisie oznaczonym jako trudny (zły nastrój, misgenderowanie, wysoka dysforia).',
  stock: 'Kończący się zapas leków',
  wrapped: 'Wrapped',
  wrappedHint: 'Spojrzenie na miniony tydzień, miesiąc albo rok.',
  onThisDay: 'Wspomnienia',
  onThisDayHint: 'Przypomina dobre dni sprzed miesięcy lub lat.',
  afterCrash: 'Po awarii',
  afterCrashHint: 'Przy następnym uruchomieniu proponuje zgłoszenie problemu',
  checkInHint: 'W dni bez wpisu, o godzinie ustawionej w Przypomnieniach.',
  wearTime: 'Przypomnienie o czasie noszenia',
  wearTimeHint: 'Gdy sesja noszenia osiągnie ustawioną liczbę godzin.',
  backupFailed: 'Kopia zapasowa się nie udała',

  settingsOnPhone: 'Komunikaty i powiadomienia',
  settingsOnWeb: 'Komunikaty w aplikacji',
  turnedOffOnPhone: 'Wyłączono. Ustawienie znajdziesz w Komunikatach i powiadomieniach.',
  turnedOffOnWeb: 'Wyłączono. Ustawienie znajdziesz w Komunikatach w aplikacji.',
};

export const noticeTexts = LOCALE === 'pl' ? pl : en;

/** The settings screen with the switches; only the phone has notifications. */
export const msgNoticesSettingsName = () =>
  isNative() ? noticeTexts.settingsOnPhone : noticeTexts.settingsOnWeb;

/** Said where something was switched off from its own place. */
export const msgSurfaceTurnedOff = () =>
  isNative() ? noticeTexts.turnedOffOnPhone : noticeTexts.turnedOffOnWeb;
