/**
 * Words the notice for when On this day is off, in Polish or English by LOCALE.
 */
const en = {
  off: 'On this day is off',
  turnOn: 'Turn it on to revisit good days from your journal.',
};

const pl: typeof en = {
  off: 'Wspomnienia są wyłączone',
  turnOn: 'Włącz tę funkcję, żeby wracać do dobrych dni z dziennika.',
};

export const texts = LOCALE === 'pl' ? pl : en;
