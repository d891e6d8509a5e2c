/** Builds the emulated phone shell into `.cache/`, where journeys lay it beside the release. */
import { mkdir, writeFile } from 'node:fs/promises';
import { build } from 'vite';
import { bundleInstaller } from './release/phoneShell.ts';

const folder = '.cache/phone-shell';

// The installer is given `/phone-shell/index.js`, so `base` and the fixed entry name have to agree
// with that path. Strict signatures keep the entry's exports.
await build({
  configFile: false,
  logLevel: 'warn',
  publicDir: false,
  base: '/phone-shell/',
  define: { LOCALE: '"en"', APP_VERSION: '"0"' },
  worker: { format: 'es' },
  build: {
    outDir: folder,
    emptyOutDir: true,
    assetsInlineLimit: 0,
    rolldownOptions: {
      input: 'src/phone-shell/index.ts',
      preserveEntrySignatures: 'strict',
      output: { entryFileNames: 'index.js' },
    },
  },
});
await mkdir(folder, { recursive: true });
// Written after the build, because `emptyOutDir` would delete an installer that was already there.
await writeFile(`${folder}/installer.js`, await bundleInstaller('/phone-shell/index.js'));
