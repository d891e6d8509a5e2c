/** What setup and the settings say in the same words. */
import { screenNames } from '#lib/kit/texts/screenNames.ts';
import { isNative } from '#lib/native/platform.ts';

/**
 * The shape of this table binds the Polish one. What differs between the Android app and the web
 * comes as a pair of keys ending in `OnPhone` and `OnWeb`, and the code that shows them has to
 * choose. The decoy name is written out in the two disguise hints, so a new name has to be changed
 * here as well.
 */
const en = {
  colourPalette: 'Colour palette',

  alwaysThere: 'Your journal, photos and support resources are always there.',
  customScale: 'Custom…',

  optionalTopics: 'Optional topics',
  genitalChanges: 'Genital changes',
  genitalChangesHint: 'Size, sensitivity, moisture and skin',
  sexualChanges: 'Sexual changes',
  sexualChangesHint: 'Desire, erections, orgasm and sexual attraction',
  cycleTrackingHint: 'Log bleeding and spotting when you write an entry',

  disguiseApp: 'Disguise app',
  disguiseOnPhone: 'The icon and name become “Notes”, and the app closes briefly to switch',
  disguiseOnWeb: 'The tab shows a “Notes” title and icon, and the app installs under that name',

  homeScreen: 'Home screen',
  browserTab: 'Browser tab',
  lockScreen: 'Lock screen',
  disguiseLimitsOnPhone:
    'While it’s on, the Recents preview is hidden (on Android 12 and older, screenshots too). The real name still shows in App info, in permission prompts, in notification headers and in the widget picker.',
  disguiseLimitsOnWeb:
    'An icon already on your home screen changes when your browser next refreshes it. The app’s real address still appears in the address bar, browser history, bookmarks and site settings.',
};
/**
 * As `typeof en`, a key that is missing or misspelt here fails the type check. A text left in
 * English does not, because each value is merely a string.
 */
const pl: typeof en = {
  colourPalette: 'Paleta kolorów',

  alwaysThere: 'Dziennik, zdjęcia i źródła wsparcia są zawsze pod ręką.',
  customScale: 'Własna…',

  optionalTopics: 'Tematy dodatkowe',
  genitalChanges: 'Zmiany narządów płciowych',
  genitalChangesHint: 'Wielkość, wrażliwość, wilgotność i skóra',
  sexualChanges: 'Zmiany seksualności',
  sexualChangesHint: 'Pożądanie, erekcje, orgazm i pociąg seksualny',
  cycleTrackingHint: 'Zapisuj krwawienie i plamienie przy pisaniu wpisu',

  disguiseApp: 'Kamuflaż aplikacji',
  disguiseOnPhone:
    'Ikona i nazwa zmienią się na „Notatki”, a aplikacja na chwilę się przy tym zamknie',
  disguiseOnWeb: 'Karta pokazuje tytuł i ikonę „Notatki”, a aplikacja instaluje się pod tą nazwą',

  homeScreen: 'Ekran główny',
  browserTab: 'Karta przeglądarki',
  lockScreen: 'Ekran blokady',
  disguiseLimitsOnPhone:
    'Gdy kamuflaż jest włączony, podgląd ostatnich aplikacji jest ukryty (na Androidzie 12 i starszych także zrzuty ekranu). Prawdziwą nazwę nadal widać w informacjach o aplikacji, w pytaniach o uprawnienia, w nagłówkach powiadomień i na liście widżetów.',
  disguiseLimitsOnWeb:
    'Ikona, która już jest na ekranie głównym, zmieni się, gdy przeglądarka ją odświeży. Prawdziwy adres aplikacji nadal widać na pasku adresu, w historii przeglądarki, w zakładkach i w ustawieniach witryny.',
};

/**
 * Chosen once, when the module loads; any locale but `pl` gets English. `optionalTopics` copies
 * its strings from here, so it has to stand below.
 */
export const onboardingTexts = LOCALE === 'pl' ? pl : en;

/**
 * Both texts are required. `optionalTopics` is checked against this with `satisfies`, which keeps
 * its own keys `genital`, `sexual` and `cycle` known to the type checker.
 */
interface Topic {
  readonly title: string;
  readonly subtitle: string;
}

/** What shows only where somebody asks for it. */
export const optionalTopics = {
  genital: {
    title: onboardingTexts.genitalChanges,
    subtitle: onboardingTexts.genitalChangesHint,
  },
  sexual: { title: onboardingTexts.sexualChanges, subtitle: onboardingTexts.sexualChangesHint },
  cycle: { title: screenNames.cycleTracking, subtitle: onboardingTexts.cycleTrackingHint },
} satisfies Record<string, Topic>;

/**
 * A function, so the platform is asked at each call and not while the module loads. The title is
 * the same everywhere; on a phone the subtitle warns that the app closes briefly, in a browser it
 * speaks of the tab.
 */
export const disguiseChoice = (): Topic => ({
  title: onboardingTexts.disguiseApp,
  subtitle: isNative() ? onboardingTexts.disguiseOnPhone : onboardingTexts.disguiseOnWeb,
});
