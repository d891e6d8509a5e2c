/**
 * Holds the messages for adding pictures and files, in English and in Polish, and hands out one of
 * the two tables. The English table sets the shape, and the Polish one is typed after it, so both
 * have the same keys. The choice is made once, when the module is loaded, and importers then read
 * plain strings without asking for the language. The limits in the sentences, such as 100 photos
 * or 25 MB, are only words here: nothing in these tables enforces them, so a changed limit needs
 * both texts changed.
 */
const en = {
  cameraPermissionOff: "The camera is off for this app. Check Camera in this app's permissions.",
  notAnImage: 'This file isn’t an image this app can read. Try a JPEG or PNG.',
  photoPickerFailed: 'Couldn’t open the photo picker.',
  tooManyPhotos: 'That’s too many photos at once. Choose up to 100 photos, 1 GB in all.',
  photoTooLarge: 'That photo is too large. Choose a photo up to 50 MB.',
  photoUnreadable: 'That photo couldn’t be read.',
  pickLostAfterLock: 'That came back while the app was locked, so it wasn’t kept. Pick it again.',
  photoLostToLock: 'The app locked before your photo was saved, so it wasn’t kept. Add it again.',
  fileUpTo25Mb: 'Choose a file no larger than 25 MB.',
  tooManyPixels: 'That image has too many pixels to open. Choose a smaller one.',
  heicNotSupported:
    'This app can’t read HEIC photos yet. Convert it to JPEG, or set your camera to save JPEG.',
  pickReadyAfterLock: 'That came back while the app was locked. It’s ready here.',
  picturesScrambled:
    'To hide who you are, your browser scrambles pictures, so that one couldn’t be added. Allow this site to read canvas data, then add it again.',
};

/**
 * A key that is missing here, or that English lacks, fails the type check. The values are typed as
 * plain strings, so the wording is free.
 */
const pl: typeof en = {
  cameraPermissionOff: 'Aplikacja nie ma dostępu do aparatu. Sprawdź uprawnienia.',
  notAnImage: 'Tego pliku aplikacja nie odczyta jako obrazu. Spróbuj z JPEG albo PNG.',
  photoPickerFailed: 'Nie udało się otworzyć okna wyboru zdjęć.',
  tooManyPhotos: 'Za dużo zdjęć naraz. Wybierz do 100 zdjęć, razem do 1 GB.',
  photoTooLarge: 'To zdjęcie jest za duże. Wybierz zdjęcie do 50 MB.',
  photoUnreadable: 'Nie udało się odczytać tego zdjęcia.',
  pickLostAfterLock:
    'To wróciło, gdy aplikacja była zablokowana, więc nie zostało zachowane. Wybierz jeszcze raz.',
  photoLostToLock:
    'Aplikacja zablokowała się przed zapisaniem zdjęcia, więc nie zostało zachowane. Dodaj je jeszcze raz.',
  fileUpTo25Mb: 'Wybierz plik nie większy niż 25 MB.',
  tooManyPixels: 'Ten obraz ma za dużo pikseli, żeby go otworzyć. Wybierz mniejszy.',
  heicNotSupported:
    'Aplikacja nie czyta jeszcze zdjęć HEIC. Przekonwertuj je na JPEG albo ustaw w aparacie zapis w JPEG.',
  pickReadyAfterLock: 'To wróciło, gdy aplikacja była zablokowana. Jest już tutaj.',
  picturesScrambled:
    'Przeglądarka chroni prywatność i zniekształca obrazy, więc nie udało się dodać tego zdjęcia. Zezwól tej stronie na odczyt danych canvas i dodaj je jeszcze raz.',
};

/**
 * Any locale other than exactly 'pl' gets English.
 */
export const importTexts = LOCALE === 'pl' ? pl : en;
