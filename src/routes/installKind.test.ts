import { expect, test } from 'vitest';
import { chooseInstallKind, installedAppBeginsEmpty } from './installKind.ts';

const webKit = 'AppleWebKit/605.1.15 (KHTML, like Gecko)';
const mac = `Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) ${webKit}`;
const chrome = 'Chrome/143.0.0.0 Safari/537.36';

test.each([
  ['an iPhone', `Mozilla/5.0 (iPhone; CPU iPhone OS 18_7) ${webKit} Version/26.0`, 5, 'ios', true],
  ['an iPad that calls itself a Mac', `${mac} Version/26.0 Safari/605.1.15`, 5, 'ios', true],
  ['Safari on a Mac', `${mac} Version/26.0 Safari/605.1.15`, 0, 'mac-safari', true],
  ['Chrome on a Mac', `${mac} ${chrome}`, 0, 'desktop-menu', false],
  [
    'Firefox on a phone',
    'Mozilla/5.0 (Android 16; Mobile) Firefox/146.0',
    5,
    'android-menu',
    false,
  ],
  ['Firefox on a computer', 'Mozilla/5.0 (X11; Linux) Firefox/146.0', 0, 'firefox-desktop', true],
])('%s', (_, userAgent, touchPoints, kind, beginsEmpty) => {
  const browser = { userAgent, touchPoints, installed: false, promptReady: false };
  expect(chooseInstallKind(browser)).toBe(kind);
  expect(installedAppBeginsEmpty(userAgent)).toBe(beginsEmpty);
  expect(chooseInstallKind({ ...browser, promptReady: true })).toBe('prompt');
  expect(chooseInstallKind({ ...browser, installed: true, promptReady: true })).toBeUndefined();
});
