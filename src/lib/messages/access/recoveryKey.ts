/** The recovery key, and opening the journal with it. */
const en = {
  useRecoveryKey: 'Use a recovery key',
  recoveryKey: 'Recovery key',
  recoveryKeyHelp: 'Type the 25 characters you wrote down. Capitals and the dashes do not matter.',
  recoveryKeyMistyped: 'Check the recovery key for missing or mistyped characters.',
  recoveryKeyForeign: "That recovery key is not this journal's.",
  recoveryKeyAbsent: 'This journal has no recovery key.',
  recoveryOptions: 'Recovery options',

  // A new key that nobody has confirmed yet
  makingRecoveryKeyUnfinished: 'Making your recovery key did not finish',
  replacingRecoveryKeyUnfinished: 'Replacing your recovery key did not finish',
  newKeyNotShownAgain:
    'The new key cannot be shown again, and it opens this journal until you finish or discard it.',
  oldKeyStillOpens:
    'Your old key still opens this journal. The new key cannot be shown again, and it opens the journal too until you finish or discard it.',
  unconfirmedKey: 'Your new recovery key is not confirmed',
  unconfirmedKeyStops:
    'It stops working as soon as you change your PIN, your passphrase or how your journal opens.',
  oldKeyKeepsWorking: 'Your old key keeps working.',
  confirmKeyFirst: 'If you have written the new one down, confirm it first.',
  confirmKey: 'Confirm the key',
};

/**
 * The 25 in recoveryKeyHelp is written into both texts by hand. The language test looks only for
 * the numbers it passes in itself, so a change made in one language alone would go unnoticed. The
 * texts on an unfinished key come in two sets: newKeyNotShownAgain speaks of the new key alone,
 * while oldKeyStillOpens says that the old and the new key both open the journal, which fits only
 * a replacement. Both state that the new key works until it is finished or discarded, so reword
 * them together with that behaviour.
 */
const pl: typeof en = {
  useRecoveryKey: 'Użyj klucza odzyskiwania',
  recoveryKey: 'Klucz odzyskiwania',
  recoveryKeyHelp: 'Wpisz 25 zapisanych znaków. Wielkość liter i myślniki nie mają znaczenia.',
  recoveryKeyMistyped:
    'Sprawdź, czy w kluczu odzyskiwania nie brakuje znaku albo nie ma literówki.',
  recoveryKeyForeign: 'To nie jest klucz odzyskiwania tego dziennika.',
  recoveryKeyAbsent: 'Ten dziennik nie ma klucza odzyskiwania.',
  recoveryOptions: 'Jak odzyskać dostęp',

  makingRecoveryKeyUnfinished: 'Nie dokończono tworzenia klucza odzyskiwania',
  replacingRecoveryKeyUnfinished: 'Nie dokończono wymiany klucza odzyskiwania',
  newKeyNotShownAgain:
    'Nowego klucza nie da się pokazać ponownie, a do czasu dokończenia albo odrzucenia otwiera ten dziennik.',
  oldKeyStillOpens:
    'Stary klucz nadal otwiera ten dziennik. Nowego nie da się pokazać ponownie, a do czasu dokończenia albo odrzucenia on też otwiera dziennik.',
  unconfirmedKey: 'Nowy klucz odzyskiwania czeka na potwierdzenie',
  unconfirmedKeyStops:
    'Przestanie działać, gdy tylko zmienisz PIN, hasło albo sposób otwierania dziennika.',
  oldKeyKeepsWorking: 'Stary klucz działa dalej.',
  confirmKeyFirst: 'Jeśli masz zapisany nowy klucz, najpierw go potwierdź.',
  confirmKey: 'Potwierdź klucz',
};

/**
 * recoveryKeyMistyped, recoveryKeyForeign and recoveryKeyAbsent tell apart a key typed wrongly, a
 * key of some other journal and a journal without a key. The caller has to know which case it has,
 * since nothing here chooses between them.
 */
export const recoveryKeyTexts = LOCALE === 'pl' ? pl : en;
