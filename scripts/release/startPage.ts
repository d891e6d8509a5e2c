/** Makes the start page: the boot code and the splash inlined, the two languages' modules joined. */
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { rolldown } from 'rolldown';
import type { LocaleGraph } from '../../src/boot/boot.ts';
import { splashStyle, type SplashPalette } from '../../src/boot/splashStyle.ts';
import { palettes, type Palette } from '../../src/lib/theme/palettes.ts';

const bundleBootScript = async (constants: Record<string, string>) => {
  const build = await rolldown({
    input: 'src/boot/boot.ts',
    transform: {
      // A browser that is too old for the app must still be able to read that it is.
      target: 'es2015',
      define: {
        LOCALE: '"en"',
        'import.meta.env.MODE': '"production"',
        'import.meta.env.DEV': 'false',
        ...constants,
      },
    },
  });
  const { output } = await build.generate({ format: 'iife', minify: true, codeSplitting: false });
  await build.close();
  return output[0].code.trim();
};

const forSplash = (palette: Palette): SplashPalette => ({
  name: palette.name,
  stripes: palette.stripes,
  lightGround: palette.light.bg,
  darkGround: palette.dark.bg,
});

/** What only the built release knows. */
interface Release {
  readonly graphs: Record<string, LocaleGraph>;
  /** The address of the database's worker. */
  readonly databaseWorker: string;
}

/** `src/app.html` with the boot code in its place; `release` is absent in development. */
export const makeTemplate = async (release?: Release) => {
  const [template, script] = await Promise.all([
    readFile('src/app.html', 'utf8'),
    bundleBootScript({
      LOCALE_GRAPHS: JSON.stringify(release?.graphs) ?? 'undefined',
      DATABASE_WORKER: JSON.stringify(release?.databaseWorker) ?? 'undefined',
    }),
  ]);
  const style = splashStyle(palettes.map(forSplash)).replace(/\s+/g, ' ');
  return template.replace('%boot.script%', () => script).replace('%boot.style%', () => style);
};

const sha256 = (text: string) => `'sha256-${createHash('sha256').update(text).digest('base64')}'`;

/** Only what the app itself brings may run, load or be asked for. */
export const contentSecurityPolicy = (html: string) => {
  const inline = [...html.matchAll(/<script>([\s\S]*?)<\/script>/g)].map(([, text]) =>
    sha256(text),
  );
  return [
    "default-src 'self'",
    "frame-src 'none'",
    "worker-src 'self' blob:",
    "connect-src 'self'",
    "font-src 'self'",
    "manifest-src 'self'",
    "img-src 'self' blob: data:",
    "media-src 'self' blob:",
    "object-src 'none'",
    `script-src 'self' 'wasm-unsafe-eval' ${inline.join(' ')}`,
    "style-src 'self' 'unsafe-inline'",
    "base-uri 'self'",
    "form-action 'none'",
  ].join('; ');
};
