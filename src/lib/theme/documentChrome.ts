/**
 * The page's outward look: what selects its colours on the root, and what the browser shows of it
 * from outside. The start page stamps the same before the first paint (`src/boot/stampDocument.ts`).
 */
import { DISGUISE_PALETTE } from '#lib/data/prefs/bootCache.ts';
import type { Preferences } from '#lib/data/prefs/preferenceTables.ts';
import { pickDisguised, resolveDocumentTitle } from '#lib/disguise/disguise.ts';
import type { Locale } from '#lib/messages/locale.ts';
import { applyStatusBarIcons } from '#lib/native/statusBarBridge.ts';
import { refreshBrandMotif } from './brandMotif.svelte.ts';

export type ChromePreferences = Pick<
  Preferences,
  | 'disguise'
  | 'palette'
  | 'moodPreset'
  | 'theme'
  | 'a11yTextSizeBoost'
  | 'a11yLegibilityBoost'
  | 'a11yMotionReduce'
>;

/** What the device asks for, by its media queries. */
export interface DeviceMedia {
  readonly prefersDark: boolean;
  readonly prefersReducedMotion: boolean;
}

export interface DocumentChrome {
  readonly palette: string;
  readonly moodPreset: string;
  readonly theme: 'light' | 'dark';
  readonly a11yTextSize: 'boost' | 'normal';
  readonly a11yLegibility: 'boost' | 'normal';
  readonly a11yMotion: 'reduce' | 'normal';
  readonly icon: string;
  readonly manifest: string;
}

/** `journalShowing`: the journal is open and no gate stands before it. Only then a disguise ends. */
export const computeDocumentChrome = (
  preferences: ChromePreferences,
  media: DeviceMedia,
  journalShowing = false,
): DocumentChrome => {
  const { disguise, palette, moodPreset, theme } = preferences;
  const systemTheme = media.prefersDark ? 'dark' : 'light';
  const stillness = preferences.a11yMotionReduce || media.prefersReducedMotion;
  return {
    palette: disguise && !journalShowing ? DISGUISE_PALETTE : palette,
    moodPreset,
    theme: theme === 'system' ? systemTheme : theme,
    a11yTextSize: preferences.a11yTextSizeBoost ? 'boost' : 'normal',
    a11yLegibility: preferences.a11yLegibilityBoost ? 'boost' : 'normal',
    a11yMotion: stillness ? 'reduce' : 'normal',
    icon: `favicon-${pickDisguised(disguise, palette, DISGUISE_PALETTE)}.svg`,
    manifest: pickDisguised(disguise, 'manifest.webmanifest', 'manifest-notes.webmanifest'),
  };
};

export interface ChromeNames {
  readonly disguised: boolean;
  readonly appName: string;
  readonly decoyName: string;
  readonly locale: Locale;
}

/** Dresses the page, then has the colours of the flag worked out anew. */
export const applyDocumentChrome = (
  page: Document,
  chrome: DocumentChrome,
  { disguised, appName, decoyName, locale }: ChromeNames,
) => {
  const { palette, moodPreset, theme, a11yTextSize, a11yLegibility, a11yMotion } = chrome;
  const root = page.documentElement;
  Object.assign(root.dataset, {
    palette,
    moodPreset,
    theme,
    a11yTextSize,
    a11yLegibility,
    a11yMotion,
  });

  const { title, icon } = resolveDocumentTitle({
    disguised,
    appName,
    decoyName,
    icon: chrome.icon,
  });
  page.title = title;

  const pointLink = (relation: string, file: string) =>
    page.querySelector(`link[rel~="${relation}"]`)?.setAttribute('href', `/${file}`);
  pointLink('icon', icon);
  pointLink(
    'apple-touch-icon',
    pickDisguised(disguised, 'apple-touch-icon.png', 'apple-touch-icon-notes.png'),
  );
  pointLink(
    'manifest',
    locale === 'pl' ? chrome.manifest.replace('.webmanifest', '-pl.webmanifest') : chrome.manifest,
  );

  const ground = getComputedStyle(page.body).backgroundColor;
  page.querySelector('meta[name="theme-color"]')?.setAttribute('content', ground);

  applyStatusBarIcons(theme);
  refreshBrandMotif(page);
};
