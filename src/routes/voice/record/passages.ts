/** What is read aloud while the person has chosen nothing of their own. */
import { getPassageLocale, makePassageKey } from '#lib/audio/analysis/passage.ts';
import { activeLocale, type Locale } from '#lib/messages/locale.ts';

/** Their length is known to whoever compares two readings: a changed text needs another key. */
const BUILT_IN: Readonly<Record<Locale, string>> = {
  en: 'Sunlight looks plain until it meets a shower of rain. Each falling drop bends the light, splits it into colours, and sends them back towards whoever is watching. That is how a broad arch appears above the fields, red along its outer edge and violet within. An old story puts a jar of gold where the arch touches the ground. Children still set off to find it, but the far end moves away as quickly as they walk. Perhaps that is why we call a hopeful journey chasing rainbows, and why nobody comes home sorry to have gone.',
  pl: 'Północny wiatr i słońce sprzeczały się kiedyś, które z nich ma więcej siły. Drogą szedł akurat wędrowiec w ciepłym płaszczu, więc umówiły się, że wygra to, które pierwsze skłoni go do zdjęcia okrycia. Wiatr dmuchnął z całej mocy, lecz im bardziej się starał, tym ciaśniej wędrowiec otulał się płaszczem. W końcu zabrakło mu tchu i dał za wygraną. Wtedy zaświeciło słońce, łagodnie i jasno, a po krótkiej chwili płaszcz wisiał już na ramieniu. Wiatr musiał przyznać, że ciepło potrafi więcej niż siła.',
};

export interface Passage {
  readonly text: string;
  /** By which its readings are compared. */
  readonly key: string;
  readonly locale: Locale;
}

export const builtInPassage = (locale = activeLocale()): string => BUILT_IN[locale];

/** `ownText` is empty while the person has none. */
export const currentPassage = (ownText: string, locale = activeLocale()): Passage => {
  const own = ownText.trim();
  const key = makePassageKey(locale, own || null);
  return { text: own || BUILT_IN[locale], key, locale: getPassageLocale(key) ?? locale };
};
