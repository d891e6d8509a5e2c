/**
 * Keeps a small backup of the release that is about to be published, which the tests of all later ones
 * read: `node scripts/keepBackup.ts` once its version stands in `package.json`.
 */
import { existsSync, writeFileSync } from 'node:fs';
import { svelte } from '@sveltejs/vite-plugin-svelte';
import { createServer } from 'vite';
import { version } from './release/version.ts';
import type * as ReleaseBackup from '../test/backups/releaseBackup.ts';

const file = `test/backups/${version}.tvl`;
if (existsSync(file)) {
  console.error(`${file} stays as ${version} wrote it. Give the next release its version first.`);
  process.exit(1);
}

const vite = await createServer({
  configFile: false,
  logLevel: 'warn',
  define: { LOCALE: '"en"', APP_VERSION: JSON.stringify(version) },
  plugins: [svelte({ configFile: false })],
  optimizeDeps: { noDiscovery: true },
  server: { middlewareMode: true, ws: false },
});
const { writeReleaseBackup } = (await vite.ssrLoadModule(
  '/test/backups/releaseBackup.ts',
)) as typeof ReleaseBackup;
writeFileSync(file, Buffer.concat(await writeReleaseBackup()));
await vite.close();
console.log(`${file} is written: keep it in the repository`);
