/** A host of its own for each journey: releases are published on it, and it can be switched off. */
import { createHash } from 'node:crypto';
import {
  cpSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { version } from '../../scripts/release/version.ts';
import { serveRelease } from '../../scripts/serve.ts';
import { test as base } from './journey.ts';

const BUILT = 'build';

interface ReleaseChanges {
  readonly version: string;
  /** The newest schema that the release knows. */
  readonly schema?: number;
}

export interface Host {
  readonly address: string;
  /** Puts a release in the place of the one before, of which no file is left. */
  publish(changes?: ReleaseChanges): void;
  goOffline(): void;
}

const inlineScriptSums = (html: string) =>
  [...html.matchAll(/<script>([\s\S]*?)<\/script>/g)].map(([, script]) =>
    createHash('sha256').update(script).digest('base64'),
  );

/**
 * Makes another release of the built one, with something to tell, and with other names for all that
 * is named after its content.
 */
const changeRelease = (folder: string, changes: ReleaseChanges) => {
  const files = readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name));
  const immutable = files.filter((file) => file.includes('/_app/immutable/'));
  const names = new Set(immutable.map((file) => basename(file)));
  const rename = (name: string) => name.replace(/\.(\w+)$/, `-${changes.version}.$1`);
  const startPage = join(folder, 'index.html');
  const before = inlineScriptSums(readFileSync(startPage, 'utf8'));

  let schemas = 0;
  for (const file of files.filter((name) => /\.(js|css|html)$/.test(name))) {
    const text = readFileSync(file, 'utf8')
      .replaceAll(version, changes.version)
      .replace(/[\w.-]+\.(js|css|wasm)\b/g, (name) => (names.has(name) ? rename(name) : name))
      .replace('announce:!1', 'announce:!0')
      .replace(/latestVersion:\d+/g, (known) => {
        schemas += 1;
        return changes.schema ? `latestVersion:${changes.schema}` : known;
      });
    writeFileSync(file, text);
  }
  if (schemas === 0) throw new Error('The release names its newest schema in another way now');
  for (const file of immutable) renameSync(file, join(file, '..', rename(basename(file))));

  const after = inlineScriptSums(readFileSync(startPage, 'utf8'));
  for (const file of [startPage, join(folder, 'service-worker.js')]) {
    const text = before.reduce(
      (changed, sum, index) => changed.replaceAll(sum, after[index]),
      readFileSync(file, 'utf8'),
    );
    writeFileSync(file, text);
  }
};

export const test = base.extend<{ host: Host }>({
  // eslint-disable-next-line no-empty-pattern -- Playwright reads what a fixture needs from here.
  host: async ({}, use) => {
    const folder = mkdtempSync(join(tmpdir(), 'tavelind-host-'));
    const publish = (changes?: ReleaseChanges) => {
      rmSync(folder, { recursive: true, force: true });
      cpSync(BUILT, folder, { recursive: true });
      if (changes) changeRelease(folder, changes);
    };
    publish();
    const server = await serveRelease(0, folder);
    await use({ address: server.address, publish, goOffline: server.stop });
    server.stop();
    rmSync(folder, { recursive: true, force: true });
  },
  baseURL: ({ host }, use) => use(host.address),
  serviceWorkers: 'allow',
});
