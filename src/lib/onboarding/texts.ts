const en = { colourPalette: 'Colour palette' };
const pl: typeof en = { colourPalette: 'Paleta kolorów' };

export const onboardingTexts = LOCALE === 'pl' ? pl : en;
