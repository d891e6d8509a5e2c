const en = {
  notEnoughSpace:
    'There isn’t enough free space left to save that. Free up some space, then try again.',
};
const pl: typeof en = {
  notEnoughSpace: 'Brakuje wolnego miejsca, żeby to zapisać. Zwolnij trochę i spróbuj ponownie.',
};

export const recordTexts = LOCALE === 'pl' ? pl : en;
