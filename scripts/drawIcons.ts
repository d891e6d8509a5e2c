/**
 * Draws what the browser and the launcher show of the app, and writes the manifests that name it:
 * `node scripts/drawIcons.ts` after a change of the mark or of a flag.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { chromium, type Page } from 'playwright';
import { LauncherMark, type MarkCrop } from '../src/lib/theme/launcherMark.ts';
import { palettes, type PaletteName } from '../src/lib/theme/palettes.ts';
import { findChromium } from './chromium.ts';

/**
 * A name without a palette gives a mark drawn from no stripes, not an error.
 */
const markOf = (name: PaletteName, crop: MarkCrop, size: number) => {
  const stripes = palettes.find((palette) => palette.name === name)?.stripes ?? [];
  return LauncherMark(stripes, crop, size);
};

const writeSvg = (file: string, drawing: string) => writeFileSync(`static/${file}`, `${drawing}\n`);

/**
 * Photographs the mark in a page whose viewport is exactly as large as the icon, so `size` 192
 * gives 192 × 192 pixels. The body's default margin would push the mark out of place. Calls share
 * one page and replace its content, so each has to be awaited before the next.
 */
const writePng = async (
  page: Page,
  file: string,
  name: PaletteName,
  crop: MarkCrop,
  size: number,
) => {
  // iOS rounds the corners itself and paints what is transparent black.
  const omitBackground = !file.startsWith('apple');
  await page.setViewportSize({ width: size, height: size });
  await page.setContent(`<style>body{margin:0}</style>${markOf(name, crop, size)}`);
  await page.screenshot({ path: `static/${file}`, omitBackground });
};

/** The app's own icons, and those of its disguise. */
const iconSets = [
  { palette: 'trans', suffix: '' },
  { palette: 'notes', suffix: '-notes' },
] as const;

/**
 * The file names are repeated in `manifestIcons`, apart from the `apple-touch-icon` ones, which no
 * manifest lists. Rename them in both places.
 */
const drawLauncherIcons = async (page: Page) => {
  for (const { palette, suffix } of iconSets) {
    writeSvg(`icons/icon${suffix}.svg`, markOf(palette, 'tile', 512));
    writeSvg(`icons/icon${suffix}-maskable.svg`, markOf(palette, 'bleed', 512));
    await writePng(page, `icons/icon${suffix}-192.png`, palette, 'tile', 192);
    await writePng(page, `icons/icon${suffix}-512.png`, palette, 'tile', 512);
    await writePng(page, `icons/icon${suffix}-maskable.png`, palette, 'bleed', 512);
    await writePng(page, `apple-touch-icon${suffix}.png`, palette, 'tile', 180);
  }
};

/**
 * Builds the paths from the set's suffix: `-notes` and `-192.png` give
 * `/icons/icon-notes-192.png`. An SVG fits every size, hence its `any`, while a PNG states the
 * pixels it was drawn with.
 */
const manifestIcons = (suffix: string) => {
  const icon = (purpose: string, file: string, sizes: string) => ({
    src: `/icons/icon${suffix}${file}`,
    type: file.endsWith('svg') ? 'image/svg+xml' : 'image/png',
    sizes,
    purpose,
  });
  return [
    icon('any', '.svg', 'any'),
    icon('maskable', '-maskable.svg', 'any'),
    icon('any', '-192.png', '192x192'),
    icon('any', '-512.png', '512x512'),
    icon('maskable', '-maskable.png', '512x512'),
  ];
};

/**
 * `newEntry` is more than a label: a manifest without it gets the icons of the disguise and no
 * shortcut, so nothing in it points to a journal.
 */
const manifests = [
  {
    file: 'manifest',
    name: 'tavelind',
    description: 'Your journal stays on this device. No account.',
    lang: 'en',
    newEntry: 'New entry',
  },
  {
    file: 'manifest-pl',
    name: 'tavelind',
    description: 'Dziennik zostaje na tym urządzeniu. Bez konta.',
    lang: 'pl',
    newEntry: 'Nowy wpis',
  },
  {
    file: 'manifest-notes',
    name: 'Notes',
    description: 'A place to write things down.',
    lang: 'en',
  },
  {
    file: 'manifest-notes-pl',
    name: 'Notatki',
    description: 'Miejsce na Twoje notatki.',
    lang: 'pl',
  },
];

/**
 * All four share `id`, `start_url` and `scope`, so a browser takes them for one app under
 * different names and not for four apps.
 */
const writeManifests = () => {
  // The colours come from whichever palette stands first in the list, so reordering `palettes`
  // changes them.
  const [{ light }] = palettes;
  for (const { file, name, description, lang, newEntry } of manifests) {
    const manifest = {
      id: '/',
      name,
      short_name: name,
      description,
      lang,
      dir: 'ltr',
      start_url: '/',
      scope: '/',
      display: 'standalone',
      orientation: 'portrait',
      background_color: light.bg,
      theme_color: light.bg,
      icons: manifestIcons(newEntry ? '' : '-notes'),
      ...(newEntry && { shortcuts: [{ name: newEntry, url: '/entry/new/today' }] }),
    };
    writeFileSync(`static/${file}.webmanifest`, `${JSON.stringify(manifest, null, 2)}\n`);
  }
};

// Writing a file doesn't create its folder, so this precedes the icons.
mkdirSync('static/icons', { recursive: true });
for (const { name } of palettes) writeSvg(`favicon-${name}.svg`, markOf(name, 'tile', 64));
writeManifests();

/**
 * Only the PNG files need a browser; the SVG files and manifests are plain text.
 */
const browser = await chromium.launch({ executablePath: findChromium() });
await drawLauncherIcons(await browser.newPage());
await browser.close();
