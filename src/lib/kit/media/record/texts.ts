/**
 * Holds the words for recording and importing sound, in English and Polish, one set being picked
 * by LOCALE as the module loads. The limits of 20 MB and 2 hours are written out here, so they
 * have to be changed together with the limits that the code enforces.
 */
const en = {
  record: 'Record',
  stop: 'Stop',
  microphoneFailed: "Couldn't open the microphone.",
  recordingUnsupported: "Voice recording isn't supported in this browser.",

  notAudio: 'That file isn’t audio.',
  recordingTooLarge: 'That recording is too large to store. Up to 20 MB.',
  recordingTooLong: 'That recording is too long to open. Up to 2 hours.',
  cannotPlayFormat: 'This device can’t play that file’s format.',
};

const pl: typeof en = {
  record: 'Nagraj',
  stop: 'Zatrzymaj',
  microphoneFailed: 'Nie udało się otworzyć mikrofonu.',
  recordingUnsupported: 'Ta przeglądarka nie obsługuje nagrywania głosu.',

  notAudio: 'To nie jest plik audio.',
  recordingTooLarge: 'To nagranie jest za duże, żeby je zapisać. Max. 20 MB.',
  recordingTooLong: 'To nagranie jest zbyt długie, żeby je otworzyć. Maksymalnie 2 godziny.',
  cannotPlayFormat: 'To urządzenie nie odtworzy pliku w tym formacie.',
};

export const recordTexts = LOCALE === 'pl' ? pl : en;
