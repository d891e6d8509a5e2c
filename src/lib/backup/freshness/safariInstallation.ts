/** A Safari that could install the app and hasn't: it deletes a site's data after a week unused. */

export type SafariInstallation = 'ios' | 'mac';

interface BrowserTraits {
  readonly userAgent: string;
  /** The page runs as an installed app. */
  readonly standalone: boolean;
  readonly maxTouchPoints: number;
}

/** Browsers that call themselves Safari, too. */
const OTHERS = /Chrome|Chromium|CriOS|FxiOS|Edg|OPR|OPiOS/;
const FIRST_MAC_VERSION = 17;

export const detectSafariInstallation = ({
  userAgent,
  standalone,
  maxTouchPoints,
}: BrowserTraits): SafariInstallation | undefined => {
  if (standalone || !userAgent.includes('Safari/') || OTHERS.test(userAgent)) return undefined;
  const version = /Version\/(\d+)/.exec(userAgent)?.[1];
  if (!version) return undefined;
  const isMac = userAgent.includes('Macintosh');
  // An iPad calls itself a Mac, but no Mac has a touch screen.
  if (/iPhone|iPad|iPod/.test(userAgent) || (isMac && maxTouchPoints > 1)) return 'ios';
  return isMac && Number(version) >= FIRST_MAC_VERSION ? 'mac' : undefined;
};
