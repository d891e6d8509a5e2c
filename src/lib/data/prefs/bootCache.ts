/**
 * The few preferences that the start page needs before the journal opens, kept in local storage.
 * The start page reads them in `src/boot/stampDocument.ts`: change both together.
 */
import {
  BOOT_MIRROR_PREFERENCE_KEYS,
  type PreferenceKey,
  type Preferences,
} from './preferenceTables.ts';

const MIRROR_KEY = 'tavelind-boot-prefs';
const ACCESS_MODE_KEY = 'tavelind-boot-access-mode';

/** The neutral colours that a disguised app wears. */
export const DISGUISE_PALETTE = 'notes';

export type BootMirrorSnapshot = Pick<Preferences, (typeof BOOT_MIRROR_PREFERENCE_KEYS)[number]>;

export interface BootMirror {
  read(): Partial<Record<PreferenceKey, unknown>>;
  write(snapshot: BootMirrorSnapshot): void;
  clear(): void;
}

export const bootMirrorSnapshot = (values: Preferences): BootMirrorSnapshot => {
  const snapshot = Object.fromEntries(
    BOOT_MIRROR_PREFERENCE_KEYS.map((key) => [key, values[key]]),
  ) as unknown as BootMirrorSnapshot;
  return values.disguise ? { ...snapshot, palette: DISGUISE_PALETTE } : snapshot;
};

/** What the phone's launcher shows now; null where there is none to ask. */
export const nativeDisguiseState = (): boolean | null => {
  const shell = (globalThis as { androidDisguiseState?: { isDisguised(): unknown } })
    .androidDisguiseState;
  try {
    return shell ? shell.isDisguised() === true : null;
  } catch {
    return null;
  }
};

const readStored = (): Record<string, unknown> => {
  try {
    const mirror: unknown = JSON.parse(localStorage.getItem(MIRROR_KEY) ?? '{}');
    return typeof mirror === 'object' && mirror !== null && !Array.isArray(mirror)
      ? (mirror as Record<string, unknown>)
      : {};
  } catch {
    return {};
  }
};

/** It is first written when a journal opens, and goes with that journal. */
export const bootMirrorExists = () => Object.keys(readStored()).length > 0;

export const makeBootMirror = (): BootMirror => ({
  read() {
    const disguise = nativeDisguiseState();
    return disguise === null ? readStored() : { ...readStored(), disguise };
  },

  write(snapshot) {
    try {
      localStorage.setItem(MIRROR_KEY, JSON.stringify(snapshot));
    } catch {
      // The next start paints the defaults.
    }
  },

  clear() {
    localStorage.removeItem(MIRROR_KEY);
    localStorage.removeItem(ACCESS_MODE_KEY);
  },
});

export type CachedAccessMode = 'pin' | 'passphrase';

/** Which gate the next start will need, so that it can be prepared early. */
export const readCachedAccessMode = (): CachedAccessMode | null => {
  try {
    const mode = localStorage.getItem(ACCESS_MODE_KEY);
    return mode === 'pin' || mode === 'passphrase' ? mode : null;
  } catch {
    return null;
  }
};

export const writeCachedAccessMode = (mode: CachedAccessMode | null) => {
  try {
    if (mode) localStorage.setItem(ACCESS_MODE_KEY, mode);
    else localStorage.removeItem(ACCESS_MODE_KEY);
  } catch {
    // The next start prepares nothing early.
  }
};
