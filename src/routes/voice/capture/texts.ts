/*
 * Holds the words for recording a take in English and Polish, and exports the one set that LOCALE
 * picks. The advice is keyed by quality check, so advice.ts turns each failed check straight into
 * a sentence. The English object sets the shape, and the Polish one is held to it by its type.
 */
import type { QualityCheck } from '#lib/audio/analysis/quality.ts';

/**
 * A new QualityCheck without a sentence under advice fails to compile, which keeps toAdvice from
 * returning undefined. The two minutes are spelled out in words, while isCutOff goes by
 * LONGEST_TAKE_SECONDS: changing that limit means rewording both languages.
 */
const en = {
  yourVoiceNow: 'Your voice, right now',
  readingTheTake: 'Reading the take',
  stoppedAtTwoMinutes: 'Stopped automatically at two minutes.',
  microphoneGone: 'The microphone stopped working, so the recording has ended.',
  advice: {
    clipping: 'Move a little further from the microphone.',
    noise: 'Try somewhere quieter, if you can.',
    tooShort: 'Hold it a little longer.',
    underRead: 'Read a little more of it.',
    unsteady: 'Hold one steady note.',
  } satisfies Record<QualityCheck, string>,
  nothingHeard: 'Nothing was heard. Check that your microphone is on.',

  microphoneOff: 'The microphone is off for this app',
  askAgain: "Ask again, or check this app's microphone permission.",
  checkPermissions: "Check Microphone in this app's permissions.",
  askForMicrophone: 'Ask for the microphone',
  noMicrophone: 'No microphone this app can reach',
  tryLater: 'Try again when a microphone is available.',
  cannotRecord: 'This browser cannot record audio',
  useAndroidApp: 'You can record in the Android app.',
};

/**
 * Typed by the English set, so a key missing here or found only here is a compile error.
 */
const pl: typeof en = {
  yourVoiceNow: 'Twój głos w tej chwili',
  readingTheTake: 'Odczytywanie nagrania',
  stoppedAtTwoMinutes: 'Zatrzymano automatycznie po dwóch minutach.',
  microphoneGone: 'Mikrofon przestał działać, więc nagranie się zakończyło.',
  advice: {
    clipping: 'Odsuń się trochę od mikrofonu.',
    noise: 'Jeśli możesz, przejdź w cichsze miejsce.',
    tooShort: 'Trzymaj dźwięk trochę dłużej.',
    underRead: 'Przeczytaj trochę więcej.',
    unsteady: 'Trzymaj jeden równy dźwięk.',
  },
  nothingHeard: 'Nic nie było słychać. Sprawdź, czy mikrofon jest włączony.',

  microphoneOff: 'Mikrofon jest wyłączony dla tej aplikacji',
  askAgain: 'Zapytaj ponownie albo sprawdź uprawnienia aplikacji do mikrofonu.',
  checkPermissions: 'Sprawdź mikrofon w uprawnieniach tej aplikacji.',
  askForMicrophone: 'Poproś o mikrofon',
  noMicrophone: 'Aplikacja nie znajduje mikrofonu',
  tryLater: 'Spróbuj ponownie, gdy mikrofon będzie dostępny.',
  cannotRecord: 'Ta przeglądarka nie nagrywa dźwięku',
  useAndroidApp: 'Możesz nagrywać w aplikacji na Androida.',
};

/**
 * Chosen once, as the module loads; each locale but 'pl' gets English.
 */
export const captureTexts = LOCALE === 'pl' ? pl : en;
