/**
 * Gives the recovery key screen its wording in English or Polish, from making a key and writing it
 * down to finishing, replacing and removing it. Many sentences state how the recovery code
 * behaves: a key has 25 characters and is shown once, the clipboard is cleared after a minute, the
 * old key works until the new one is confirmed, and the encryption key stays, so earlier copies of
 * the files still open with the old key. Whoever changes one of these has to change the sentences
 * too, in both languages.
 */
const en = {
  whatItIs: 'A recovery key opens this journal without your passphrase, PIN or fingerprint.',
  howToKeepIt:
    'The 25 characters appear once and cannot be shown again. Keep them on paper or in a password manager on another device, not in a photo or note on this device. You can remove the key later.',
  make: 'Make a recovery key',

  writeItDown: 'Write this down now',
  shownOnce:
    'These characters cannot be shown again. If you lose them, you will need to make a new key.',
  keepOnPaper:
    'Keep it on paper or in a password manager on another device. Do not save a photo or note on this device.',
  copy: 'Copy',
  copied: 'Copied.',
  clipboardNote:
    'The app asks the keyboard to keep the key out of its clipboard history and clears the clipboard after a minute, or when you come back.',
  writtenDown: 'I have written it down',
  made: 'Recovery key made.',
  notWaiting: 'This key is not waiting for confirmation. Check the current recovery key settings.',

  haveNewKey: 'I have the new key',
  makeAnother: 'Make a new key',
  keepOldKey: 'Keep the old key',
  discardNewKey: 'Discard the new key',
  newKeyDiscarded: 'New key discarded.',
  newRecoveryKey: 'New recovery key',
  notTheNewKey: 'That is not the new key.',
  finish: 'Finish',

  cannotBeShown:
    "Your recovery key can't be shown again. If you're not sure you still have it, replace it.",
  replaceKey: 'Replace this key',
  removeKey: 'Remove this key',
  replaceQuestion: 'Replace the recovery key?',
  replaceText:
    "The old key keeps working until you confirm the new one is written down, then it stops opening this journal. The journal's encryption key does not change, so a copy of its files taken before now still opens with the old recovery key. Save the new key when it appears: it will only be shown once.",
  replaceIt: 'Replace it',
  removeQuestion: 'Remove the recovery key?',
  removeText:
    "This key stops opening the journal. A copy of the journal's files taken before now still opens with it, because the journal's encryption key does not change. If your usual unlock then fails, you will need a saved backup to restore its data. Removing the key cannot be undone.",
  removeIt: 'Remove it',
  removed: 'Recovery key removed.',
  didNotWork: 'That did not work. Try again.',

  leaveQuestion: 'Leave this recovery key behind?',
  leaveText:
    'If you leave, reload this page or close the app, these characters disappear. Until you finish, any previous key keeps working, and finishing later means typing these characters in.',
  keepWriting: 'Keep writing it down',
  leave: 'Leave',
};

/**
 * Typed by the English object, so a key that is missing or misspelt here fails the type check.
 * What the sentences say isn't checked, and some facts stand in several of them: that the
 * characters can't be shown again is in howToKeepIt, shownOnce and cannotBeShown in English, and
 * that the encryption key doesn't change is in replaceText and removeText. A change to such a fact
 * has to reach all of its places in both objects.
 */
const pl: typeof en = {
  whatItIs: 'Klucz odzyskiwania otwiera ten dziennik bez hasła, PIN-u i odcisku palca.',
  howToKeepIt:
    '25 znaków pojawi się tylko raz. Zapisz je na papierze albo w menedżerze haseł na innym urządzeniu, nie na zdjęciu ani w notatce na tym urządzeniu. Klucz możesz później usunąć.',
  make: 'Utwórz klucz odzyskiwania',

  writeItDown: 'Zapisz sobie ten klucz',
  shownOnce:
    'Tych znaków nie da się pokazać ponownie. Jeśli je zgubisz, trzeba będzie utworzyć nowy klucz.',
  keepOnPaper:
    'Przechowuj klucz na papierze albo w menedżerze haseł na innym urządzeniu, nie na zdjęciu ani w notatce na tym urządzeniu.',
  copy: 'Kopiuj',
  copied: 'Skopiowano.',
  clipboardNote:
    'Aplikacja prosi klawiaturę, żeby nie zapamiętała klucza w historii schowka, i czyści schowek po minucie albo gdy wrócisz.',
  writtenDown: 'Mam go zapisany',
  made: 'Utworzono klucz odzyskiwania.',
  notWaiting:
    'Ten klucz nie czeka na potwierdzenie. Sprawdź obecne ustawienia klucza odzyskiwania.',

  haveNewKey: 'Mam nowy klucz',
  makeAnother: 'Utwórz nowy klucz',
  keepOldKey: 'Zostaw stary klucz',
  discardNewKey: 'Odrzuć nowy klucz',
  newKeyDiscarded: 'Odrzucono nowy klucz.',
  newRecoveryKey: 'Nowy klucz odzyskiwania',
  notTheNewKey: 'To nie jest nowy klucz.',
  finish: 'Dokończ',

  cannotBeShown:
    'Klucza odzyskiwania nie da się pokazać ponownie. Jeśli nie wiesz, czy nadal go masz, wymień go na nowy.',
  replaceKey: 'Wymień ten klucz',
  removeKey: 'Usuń ten klucz',
  replaceQuestion: 'Wymienić klucz odzyskiwania?',
  replaceText:
    'Stary klucz działa, dopóki nie potwierdzisz, że nowy jest zapisany, a potem przestaje otwierać dziennik. Klucz szyfrujący dziennika się nie zmienia, więc kopię jego plików zrobioną wcześniej nadal otworzy stary klucz odzyskiwania. Zapisz nowy klucz, gdy się pojawi: zobaczysz go tylko raz.',
  replaceIt: 'Wymień',
  removeQuestion: 'Usunąć klucz odzyskiwania?',
  removeText:
    'Ten klucz przestanie otwierać dziennik. Kopię plików dziennika zrobioną wcześniej nadal otworzy, bo klucz szyfrujący dziennika się nie zmienia. Jeśli potem zawiedzie zwykłe odblokowanie, dane przywróci tylko kopia zapasowa. Usunięcia klucza nie da się cofnąć.',
  removeIt: 'Usuń',
  removed: 'Usunięto klucz odzyskiwania.',
  didNotWork: 'Nie udało się. Spróbuj ponownie.',

  leaveQuestion: 'Wyjść bez zapisania klucza?',
  leaveText:
    'Jeśli wyjdziesz, odświeżysz stronę albo zamkniesz aplikację, te znaki znikną. Poprzedni klucz, jeśli go masz, działa, dopóki nie dokończysz. Żeby dokończyć później, trzeba będzie wpisać te znaki.',
  keepWriting: 'Wróć do klucza',
  leave: 'Wyjdź',
};

/**
 * Picked once, when the module loads, so the language can't change while it stays loaded. The
 * browser test of this screen takes didNotWork and newRecoveryKey from here instead of repeating
 * them: the first has to appear as a toast and as an alert, the second as the label of the field
 * for the key. Their wording can change freely, as long as the screen still uses them there.
 */
export const texts = LOCALE === 'pl' ? pl : en;
