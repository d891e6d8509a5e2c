/** The ways in which a journal can open, and choosing one. */
const en = {
  modes: {
    passphrase: {
      name: 'Passphrase',
      subtitle: 'encryption with a secret you choose',
      detail: (min: number) =>
        `Use at least ${min} characters. Unlike a PIN, a passphrase protects the journal without a device key. There is no account or passphrase reset, so save it in a password manager that only you can open. A recovery key can reopen this journal; a backup can restore its saved data. Neither exists until you make one.`,
    },
    pin: {
      name: (digits: number) => `${digits}-digit PIN`,
      subtitle: 'encrypted with a PIN that only works on this device',
      detailAndroid: 'Your PIN encrypts the journal together with a key in Android Keystore.',
      detailWeb:
        'Your PIN encrypts the journal together with a key in this browser profile. Anyone who copies the profile can try every PIN: only a passphrase holds against that.',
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
  noPrivateWindow: 'In a private (incognito) window, the journal is gone as soon as you close it.',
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
    'storage-full': 'Not enough free space to keep a journal. Free some up, then try again.',
    'setup-failed': 'That did not work. Try again, or pick another way.',
  },
};

const pl: typeof en = {
  modes: {
    passphrase: {
      name: 'Hasło',
      subtitle: 'szyfrowanie hasłem, które wybierasz',
      detail: (min) =>
        `Użyj co najmniej ${min} znaków. W odróżnieniu od PIN-u hasło chroni dziennik bez klucza urządzenia. Nie ma tu konta, więc hasła nikt nie zresetuje: zapisz je w menedżerze haseł, do którego nikt inny nie ma dostępu. Dziennik otworzy też klucz odzyskiwania, a dane przywróci kopia zapasowa, ale najpierw trzeba je utworzyć.`,
    },
    pin: {
      name: (digits) => `${digits}-cyfrowy PIN`,
      subtitle: 'szyfrowanie PIN-em, który działa tylko na tym urządzeniu',
      detailAndroid: 'Dziennik jest szyfrowany twoim PIN-em i kluczem z magazynu kluczy Androida.',
      detailWeb:
        'Dziennik jest szyfrowany twoim PIN-em i kluczem z tego profilu przeglądarki. Kto skopiuje profil, może wypróbować każdy PIN: przed tym chroni tylko hasło.',
    },
    biometric: {
      name: 'Blokada urządzenia',
      subtitle: 'odcisk palca lub twarz, którymi odblokowujesz to urządzenie',
      detail:
        'Otworzysz dziennik odciskiem palca lub twarzą. Możesz stracić dostęp, jeśli zgubisz urządzenie, usuniesz z niego zapisany odcisk palca lub skan twarzy albo wyczyścisz ten profil przeglądarki. Zapisany klucz odzyskiwania pomoże tylko wtedy, gdy dane dziennika ocaleją.',
    },
    screenLock: {
      name: 'Blokada ekranu',
      subtitle: 'odcisk palca, twarz lub PIN, których już używasz',
      detail:
        'Android wydaje klucz dziennika po odblokowaniu ekranu. Usunięcie blokady ekranu niszczy ten klucz. Zapisany klucz odzyskiwania nadal otworzy dziennik, jeśli jego dane będą nadal w telefonie.',
    },
    browserKey: {
      name: 'Bez blokady',
      subtitle: 'nadal szyfrowany, otwiera się bez pytania',
      detail:
        'Klucz jest w tym profilu przeglądarki. Kto skopiuje profil, otworzy twój dziennik bez żadnego hasła. Utrata profilu lub wyczyszczenie jego danych oznacza utratę dziennika.',
    },
    unlocked: {
      name: 'Bez blokady',
      subtitle: 'nadal szyfrowany, otwiera się bez pytania',
      detail:
        'Dziennik pozostaje zaszyfrowany i powiązany z tym urządzeniem, ale otwiera się bez pytania. Otworzy go każdy, kto ma w ręku ten telefon, gdy jest odblokowany. Jeśli zgubisz lub zresetujesz urządzenie, żadne hasło ani PIN nie przywróci dziennika.',
    },
  },
  chooseForSetup: 'Jak ma się otwierać dziennik?',
  chooseForChange: 'Jak otwiera się dziennik',
  setupIntro: 'Wszystko, co piszesz, jest szyfrowane. Możesz to później zmienić w Ustawieniach.',
  noPrivateWindow: 'W oknie prywatnym (incognito) dziennik znika, gdy tylko je zamkniesz.',
  changeIntro: 'Zmiany działają od razu. Dziennik pozostaje zaszyfrowany.',
  currentMode: (mode) => `Teraz: ${mode}`,
  keepBackupNote:
    'Trzymaj zaszyfrowaną kopię zapasową poza tym urządzeniem. Klucz odzyskiwania nie przywróci danych z utraconego urządzenia ani z wyczyszczonej pamięci.',
  useDeviceUnlock: 'Użyj blokady urządzenia',
  useThisDevice: 'Użyj tego urządzenia',
  useThisPassphrase: 'Użyj tego hasła',
  keepUnlocked: 'Zostaw bez blokady',
  pickAnotherWay: 'Wybierz inny sposób',
  setupFailures: {
    'needs-device-lock':
      'Bez blokady ekranu Android nie może powiązać klucza dziennika z tym telefonem. Najpierw ją ustaw albo wybierz teraz PIN lub hasło.',
    'device-bound-unavailable':
      'Ta przeglądarka nie może przechować klucza dziennika. Wybierz hasło.',
    'biometric-unavailable':
      'To urządzenie nie udostępniło klucza do dziennika. Wybierz PIN lub hasło.',
    'storage-full': 'Za mało wolnego miejsca na dziennik. Zwolnij trochę i spróbuj ponownie.',
    'setup-failed': 'Nie udało się. Spróbuj ponownie albo wybierz inny sposób.',
  },
};

export const accessModeTexts = LOCALE === 'pl' ? pl : en;
