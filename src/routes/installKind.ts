/** Which way a browser can install the app. */
import { isNative } from '#lib/native/platform.ts';

export type InstallKind =
  /** The browser has handed over its own question. */
  'prompt' | 'ios' | 'android-menu' | 'firefox-desktop' | 'mac-safari' | 'desktop-menu';

export interface InstallSurroundings {
  readonly userAgent: string;
  readonly touchPoints: number;
  readonly installed: boolean;
  readonly promptReady: boolean;
}

/** None where the app runs installed already. */
export const chooseInstallKind = ({
  userAgent,
  touchPoints,
  installed,
  promptReady,
}: InstallSurroundings): InstallKind | undefined => {
  const isMac = userAgent.includes('Macintosh');
  if (installed) return undefined;
  if (promptReady) return 'prompt';
  // A tablet can call itself a Mac; only the touch screen gives it away.
  if (/iPhone|iPad|iPod/.test(userAgent) || (isMac && touchPoints > 1)) return 'ios';
  if (userAgent.includes('Android')) return 'android-menu';
  if (userAgent.includes('Firefox/')) return 'firefox-desktop';
  // Other browsers name Safari, too, but without its version.
  if (isMac && /Version\/[\d.]+ Safari\//.test(userAgent)) return 'mac-safari';
  return 'desktop-menu';
};

/**
 * An app installed from Safari or Firefox has storage of its own, and begins without the journal. On
 * Android, and in browsers built on Chrome, the app shares the browser's storage.
 */
export const installedAppBeginsEmpty = (userAgent = navigator.userAgent) =>
  !/Android|Chrome\//.test(userAgent);

const INSTALLED_DISPLAYS = ['standalone', 'fullscreen', 'minimal-ui', 'window-controls-overlay'];

export const runsInstalled = () =>
  INSTALLED_DISPLAYS.some((mode) => matchMedia(`(display-mode: ${mode})`).matches) ||
  (navigator as { standalone?: boolean }).standalone === true ||
  isNative() ||
  document.referrer.startsWith('android-app://');

/** In an installed app without a journal, there may still be one in the browser. */
export const mayComeFromBrowser = () => runsInstalled() && !isNative() && installedAppBeginsEmpty();
