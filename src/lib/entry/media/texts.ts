/** What the editor says about photos, voice notes and video notes. */
const en = {
  voice: 'Voice',
  video: 'Video',

  viewPhoto: 'View photo',
  starPhoto: 'Star photo',
  unstarPhoto: 'Unstar photo',
  skipForEntryDate: "Skip to use the entry's date.",

  removeRecording: 'Remove recording',
  couldNotFinishRecording: "Couldn't finish that voice recording. Try again.",
  microphoneGone: 'The microphone stopped working. What was recorded until then is kept.',

  removeVideo: 'Remove video note',
  videoCamera: 'Camera',
  compressing: 'Compressing…',
  upToMinute: 'Up to a minute.',
  couldNotFinishVideo: "Couldn't finish that video note. Try again.",
  couldNotOpenVideoCamera: "Couldn't open the camera.",
  videoUnsupported: "Video recording isn't supported in this browser.",
  notVideo: 'That file isn’t a video.',
  videoTooLarge: 'That video is too large to store, and it couldn’t be made smaller.',
  videoShortened: 'Video shortened to its first minute.',

  newMediaGone: 'Your entry is back, but without its new photos and recordings.',
};

/**
 * The type is taken from the English object, so a key that is missing here, or one that English
 * doesn't have, fails the type check. Whoever adds a text above must add its Polish twin here. The
 * wording itself isn't checked: the values are plain strings, free to differ in length and
 * punctuation.
 */
const pl: typeof en = {
  voice: 'Głos',
  video: 'Wideo',

  viewPhoto: 'Zobacz zdjęcie',
  starPhoto: 'Dodaj zdjęcie do ulubionych',
  unstarPhoto: 'Usuń zdjęcie z ulubionych',
  skipForEntryDate: 'Jeśli pominiesz, zdjęcie dostanie datę wpisu.',

  removeRecording: 'Usuń nagranie',
  couldNotFinishRecording: 'Nie udało się ukończyć nagrania głosu. Spróbuj ponownie.',
  microphoneGone: 'Mikrofon przestał działać. Zachowano to, co nagrano do tej chwili.',

  removeVideo: 'Usuń notatkę wideo',
  videoCamera: 'Kamera',
  compressing: 'Kompresowanie…',
  upToMinute: 'Najwyżej minuta.',
  couldNotFinishVideo: 'Nie udało się ukończyć notatki wideo. Spróbuj ponownie.',
  couldNotOpenVideoCamera: 'Nie udało się otworzyć kamery.',
  videoUnsupported: 'Ta przeglądarka nie obsługuje nagrywania wideo.',
  notVideo: 'To nie jest plik wideo.',
  videoTooLarge: 'To wideo jest za duże, żeby je zapisać, i nie udało się go zmniejszyć.',
  videoShortened: 'Wideo skrócono do pierwszej minuty.',

  newMediaGone: 'Wpis wrócił, ale bez nowych zdjęć i nagrań.',
};

/**
 * Chosen once, while the module is evaluated, and not anew at each use, so a component can read a
 * property straight away without passing a locale. Anything but exactly 'pl' falls back to
 * English. The video note tests compare some of these texts word for word, down to the curly
 * apostrophe in notVideo.
 */
export const mediaTexts = LOCALE === 'pl' ? pl : en;
