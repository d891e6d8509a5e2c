/** Choosing and entering a PIN. */
const en = {
  choosePin: 'Choose a PIN',
  chooseFourDigits: 'Choose four digits.',
  repeatPin: 'Type it once more',
  repeatFourDigits: 'Enter the same four digits again.',
  pinsDiffer: 'Those two did not match. Start again.',
  deleteDigit: 'Delete digit',
  // Takes what is typed so far first, then the full length: 2 and 4 give "PIN progress: 2 of 4
  // digits".
  pinProgress: (typed: number, total: number) => `PIN progress: ${typed} of ${total} digits`,
  enterPin: 'Enter your PIN to open your journal.',
  wrongPin: 'That PIN is not right.',
  // The number is shown as it comes, without rounding, so the caller should pass whole seconds: 30
  // gives "Try again in 30s."
  pinWait: (seconds: number) => `Too many wrong tries. Try again in ${seconds}s.`,
  pinWaitOver: 'You can try your PIN again.',
  pinStorageFull: 'Your device is out of space. Free some space, then try your PIN again.',
  pinKeyGonePhone:
    'This phone no longer holds the key your PIN was bound to, so the PIN cannot open the journal any more.',
  pinKeyGoneBrowser:
    'This browser no longer holds the key your PIN was bound to, so the PIN cannot open the journal any more.',
  forgotPin: 'Forgotten your PIN?',
  forgottenPin:
    'Nobody can recover a forgotten PIN. A saved backup can restore the data it contains.',
  forgottenPinReopen:
    'Nobody can recover a forgotten PIN. If you saved a recovery key, reopen the app to use it.',
};

/**
 * The length of four is spelled out in chooseFourDigits and repeatFourDigits, while pinProgress is
 * given its total. Another PIN length would mean rewording those two in both languages.
 */
const pl: typeof en = {
  choosePin: 'Wybierz PIN',
  chooseFourDigits: 'Wybierz cztery cyfry.',
  repeatPin: 'Wpisz go jeszcze raz',
  repeatFourDigits: 'Wpisz ponownie te same cztery cyfry.',
  pinsDiffer: 'Te dwa PIN-y się różnią. Zacznij od nowa.',
  deleteDigit: 'Usuń cyfrę',
  // Both parameters are numbers, and the test checks only that both appear in the text, not their
  // order. Swapping them would go unnoticed.
  pinProgress: (typed, total) => `Wpisano ${typed} z ${total} cyfr PIN-u`,
  enterPin: 'Wpisz PIN, żeby otworzyć dziennik.',
  wrongPin: 'To nie ten PIN.',
  // The short "s" spares the Polish text a choice between sekundę, sekundy and sekund.
  pinWait: (seconds) => `Za dużo błędnych prób. Spróbuj ponownie za ${seconds} s.`,
  pinWaitOver: 'Możesz znowu wpisać PIN.',
  pinStorageFull: 'Na urządzeniu brakuje miejsca. Zwolnij trochę i wpisz PIN ponownie.',
  pinKeyGonePhone:
    'W tym telefonie nie ma już klucza powiązanego z PIN-em, więc PIN nie otworzy dziennika.',
  pinKeyGoneBrowser:
    'W tej przeglądarce nie ma już klucza powiązanego z PIN-em, więc PIN nie otworzy dziennika.',
  forgotPin: 'Nie pamiętasz PIN-u?',
  forgottenPin:
    'Zapomnianego PIN-u nikt nie odzyska. Jeśli masz kopię zapasową, przywrócisz to, co w niej jest.',
  forgottenPinReopen:
    'Zapomnianego PIN-u nikt nie odzyska. Jeśli masz zapisany klucz odzyskiwania, otwórz aplikację ponownie, żeby go użyć.',
};

/**
 * pinKeyGonePhone and pinKeyGoneBrowser are both in the chosen table; picking the one that fits
 * the platform is left to the caller.
 */
export const pinTexts = LOCALE === 'pl' ? pl : en;
