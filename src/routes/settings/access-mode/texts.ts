const en = {
  recoveryKeyKeepsWorking: 'Your recovery key keeps working whichever opening mode you choose.',
  whenItLocks: 'When your journal locks',
  lockingOnTheWeb:
    'Your journal stays open while the app is in view. Locking closes it in this browser and lets go of its key.',
  opensWithoutLock: 'Your journal opens without a lock.',
  atLeastCharacters: (min: number) => `at least ${min} characters`,
  changePin: 'Change your PIN',
  pinChanged: 'PIN changed.',
};

const pl: typeof en = {
  recoveryKeyKeepsWorking:
    'Twój klucz odzyskiwania działa nadal, niezależnie od wybranego sposobu otwierania.',
  whenItLocks: 'Kiedy dziennik się blokuje',
  lockingOnTheWeb:
    'Dopóki aplikację widać na ekranie, dziennik pozostaje otwarty. Blokada zamyka go w tej przeglądarce. Jego klucz znika z pamięci do następnego odblokowania.',
  opensWithoutLock: 'Twój dziennik otwiera się bez blokady.',
  atLeastCharacters: (min) => `co najmniej ${min} znaków`,
  changePin: 'Zmień PIN',
  pinChanged: 'Zmieniono PIN.',
};

export const texts = LOCALE === 'pl' ? pl : en;
