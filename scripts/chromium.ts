/** Finds the Chromium that tests, journeys and measurements run in. */
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { chromium } from 'playwright';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
/** Chromium without windows, tabs and menus, which Chromium otherwise draws though nobody sees them. */
const bareNames = ['chromium-headless-shell', 'chrome-headless-shell'];

const findOnPath = (wanted: readonly string[]) =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => wanted.map((name) => join(folder, name)))
    .find((file) => existsSync(file));

/** The path of a Chromium: the one in `CHROMIUM`, one on the path, or the browser library's own; else undefined. */
export const findChromium = () => {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const own = chromium.executablePath();
  return findOnPath(names) ?? (existsSync(own) ? own : undefined);
};

/** The Chromium that needs the least processor time, for tests that look only at pages. */
export const findBareChromium = () =>
  process.env.CHROMIUM || (findOnPath(bareNames) ?? findChromium());

/** Installs a missing one: from the system's packages, else from the browser library's own source. */
const provide = (find: () => string | undefined, packages: readonly string[]) => {
  if (find()) return;
  console.log('No Chromium found: installing one…');
  const quiet = { stdio: 'ignore' } as const;
  if (process.getuid?.() === 0 && spawnSync('apt-get', ['--version'], quiet).status === 0) {
    spawnSync('apt-get', ['update', '-qq'], quiet);
    for (const name of packages) {
      if (!find()) spawnSync('apt-get', ['install', '-y', '-qq', name], quiet);
    }
  }
  if (!find()) spawnSync('playwright', ['install', 'chromium'], quiet);
  if (find()) return;
  console.error(
    'This needs Chromium, and it could not be installed here. Install it with your system’s ' +
      'packages (for example "sudo apt install chromium"), or name one in the variable CHROMIUM.',
  );
  process.exit(1);
};

export const provideChromium = () => provide(findChromium, ['chromium']);
export const provideBareChromium = () =>
  provide(findBareChromium, ['chromium-headless-shell', 'chromium']);

/** Of several such lists only the last counts, so it repeats what the browser library leaves out. */
const features = [
  // The address bar's own pages: two more for each page of a test, and slower to load.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'AimEnabled',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
];

/** Nothing may leave the machine, and camera, microphone and prompts answer by themselves. */
export const chromiumArguments = [
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--no-first-run',
  '--disable-quic',
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
  `--disable-features=${features.join(',')}`,
];

/**
 * For pages that only tests look at. Tests keep all processors busy, so more threads only add work. And no
 * page lives long enough to make up for compiling the database's code a second time.
 */
export const testArguments = [
  ...chromiumArguments,
  '--js-flags=--single-threaded --wasm-tiering-budget=2000000000',
];
