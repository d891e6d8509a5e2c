/*
 * Checks how a browser is described from its user agent text and hints, and what the finished
 * report and its mail link contain. The descriptions run as a table through describeUserAgent. The
 * report tests pass fixed facts to a copy of the report module that is loaded anew for the
 * language they need.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { describeUserAgent } from './describeUserAgent.ts';
import type { ReportFacts } from './problemReport.ts';

/**
 * Stands in for the browser's API and hands back the same hints whichever names are asked for.
 */
const hinting = (hints: object) => ({ getHighEntropyValues: async () => hints });
/**
 * Gives all brands one version that differs from those in the user agent texts, so a result shows
 * which source it came from.
 */
const brands = (...names: string[]) => ({
  fullVersionList: names.map((brand) => ({ brand, version: '124.0.1' })),
});

// Each row holds the user agent text after "Mozilla/5.0 ", the hints or undefined, and the
// expected browser, system and device. The two "Android 10; K" rows differ in their hints: without
// them the device stays empty, with them the real version and model win over the text.
test.each([
  [
    '(Linux; Android 14; Pixel 7 Build/UQ1A.240205.004; wv) Version/4.0 Chrome/124.0.6367.82 Mobile Safari/537.36',
    undefined,
    ['124.0.6367.82', 'Android 14 (build UQ1A.240205.004)', 'Pixel 7'],
  ],
  [
    '(Windows NT 10.0; Win64; x64) Chrome/124.0.0.0 Safari/537.36',
    {
      platform: 'Windows',
      platformVersion: '15.0.0',
      architecture: 'x86',
      bitness: '64',
      ...brands('Chromium', 'Google Chrome', 'Not-A.Brand'),
    },
    ['Google Chrome 124.0.1', 'Windows 11 (15.0.0, x86_64)', ''],
  ],
  [
    '(Windows NT 10.0; Win64; x64) Chrome/124.0.0.0 Safari/537.36',
    undefined,
    ['Chrome 124.0.0.0', 'Windows (NT 10.0, x64)', ''],
  ],
  [
    '(X11; Linux x86_64; rv:125.0) Gecko/20100101 Firefox/125.0',
    undefined,
    ['Firefox 125.0', 'Linux (x86_64)', ''],
  ],
  [
    '(iPhone; CPU iPhone OS 17_4_1 like Mac OS X) Version/17.4.1 Mobile/15E148 Safari/604.1',
    undefined,
    ['Safari 17.4.1', 'iOS 17.4.1', 'iPhone'],
  ],
  [
    '(Linux; Android 10; K) Chrome/124.0.0.0 Mobile Safari/537.36',
    undefined,
    ['Chrome 124.0.0.0', 'Android 10', ''],
  ],
  [
    '(Linux; Android 10; K) aarch64 Chrome/124.0.0.0 Mobile Safari/537.36',
    { platform: 'Android', platformVersion: '14.0.0', model: 'Pixel 7', ...brands('Chromium') },
    ['Chromium 124.0.1', 'Android 14.0.0', 'Pixel 7'],
  ],
  [
    '(Macintosh; Intel Mac OS X 10_15_7) Chrome/124.0.0.0 Safari/537.36 Edg/124.0.2',
    { platform: 'macOS', architecture: 'arm', bitness: '64' },
    ['Microsoft Edge 124.0.2', 'macOS (arm64)', ''],
  ],
  ['something else', undefined, ['?', '?', '']],
])('%s', async (userAgent, hints, [browser, os, device]) => {
  // Rows without hints pass no data object at all, as in a browser that lacks the API.
  const data = hints && hinting(hints);
  expect(await describeUserAgent(`Mozilla/5.0 ${userAgent}`, data)).toEqual({
    browser,
    os,
    device,
  });
});

test('a browser that keeps its hints to itself is described all the same', async () => {
  // The promise rejects, so this passes only while the failure is caught and the text is read
  // instead.
  const refusing = { getHighEntropyValues: () => Promise.reject(new Error('no')) };
  expect((await describeUserAgent('Firefox/125.0', refusing)).browser).toBe('Firefox 125.0');
});

/**
 * Facts of an Android phone, used whole in the English test and partly overridden in the Polish
 * one.
 */
const phone: ReportFacts = {
  appVersion: '1.3.5',
  platform: 'android',
  browser: '124.0.6367.82',
  os: 'Android 14',
  device: 'Pixel 7',
  schema: 125,
  accessMode: 'PIN',
  disguiseOn: true,
  locale: 'en',
};
/**
 * The crash comes from 1.3.4 while the facts say 1.3.5, so the report has to print the version
 * stored with the crash.
 */
const crash = { type: 'TypeError', frames: ['a.js:7:1'], appVersion: '1.3.4', day: '2026-03-01' };

// Takes the stubbed LOCALE away again, so that no test inherits a language.
afterEach(() => vi.unstubAllGlobals());

/**
 * The texts choose their language once, on loading. So LOCALE is set first, then the module cache
 * is emptied, and only then is the report module imported; a cached copy would keep the earlier
 * language.
 */
const inLanguage = async (locale: 'en' | 'pl') => {
  vi.stubGlobal('LOCALE', locale);
  vi.resetModules();
  return import('./problemReport.ts');
};

test('the report names what support needs, the last failure, and leaves room to write', async () => {
  const { buildProblemReport, problemReportMailto } = await inLanguage('en');
  const report = buildProblemReport(phone, crash);
  // Comparing the whole list also fixes the order and the blank lines; the last empty entry stands
  // for the closing line break.
  expect(report.split('\n')).toEqual([
    'Version: 1.3.5',
    'Platform: Android',
    'Device: Pixel 7',
    'WebView: 124.0.6367.82',
    'System: Android 14',
    'Database schema: 125',
    'Access: PIN',
    'Disguise: on',
    'Language: English',
    '',
    'Last error: TypeError (1.3.4, 2026-03-01)',
    '  a.js:7:1',
    '',
    'What happened:',
    '',
  ]);
  // Parsing the link decodes it, so subject and body are compared as a mail program would read
  // them.
  const link = new URL(problemReportMailto(report));
  expect(link.searchParams.get('subject')).toBe('tavelind: problem report');
  expect(link.searchParams.get('body')).toBe(report.replaceAll('\n', '\r\n'));
  // A mail program takes "+" for itself.
  expect(link.search).not.toContain('+');
});

test('in Polish, and without a device or a failure', async () => {
  const { buildProblemReport } = await inLanguage('pl');
  const facts: ReportFacts = {
    ...phone,
    platform: 'web',
    device: '',
    disguiseOn: false,
    locale: 'pl',
  };
  // An empty device and a missing crash leave no line behind, and on the web the browser line has
  // its own label.
  expect(buildProblemReport(facts).split('\n')).toEqual([
    'Wersja: 1.3.5',
    'Platforma: Web',
    'Przeglądarka: 124.0.6367.82',
    'System: Android 14',
    'Schemat bazy danych: 125',
    'Dostęp: PIN',
    'Kamuflaż: wył.',
    'Język: Polski',
    '',
    'Co się stało:',
    '',
  ]);
});
