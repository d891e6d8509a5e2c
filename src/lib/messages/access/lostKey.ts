/** What helps when the device no longer opens the journal. */
const en = {
  cannotGetIn: 'Can’t get in?',
  recoveryKeyIsForThis: 'If you made a recovery key, this is what it is for.',
  backupHelp:
    'If you have a saved backup, you can restore what it contains using its own password. Anything saved only on this device cannot be recovered without the local key or a recovery key.',
  androidCouldNotUnlock:
    'Android could not unlock the journal. A saved backup can restore the data it contains.',
  androidCouldNotUnlockReopen:
    'Android could not unlock the journal. If you saved a recovery key, reopen the app to use it. A saved backup can restore the data it contains.',
  deviceCouldNotUnlock:
    'This device could not unlock the journal. A saved backup can restore the data it contains.',
  deviceCouldNotUnlockReopen:
    'This device could not unlock the journal. If you saved a recovery key, reopen the app to use it. A saved backup can restore the data it contains.',
  keyGone: 'The journal’s key is gone',
  keyGoneForGood:
    "Removing the screen lock destroys your journal's Android key. It cannot be recovered. Your entries are still on this phone, but nothing can open them. If you have a saved backup, you can start over and restore its contents.",
  keyGoneRecoverable:
    "Removing the screen lock destroys your journal's Android key. It cannot be recovered. Your entries are still on this phone, and your recovery key can open them.",
  setScreenLock: 'Set a screen lock first',
  setScreenLockHelp:
    'Android needs a screen lock to hold your journal key. Set a PIN, pattern or password in the device settings, then come back here.',
  checkAgain: 'Check again',
};

/**
 * Several texts come in pairs, and each half has to keep its own promise in translation. The two
 * that end in Reopen add that a saved recovery key can be used after reopening the app; the
 * shorter ones mention only a backup. keyGoneForGood says that nothing can open the entries and
 * points to starting over from a backup, while keyGoneRecoverable says that the recovery key opens
 * them. Mixing up the last two would tell someone to give up entries they can still reach, or to
 * look for a key they never made. The types see only strings, so they cannot catch such a swap.
 */
const pl: typeof en = {
  cannotGetIn: 'Nie możesz wejść?',
  recoveryKeyIsForThis: 'Jeśli masz klucz odzyskiwania, przyda się właśnie teraz.',
  backupHelp:
    'Jeśli masz kopię zapasową, przywrócisz to, co w niej jest, podając jej hasło. Tego, co było tylko na tym urządzeniu, nie da się odzyskać bez klucza tego urządzenia albo klucza odzyskiwania.',
  androidCouldNotUnlock:
    'Android nie odblokował dziennika. Jeśli masz kopię zapasową, przywrócisz to, co w niej jest.',
  androidCouldNotUnlockReopen:
    'Android nie odblokował dziennika. Jeśli masz zapisany klucz odzyskiwania, otwórz aplikację ponownie, żeby go użyć. Jeśli masz kopię zapasową, przywrócisz to, co w niej jest.',
  deviceCouldNotUnlock:
    'To urządzenie nie odblokowało dziennika. Jeśli masz kopię zapasową, przywrócisz to, co w niej jest.',
  deviceCouldNotUnlockReopen:
    'To urządzenie nie odblokowało dziennika. Jeśli masz zapisany klucz odzyskiwania, otwórz aplikację ponownie, żeby go użyć. Jeśli masz kopię zapasową, przywrócisz to, co w niej jest.',
  keyGone: 'Klucz do dziennika przepadł',
  keyGoneForGood:
    'Usunięcie blokady ekranu niszczy klucz dziennika w Androidzie. Nie da się go odzyskać. Twoje wpisy są nadal w telefonie, ale nic ich nie otworzy. Jeśli masz kopię zapasową, możesz zacząć od nowa i przywrócić to, co w niej jest.',
  keyGoneRecoverable:
    'Usunięcie blokady ekranu niszczy klucz dziennika w Androidzie. Nie da się go odzyskać. Twoje wpisy są nadal w telefonie i otworzy je klucz odzyskiwania.',
  setScreenLock: 'Najpierw ustaw blokadę ekranu',
  setScreenLockHelp:
    'Android potrzebuje blokady ekranu, żeby przechować klucz dziennika. Ustaw PIN, wzór lub hasło w ustawieniach urządzenia i wróć tutaj.',
  checkAgain: 'Sprawdź ponownie',
};

/**
 * The condition runs at import, so a changed LOCALE has no effect on a module that is already
 * loaded. That is why setLocale reloads the page when another language is picked, and why
 * bothLanguages.test.ts resets the modules before it reads each language. Both tables have the
 * same type, so callers need not know which one they hold.
 */
export const lostKeyTexts = LOCALE === 'pl' ? pl : en;
