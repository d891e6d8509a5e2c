/*
 * Holds the words of the collage and timelapse screen in English and Polish, and exports the table
 * for the current locale as `texts`. The English table sets the shape that the Polish one must
 * match. The failure text for a timelapse is also used outside the screen's markup, as the toast
 * of a failed export.
 */
import { plural } from '#lib/messages/plural.ts';

const en = {
  title: 'Collage and timelapse',
  readFailed: "Couldn't read your photos",
  whatToMake: 'What to make',
  collage: 'Collage',
  timelapse: 'Timelapse',
  // 1 gives "About 1 second." and 5 gives "About 5 seconds."
  aboutSeconds: (count: number) =>
    `About ${count} ${plural(count, { one: 'second', other: 'seconds' })}.`,
  onlyCollage: "This browser can't record video, so a collage is the option here.",

  whichPhotos: 'Which photos',
  noneInRange: 'No photos in this range.',
  selectOne: 'Select at least one photo.',
  tapToLeaveOut: 'Tap a photo to leave it out.',

  makeCollage: 'Make collage',
  makeTimelapse: 'Make timelapse',
  creating: 'Creating your file…',
  timelapseFailed: "Couldn't make a playable timelapse. Try again or make a collage.",

  madeCollage: 'The collage you just made',
  staysHere:
    'This preview stays on this device. Sharing or saving creates an unencrypted file that anyone who gets it can view.',
  shareOrSave: 'Share or save',
  makeAnother: 'Make another',
};

/**
 * The type keeps the keys and the parameters of both tables the same.
 */
const pl: typeof en = {
  title: 'Kolaż i timelapse',
  readFailed: 'Nie udało się odczytać zdjęć',
  whatToMake: 'Co utworzyć',
  collage: 'Kolaż',
  timelapse: 'Timelapse',
  // "Około" takes the genitive, so 2 and 5 share one form: "Około 2 sekund", "Około 5 sekund", but
  // "Około 1 sekundy".
  aboutSeconds: (count) =>
    `Około ${count} ${plural(count, { one: 'sekundy', few: 'sekund', many: 'sekund', other: 'sekund' })}.`,
  onlyCollage: 'Ta przeglądarka nie nagrywa wideo, więc można tu utworzyć tylko kolaż.',

  whichPhotos: 'Które zdjęcia',
  noneInRange: 'W tym okresie nie ma zdjęć.',
  selectOne: 'Wybierz co najmniej jedno zdjęcie.',
  tapToLeaveOut: 'Dotknij zdjęcia, żeby je pominąć.',

  makeCollage: 'Utwórz kolaż',
  makeTimelapse: 'Utwórz timelapse',
  creating: 'Tworzenie pliku…',
  timelapseFailed:
    'Nie udało się utworzyć timelapse’u, który da się odtworzyć. Spróbuj ponownie albo utwórz kolaż.',

  madeCollage: 'Kolaż, który właśnie powstał',
  staysHere:
    'Ten podgląd zostaje na tym urządzeniu. Udostępnienie lub zapisanie tworzy niezaszyfrowany plik, który może obejrzeć każda osoba, do której trafi.',
  shareOrSave: 'Udostępnij lub zapisz',
  makeAnother: 'Utwórz kolejny',
};

/**
 * English is the fallback for any locale but 'pl'.
 */
export const texts = LOCALE === 'pl' ? pl : en;
