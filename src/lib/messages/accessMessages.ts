/** Everything the lock screens and the security settings say about getting into the journal. */

const en = {
  openYourJournal: 'Open your journal',
  openMyJournal: 'Open my journal',
  confirmToOpen: 'Confirm it is you to open your journal.',
  confirmToCarryOn: 'Confirm it is you to carry on.',
  decrypting: 'Decrypting…',
  encrypting: 'Encrypting…',
  didNotWork: 'That did not work.',
  didNotOpen:
    'Your journal did not open. If it is open in another tab, close that tab and try again.',
  accessUnreadable:
    'Could not read how your journal opens. Close the app and open it again to check its access settings.',
  accessBusy: 'Another access change is still finishing. Try again.',

  // The device's own check
  unlock: 'Unlock',
  unlockWithDevice: 'Unlock with this device',
  waitingForAndroid: 'Waiting for Android…',
  useDevicePin: 'Use your device PIN',
  cancelled: 'Cancelled.',
  deviceNotConfirmed: 'This device did not confirm it was you.',
  biometricNotWorking: 'Fingerprint or face not working?',
  biometricPaused: 'Fingerprint unlock is paused. Use your device PIN to open the journal.',
  biometricLockedOut:
    'Too many tries. The sensor will not take another one for a while, but your device PIN still will.',
  biometricUnavailable: (appName: string) =>
    `This device has no fingerprint or face check that ${appName} can use.`,
  biometricUnenrolled: 'There is no fingerprint or face set up on this device.',
  rearmOffer: 'Turn fingerprint unlock back on?',
  rearmAction: 'Turn on',
  rearmed: 'Fingerprint unlock is on again.',

  // Lost keys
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
    'Removing the screen lock destroys your journal’s Android key. It cannot be recovered. Your entries are still on this phone, but nothing can open them. If you have a saved backup, you can start over and restore its contents.',
  keyGoneRecoverable:
    'Removing the screen lock destroys your journal’s Android key. It cannot be recovered. Your entries are still on this phone, and your recovery key can open them.',
  setScreenLock: 'Set a screen lock first',
  setScreenLockHelp:
    'Android needs a screen lock to hold your journal key. Set a PIN, pattern or password in the device settings, then come back here.',
  checkAgain: 'Check again',

  // How a journal opens
  modes: {
    passphrase: {
      name: 'Passphrase',
      subtitle: 'encryption with a secret you choose',
      detail: (min: number) =>
        `Use at least ${min} characters. Unlike a PIN, a passphrase protects the journal without a device key. There is no account or passphrase reset, so save it in a password manager. A recovery key can reopen this journal; a backup can restore its saved data. Neither exists until you make one.`,
    },
    pin: {
      name: (digits: number) => `${digits}-digit PIN`,
      subtitle: 'encrypted with a PIN that only works on this device',
      detailAndroid: 'Your PIN encrypts the journal together with a key in Android Keystore.',
      detailWeb: 'Your PIN encrypts the journal together with a key in this browser profile.',
    },
    biometric: {
      name: 'Your device unlock',
      subtitle: 'the fingerprint or face this device already asks for',
      detail:
        'Your fingerprint or face opens the journal. Losing the device, removing the enrolled fingerprint or face, or clearing this browser profile can remove access. A saved recovery key helps only if the journal data remains.',
    },
    screenLock: {
      name: 'Your screen lock',
      subtitle: 'the fingerprint, face or PIN you already use',
      detail:
        'Android releases the journal key after you unlock with your screen lock. Removing the screen lock destroys that key. A saved recovery key can still open the journal if its data remains on the phone.',
    },
    browserKey: {
      name: 'Unlocked',
      subtitle: 'still encrypted, opens without asking',
      detail:
        'This browser profile holds the key. Anyone who copies the profile can open your journal without a secret. Losing the profile or clearing its data loses the journal.',
    },
    unlocked: {
      name: 'Unlocked',
      subtitle: 'still encrypted, opens without asking',
      detail:
        'The journal stays encrypted on disk and tied to this device, but asks for nothing before opening. Anyone who has the unlocked phone can open it. If the device is lost or reset, nothing you know can bring the journal back.',
    },
  },
  chooseForSetup: 'How should your journal open?',
  chooseForChange: 'How your journal opens',
  setupIntro: 'Everything you write is encrypted. You can change this later in Settings.',
  changeIntro: 'Changes take effect immediately. Your journal stays encrypted.',
  currentMode: (mode: string) => `Now: ${mode}`,
  keepBackupNote:
    'Keep an encrypted backup off this device. A recovery key cannot restore data from a lost device or cleared storage.',
  useDeviceUnlock: 'Use your device unlock',
  useThisDevice: 'Use this device',
  useThisPassphrase: 'Use this passphrase',
  keepUnlocked: 'Keep unlocked',
  pickAnotherWay: 'Pick another way',
  setupFailures: {
    'needs-device-lock':
      'Your device needs a screen lock before Android can bind the journal key to this phone. Set one first, or choose a PIN or passphrase now.',
    'device-bound-unavailable':
      'This browser could not keep a device-bound journal key. Choose a journal passphrase instead.',
    'biometric-unavailable':
      'This device would not release a secret for the journal. Choose a PIN or passphrase instead.',
    'setup-failed': 'That did not work. Try again, or pick another way.',
  },

  // PIN
  choosePin: 'Choose a PIN',
  chooseFourDigits: 'Choose four digits.',
  repeatPin: 'Type it once more',
  repeatFourDigits: 'Enter the same four digits again.',
  pinsDiffer: 'Those two did not match. Start again.',
  deleteDigit: 'Delete digit',
  pinProgress: (typed: number, total: number) => `PIN progress: ${typed} of ${total} digits`,
  enterPin: 'Enter your PIN to open your journal.',
  wrongPin: 'That PIN is not right.',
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

  // Passphrase
  journalPassphrase: 'Journal passphrase',
  passphrase: 'Passphrase',
  passphraseAgain: 'Once more',
  encryptMyJournal: 'Encrypt my journal',
  passphraseTooShort: (min: number) => `Use at least ${min} characters.`,
  passphrasesDiffer: 'Those two did not match.',
  wrongPassphrase: 'That passphrase is not right.',
  forgotPassphrase: 'Forgotten your passphrase?',
  forgottenPassphrase:
    'Nobody can recover a forgotten passphrase. A saved backup can restore the data it contains.',
  forgottenPassphraseReopen:
    'Nobody can recover a forgotten passphrase. If you saved a recovery key, reopen the app to use it.',
  needsOlderBuild: 'This journal needs an older build',
  plaintextRefused:
    'This build cannot open a journal stored by the old plaintext version. Your files have been left untouched.',

  // Recovery key
  useRecoveryKey: 'Use a recovery key',
  recoveryKey: 'Recovery key',
  recoveryKeyHelp: 'Type the 25 characters you wrote down. Capitals and the dashes do not matter.',
  show: 'Show',
  hide: 'Hide',
  recoveryKeyMistyped: 'Check the recovery key for missing or mistyped characters.',
  recoveryKeyForeign: 'That recovery key is not this journal’s.',
  recoveryKeyAbsent: 'This journal has no recovery key.',
  recoveryOptions: 'Recovery options',

  // A start that failed
  startFailed: 'Couldn’t open your journal',
  windowCannotKeep: 'This window can’t keep a journal',
  startFailures: {
    'private-window': 'Open the app in a normal browser window instead of a private one.',
    'below-baseline': (appName: string) =>
      `This journal comes from a development build of ${appName}, and this version can’t open it. Export it from the build that made it, or start over.`,
    engine: 'The journal didn’t start on this device. Nothing in it was changed.',
    'engine-too-old-android':
      'Android System WebView on this device is too old to open the journal. Update it in Google Play or through a system update, then open the app again.',
    'engine-too-old-web':
      'This browser is too old to keep a journal. Update it, then open this page again.',
    'open-elsewhere': 'Your journal is open in another tab. Close that tab, then try again.',
    'storage-full': 'Not enough free space to open the journal. Free some up, then try again.',
    unreadable: 'The key on this device doesn’t open this journal.',
    unknown: 'If trying again doesn’t help, copy the details into a bug report.',
    'android-plaintext':
      'This phone still has a journal from before Android encryption. Install the conversion build first, then come back to this one.',
  },
  tryOpeningAgain: 'Try opening again',
  restoreOffer:
    'A copy of your journal from before this update is still on this device. Restoring it permanently removes anything saved since that copy was made. If this version cannot open it, try the previous app version.',
  restorePrevious: 'Put the previous journal back',
  restoring: 'Putting it back…',
  restoreFailed: 'That did not work. The copy is still on the device.',
  copyDetails: 'Copy details for a bug report',
  detailsCopied: 'Details copied',
  detailsNotCopied: 'Couldn’t copy them. Select the text below and copy it by hand.',

  // Starting over
  startOver: 'Delete everything and start over',
  startOverConsequences:
    'Starting over permanently deletes every entry, photo and setting on this device and returns to initial setup. You can then restore a saved archive using its own password.',
  keepTrying: 'Keep trying',
  deleting: 'Deleting…',
  resetFailed: 'Could not reset the app. Try again, or close and reopen it first.',
};

const pl: typeof en = {
  openYourJournal: 'Otwórz swój dziennik',
  openMyJournal: 'Otwórz mój dziennik',
  confirmToOpen: 'Potwierdź, że to Ty, aby otworzyć dziennik.',
  confirmToCarryOn: 'Potwierdź, że to Ty, aby przejść dalej.',
  decrypting: 'Odszyfrowywanie…',
  encrypting: 'Szyfrowanie…',
  didNotWork: 'Nie udało się.',
  didNotOpen:
    'Dziennik się nie otworzył. Jeśli jest otwarty w innej karcie, zamknij ją i spróbuj ponownie.',
  accessUnreadable:
    'Nie udało się odczytać, jak otwiera się Twój dziennik. Zamknij aplikację i otwórz ją ponownie, aby sprawdzić ustawienia dostępu.',
  accessBusy: 'Trwa jeszcze inna zmiana dostępu. Spróbuj ponownie.',

  unlock: 'Odblokuj',
  unlockWithDevice: 'Odblokuj tym urządzeniem',
  waitingForAndroid: 'Czekam na Androida…',
  useDevicePin: 'Użyj PIN-u urządzenia',
  cancelled: 'Anulowano.',
  deviceNotConfirmed: 'To urządzenie nie potwierdziło, że to Ty.',
  biometricNotWorking: 'Odcisk palca lub twarz nie działa?',
  biometricPaused:
    'Odblokowanie odciskiem palca jest wstrzymane. Otwórz dziennik PIN-em urządzenia.',
  biometricLockedOut:
    'Za dużo prób. Czujnik przez chwilę nie przyjmie kolejnej, ale PIN urządzenia nadal działa.',
  biometricUnavailable: (appName) =>
    `Na tym urządzeniu aplikacja ${appName} nie może sprawdzić odcisku palca ani twarzy.`,
  biometricUnenrolled: 'Na tym urządzeniu nie ma zapisanego odcisku palca ani twarzy.',
  rearmOffer: 'Włączyć znowu odblokowanie odciskiem palca?',
  rearmAction: 'Włącz',
  rearmed: 'Odblokowanie odciskiem palca znów działa.',

  cannotGetIn: 'Nie możesz wejść?',
  recoveryKeyIsForThis: 'Jeśli masz klucz odzyskiwania, przyda się właśnie teraz.',
  backupHelp:
    'Jeśli masz zapisaną kopię zapasową, odtworzysz jej zawartość za pomocą jej własnego hasła. Tego, co było tylko na tym urządzeniu, nie da się odzyskać bez klucza lokalnego lub klucza odzyskiwania.',
  androidCouldNotUnlock:
    'Android nie odblokował dziennika. Z zapisanej kopii zapasowej można odtworzyć jej zawartość.',
  androidCouldNotUnlockReopen:
    'Android nie odblokował dziennika. Jeśli masz zapisany klucz odzyskiwania, otwórz aplikację ponownie, aby go użyć. Z zapisanej kopii zapasowej można odtworzyć jej zawartość.',
  deviceCouldNotUnlock:
    'To urządzenie nie odblokowało dziennika. Z zapisanej kopii zapasowej można odtworzyć jej zawartość.',
  deviceCouldNotUnlockReopen:
    'To urządzenie nie odblokowało dziennika. Jeśli masz zapisany klucz odzyskiwania, otwórz aplikację ponownie, aby go użyć. Z zapisanej kopii zapasowej można odtworzyć jej zawartość.',
  keyGone: 'Klucz do dziennika przepadł',
  keyGoneForGood:
    'Usunięcie blokady ekranu niszczy klucz dziennika w Androidzie. Nie da się go odzyskać. Twoje wpisy są nadal w telefonie, ale nic ich nie otworzy. Jeśli masz zapisaną kopię zapasową, możesz zacząć od nowa i odtworzyć jej zawartość.',
  keyGoneRecoverable:
    'Usunięcie blokady ekranu niszczy klucz dziennika w Androidzie. Nie da się go odzyskać. Twoje wpisy są nadal w telefonie i otworzy je klucz odzyskiwania.',
  setScreenLock: 'Najpierw ustaw blokadę ekranu',
  setScreenLockHelp:
    'Android potrzebuje blokady ekranu, aby przechować klucz dziennika. Ustaw PIN, wzór lub hasło w ustawieniach urządzenia i wróć tutaj.',
  checkAgain: 'Sprawdź ponownie',

  modes: {
    passphrase: {
      name: 'Hasło',
      subtitle: 'szyfrowanie sekretem, który wybierasz',
      detail: (min) =>
        `Użyj co najmniej ${min} znaków. W odróżnieniu od PIN-u hasło chroni dziennik bez klucza urządzenia. Nie ma konta ani resetowania hasła, więc zapisz je w menedżerze haseł. Klucz odzyskiwania może ponownie otworzyć ten dziennik, a kopia zapasowa odtworzyć zapisane w niej dane. Jednego i drugiego nie ma, dopóki ich nie utworzysz.`,
    },
    pin: {
      name: (digits) => `${digits}-cyfrowy PIN`,
      subtitle: 'szyfrowanie PIN-em, który działa tylko na tym urządzeniu',
      detailAndroid: 'PIN szyfruje dziennik razem z kluczem w magazynie kluczy Androida.',
      detailWeb: 'PIN szyfruje dziennik razem z kluczem w tym profilu przeglądarki.',
    },
    biometric: {
      name: 'Odblokowanie urządzenia',
      subtitle: 'odcisk palca lub twarz, o które to urządzenie już pyta',
      detail:
        'Dziennik otwiera Twój odcisk palca lub twarz. Utrata urządzenia, usunięcie zapisanego odcisku lub twarzy albo wyczyszczenie tego profilu przeglądarki może odebrać dostęp. Zapisany klucz odzyskiwania pomoże tylko wtedy, gdy dane dziennika pozostaną.',
    },
    screenLock: {
      name: 'Blokada ekranu',
      subtitle: 'odcisk palca, twarz lub PIN, których już używasz',
      detail:
        'Android wydaje klucz dziennika po odblokowaniu ekranu. Usunięcie blokady ekranu niszczy ten klucz. Zapisany klucz odzyskiwania nadal otworzy dziennik, jeśli jego dane pozostaną w telefonie.',
    },
    browserKey: {
      name: 'Bez blokady',
      subtitle: 'nadal zaszyfrowany, otwiera się bez pytania',
      detail:
        'Klucz jest w tym profilu przeglądarki. Kto skopiuje profil, otworzy Twój dziennik bez żadnego sekretu. Utrata profilu lub wyczyszczenie jego danych oznacza utratę dziennika.',
    },
    unlocked: {
      name: 'Bez blokady',
      subtitle: 'nadal zaszyfrowany, otwiera się bez pytania',
      detail:
        'Dziennik pozostaje zaszyfrowany na dysku i związany z tym urządzeniem, ale otwiera się bez pytania. Otworzy go każdy, kto ma odblokowany telefon. Po utracie lub zresetowaniu urządzenia nic, co pamiętasz, nie przywróci dziennika.',
    },
  },
  chooseForSetup: 'Jak ma się otwierać Twój dziennik?',
  chooseForChange: 'Jak otwiera się Twój dziennik',
  setupIntro: 'Wszystko, co piszesz, jest szyfrowane. Możesz to później zmienić w Ustawieniach.',
  changeIntro: 'Zmiany działają od razu. Dziennik pozostaje zaszyfrowany.',
  currentMode: (mode) => `Teraz: ${mode}`,
  keepBackupNote:
    'Trzymaj zaszyfrowaną kopię zapasową poza tym urządzeniem. Klucz odzyskiwania nie przywróci danych z utraconego urządzenia ani z wyczyszczonej pamięci.',
  useDeviceUnlock: 'Użyj odblokowania urządzenia',
  useThisDevice: 'Użyj tego urządzenia',
  useThisPassphrase: 'Użyj tego hasła',
  keepUnlocked: 'Zostaw bez blokady',
  pickAnotherWay: 'Wybierz inny sposób',
  setupFailures: {
    'needs-device-lock':
      'Aby Android mógł związać klucz dziennika z tym telefonem, urządzenie potrzebuje blokady ekranu. Ustaw ją najpierw albo wybierz teraz PIN lub hasło.',
    'device-bound-unavailable':
      'Ta przeglądarka nie może przechować klucza dziennika. Wybierz zamiast tego hasło.',
    'biometric-unavailable':
      'To urządzenie nie wydało sekretu dla dziennika. Wybierz zamiast tego PIN lub hasło.',
    'setup-failed': 'Nie udało się. Spróbuj ponownie albo wybierz inny sposób.',
  },

  choosePin: 'Wybierz PIN',
  chooseFourDigits: 'Wybierz cztery cyfry.',
  repeatPin: 'Wpisz go jeszcze raz',
  repeatFourDigits: 'Wpisz ponownie te same cztery cyfry.',
  pinsDiffer: 'Te dwa PIN-y się różnią. Zacznij od nowa.',
  deleteDigit: 'Usuń cyfrę',
  pinProgress: (typed, total) => `Wpisano ${typed} z ${total} cyfr PIN-u`,
  enterPin: 'Wpisz PIN, aby otworzyć dziennik.',
  wrongPin: 'To nie ten PIN.',
  pinWait: (seconds) => `Za dużo błędnych prób. Spróbuj ponownie za ${seconds} s.`,
  pinWaitOver: 'Możesz znowu wpisać PIN.',
  pinStorageFull: 'Na urządzeniu brakuje miejsca. Zwolnij trochę i wpisz PIN ponownie.',
  pinKeyGonePhone:
    'Ten telefon nie ma już klucza, z którym był związany PIN, więc PIN nie otworzy już dziennika.',
  pinKeyGoneBrowser:
    'Ta przeglądarka nie ma już klucza, z którym był związany PIN, więc PIN nie otworzy już dziennika.',
  forgotPin: 'Nie pamiętasz PIN-u?',
  forgottenPin:
    'Zapomnianego PIN-u nikt nie odzyska. Z zapisanej kopii zapasowej można odtworzyć jej zawartość.',
  forgottenPinReopen:
    'Zapomnianego PIN-u nikt nie odzyska. Jeśli masz zapisany klucz odzyskiwania, otwórz aplikację ponownie, aby go użyć.',

  journalPassphrase: 'Hasło do dziennika',
  passphrase: 'Hasło',
  passphraseAgain: 'Jeszcze raz',
  encryptMyJournal: 'Zaszyfruj mój dziennik',
  passphraseTooShort: (min) => `Użyj co najmniej ${min} znaków.`,
  passphrasesDiffer: 'Te dwa hasła się różnią.',
  wrongPassphrase: 'To nie to hasło.',
  forgotPassphrase: 'Nie pamiętasz hasła?',
  forgottenPassphrase:
    'Zapomnianego hasła nikt nie odzyska. Z zapisanej kopii zapasowej można odtworzyć jej zawartość.',
  forgottenPassphraseReopen:
    'Zapomnianego hasła nikt nie odzyska. Jeśli masz zapisany klucz odzyskiwania, otwórz aplikację ponownie, aby go użyć.',
  needsOlderBuild: 'Ten dziennik wymaga starszej wersji',
  plaintextRefused:
    'Ta wersja nie otworzy dziennika zapisanego przez dawną wersję bez szyfrowania. Twoje pliki pozostały nietknięte.',

  useRecoveryKey: 'Użyj klucza odzyskiwania',
  recoveryKey: 'Klucz odzyskiwania',
  recoveryKeyHelp: 'Wpisz 25 zapisanych znaków. Wielkość liter i myślniki nie mają znaczenia.',
  show: 'Pokaż',
  hide: 'Ukryj',
  recoveryKeyMistyped:
    'Sprawdź, czy w kluczu odzyskiwania nie brakuje znaku albo nie ma literówki.',
  recoveryKeyForeign: 'To nie jest klucz odzyskiwania tego dziennika.',
  recoveryKeyAbsent: 'Ten dziennik nie ma klucza odzyskiwania.',
  recoveryOptions: 'Możliwości odzyskania',

  startFailed: 'Nie udało się otworzyć dziennika',
  windowCannotKeep: 'To okno nie może przechować dziennika',
  startFailures: {
    'private-window': 'Otwórz aplikację w zwykłym oknie przeglądarki zamiast w prywatnym.',
    'below-baseline': (appName) =>
      `Ten dziennik pochodzi z rozwojowej wersji aplikacji ${appName} i ta wersja go nie otworzy. Wyeksportuj go w wersji, w której powstał, albo zacznij od nowa.`,
    engine: 'Dziennik nie uruchomił się na tym urządzeniu. Nic się w nim nie zmieniło.',
    'engine-too-old-android':
      'Android System WebView na tym urządzeniu jest za stary, aby otworzyć dziennik. Zaktualizuj go w Google Play lub aktualizacją systemu i otwórz aplikację ponownie.',
    'engine-too-old-web':
      'Ta przeglądarka jest za stara, aby przechować dziennik. Zaktualizuj ją i otwórz tę stronę ponownie.',
    'open-elsewhere': 'Twój dziennik jest otwarty w innej karcie. Zamknij ją i spróbuj ponownie.',
    'storage-full':
      'Za mało wolnego miejsca, aby otworzyć dziennik. Zwolnij trochę i spróbuj ponownie.',
    unreadable: 'Klucz na tym urządzeniu nie pasuje do tego dziennika.',
    unknown: 'Jeśli ponowna próba nie pomoże, skopiuj szczegóły do zgłoszenia błędu.',
    'android-plaintext':
      'Na tym telefonie jest jeszcze dziennik sprzed szyfrowania w Androidzie. Zainstaluj najpierw wersję konwertującą, a potem wróć do tej.',
  },
  tryOpeningAgain: 'Spróbuj otworzyć ponownie',
  restoreOffer:
    'Na tym urządzeniu jest jeszcze kopia dziennika sprzed tej aktualizacji. Przywrócenie jej trwale usunie wszystko, co zapisano później. Jeśli ta wersja jej nie otworzy, spróbuj poprzedniej wersji aplikacji.',
  restorePrevious: 'Przywróć poprzedni dziennik',
  restoring: 'Przywracanie…',
  restoreFailed: 'Nie udało się. Kopia jest nadal na urządzeniu.',
  copyDetails: 'Skopiuj szczegóły do zgłoszenia błędu',
  detailsCopied: 'Szczegóły skopiowane',
  detailsNotCopied: 'Nie udało się ich skopiować. Zaznacz tekst poniżej i skopiuj go ręcznie.',

  startOver: 'Usuń wszystko i zacznij od nowa',
  startOverConsequences:
    'Zaczęcie od nowa trwale usuwa z tego urządzenia wszystkie wpisy, zdjęcia i ustawienia i wraca do początku. Potem możesz odtworzyć zapisane archiwum za pomocą jego własnego hasła.',
  keepTrying: 'Próbuj dalej',
  deleting: 'Usuwanie…',
  resetFailed:
    'Nie udało się zresetować aplikacji. Spróbuj ponownie albo najpierw zamknij ją i otwórz.',
};

export const accessMessages = LOCALE === 'pl' ? pl : en;
