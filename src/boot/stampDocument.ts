/**
 * Dresses the start page before its first paint: language, colours, accessibility and disguise.
 * The journal is still closed, so all of it comes from the boot mirror in local storage.
 */

/** The mirror is written by the preferences (`data/prefs/bootCache.ts`): change both together. */
const BOOT_MIRROR_KEY = 'tavelind-boot-prefs';

interface BootMirror {
  readonly disguise?: unknown;
  readonly palette?: string;
  readonly moodPreset?: string;
  readonly theme?: string;
  readonly a11yTextSizeBoost?: unknown;
  readonly a11yLegibilityBoost?: unknown;
  readonly a11yMotionReduce?: unknown;
}

export interface DevicePreferences {
  readonly language: string;
  readonly darkScheme: boolean;
  readonly reducedMotion: boolean;
  /** The phone's own answer: it flips the disguise and ends the process before the mirror is written. */
  readonly launcherIsDisguised?: () => boolean;
}

export const readBootMirror = (storage: () => Storage): BootMirror => {
  try {
    const mirror: unknown = JSON.parse(storage().getItem(BOOT_MIRROR_KEY) ?? '{}');
    return typeof mirror === 'object' && mirror !== null ? mirror : {};
  } catch {
    return {};
  }
};

const isDisguised = (mirror: BootMirror, device: DevicePreferences) => {
  try {
    if (device.launcherIsDisguised) return device.launcherIsDisguised() === true;
  } catch {
    // The mirror's answer stands.
  }
  return mirror.disguise === true;
};

const rename = (link: Element | null, from: string, to: string) =>
  link?.setAttribute('href', (link.getAttribute('href') ?? '').replace(from, to));

/** `savedLocale` is what the locale key holds now, or nothing where storage fails. */
export const stampDocument = (
  page: Document,
  mirror: BootMirror,
  savedLocale: string | null,
  device: DevicePreferences,
) => {
  const root = page.documentElement;
  const disguised = isDisguised(mirror, device);
  const { palette, moodPreset, theme } = mirror;

  if (disguised) root.dataset.palette = 'notes';
  else if (palette) root.dataset.palette = palette;
  if (moodPreset) root.dataset.moodPreset = moodPreset;
  const followsSystem = !theme || theme === 'system';
  root.dataset.theme = followsSystem ? (device.darkScheme ? 'dark' : 'light') : theme;
  if (disguised) root.dataset.disguised = '';

  root.dataset.a11yTextSize = mirror.a11yTextSizeBoost === true ? 'boost' : 'normal';
  root.dataset.a11yLegibility = mirror.a11yLegibilityBoost === true ? 'boost' : 'normal';
  const stillness = mirror.a11yMotionReduce === true || device.reducedMotion;
  root.dataset.a11yMotion = stillness ? 'reduce' : 'normal';

  const icon = disguised ? 'notes' : (palette ?? 'trans');
  rename(page.querySelector('link[rel~="icon"]'), 'favicon-trans.svg', `favicon-${icon}.svg`);

  const manifest = page.querySelector('link[rel="manifest"]');
  if (disguised) {
    rename(manifest, 'manifest.webmanifest', 'manifest-notes.webmanifest');
    const touchIcon = page.querySelector('link[rel="apple-touch-icon"]');
    rename(touchIcon, 'apple-touch-icon.png', 'apple-touch-icon-notes.png');
  }

  const known = savedLocale === 'en' || savedLocale === 'pl';
  const polish = /^pl/i.test(known ? savedLocale : device.language);
  if (disguised) page.title = polish ? 'Notatki' : 'Notes';
  if (polish) rename(manifest, '.webmanifest', '-pl.webmanifest');
};
