import { genitiveOfScaleEnd } from '#lib/messages/vocabularyNames.ts';

const en = {
  notSet: 'Not set',
  dimensionRange: (name: string, low: string, high: string) => `${name}: ${low} to ${high}`,
  mood: 'Mood',
  highlightMode: 'Highlight mode',
};
const pl: typeof en = {
  notSet: 'Nie ustawiono',
  dimensionRange: (name, low, high) =>
    `${name}: od ${genitiveOfScaleEnd(low)} do ${genitiveOfScaleEnd(high)}`,
  mood: 'Nastrój',
  highlightMode: 'Wyróżnianie prezentacji',
};

export const formTexts = LOCALE === 'pl' ? pl : en;
