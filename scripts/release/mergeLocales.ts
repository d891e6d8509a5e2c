/**
 * Lays the two languages' builds over each other and writes the one start page that picks between
 * them. A file that both builds have must hold the same bytes in both.
 */
import { cp, mkdir, readFile, readdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { LocaleGraph } from '../../src/boot/boot.ts';
import { writeOfflineWorker } from './offlineWorker.ts';
import { contentSecurityPolicy, makeTemplate } from './startPage.ts';

/**
 * Both builds have this page with different contents, so it is kept out of the comparison and
 * written anew at the end.
 */
const START_PAGE = 'index.html';

/**
 * Gives paths relative to the folder: `build/en/a/b.js` in `build/en` becomes `a/b.js`. The cut
 * counts characters, so the folder must be given without a slash at its end or `./` at its start.
 */
const listFiles = async (folder: string) =>
  (await readdir(folder, { recursive: true, withFileTypes: true }))
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name).slice(folder.length + 1))
    .filter((file) => file !== START_PAGE);

const assertSameBytes = async (file: string, folders: readonly string[]) => {
  const [one, other] = await Promise.all(folders.map((folder) => readFile(join(folder, file))));
  if (!one.equals(other)) throw new Error(`Both languages have ${file}, but it differs`);
};

/**
 * None is refused just like several, so that markup in a new form stops the release instead of
 * yielding a wrong page.
 */
const only = <Match>(matches: Match[], what: string) => {
  if (matches.length !== 1) throw new Error(`Expected one ${what} in the release`);
  return matches[0];
};

/** What the framework wrote into the page of one language. */
const readGraph = (html: string) => {
  const hints = [...html.matchAll(/<link href="([^"]+)" rel="modulepreload">/g)].map(
    ([, url]) => url,
  );
  const styles = [...html.matchAll(/<link href="([^"]+)" rel="stylesheet">/g)].map(
    ([, url]) => url,
  );
  const body = html.slice(html.indexOf('<body'));
  const [, script] = only([...body.matchAll(/<script>([\s\S]*?)<\/script>/g)], 'start script');
  const [app] = only([...script.matchAll(/"[^"]+\/entry\/app\.[^"]+\.js"/g)], 'app entry');
  // `app` still has its quotes, which `JSON.parse` removes. In the script the whole quoted address
  // gives way to `localeGraph.app`, so that the scripts of both languages can be equal and one can
  // serve for both.
  return { hints, styles, app: JSON.parse(app), script: script.replace(app, 'localeGraph.app') };
};

/** Smaller styles stand in the page itself: for each style file, the browser would stop reading the page. */
const SMALL_STYLE_BYTES = 1024;

const includeStyle = async (url: string, target: string) => {
  const style = await readFile(join(target, url), 'utf8');
  // A style with `url(` stays a file, because a relative address in it would be resolved against
  // the page once it stood there.
  return style.length < SMALL_STYLE_BYTES && !style.includes('url(')
    ? `<style>${style.trim()}</style>`
    : `<link href="${url}" rel="stylesheet">`;
};

/** Gives its policy, which holds the checksums of its scripts: no other release has the same. */
const writeStartPage = async (folders: readonly string[], target: string) => {
  // The names follow the order of `folders`: English has to come first, then Polish.
  const [en, pl] = (
    await Promise.all(folders.map((folder) => readFile(join(folder, START_PAGE), 'utf8')))
  ).map(readGraph);
  if (en.script !== pl.script) throw new Error('The two languages start in different ways');

  // Leaves out `styles` and `script`, which the page holds once for both languages.
  const graph = ({ app, hints }: LocaleGraph) => ({ app, hints });
  const isDatabaseWorker = (file: string) => /\/workers\/database-[^/]+\.js$/.test(file);
  // Looks in the merged folder, so the builds must have been copied already. Workers with
  // different names in the two builds would count as two and stop the release.
  const workers = (await listFiles(target)).filter(isDatabaseWorker);
  const databaseWorker = `/${only(workers, 'database worker')}`;
  const urls = [...new Set([...en.styles, ...pl.styles])];
  const styles = await Promise.all(urls.map((url) => includeStyle(url, target)));
  // The replacements are functions because `$` has a special meaning in a replacement string, and
  // styles or scripts may contain it.
  const page = (await makeTemplate({ graphs: { en: graph(en), pl: graph(pl) }, databaseWorker }))
    .replace('%sveltekit.head%', () => styles.join('\n    '))
    .replace('%sveltekit.body%', () => `<script>${en.script}</script>`);

  // The policy is taken once the start script is in place, since its checksum must cover the final
  // text. The tag that is put in afterwards adds no script.
  const policy = contentSecurityPolicy(page);
  const tag = `<meta http-equiv="content-security-policy" content="${policy}">`;
  await writeFile(
    join(target, START_PAGE),
    page.replace('%boot.policy%', () => tag),
  );
  return policy;
};

export const mergeLocales = async (folders: readonly string[], target: string) => {
  const [english, polish] = await Promise.all(folders.map(listFiles));
  const shared = english.filter((file) => polish.includes(file));
  // Has to come before copying, where the second build overwrites the first. As shared files are
  // equal, the order of copying doesn't matter, and a difference is found while the old release
  // still stands.
  await Promise.all(shared.map((file) => assertSameBytes(file, folders)));

  // Clears what an earlier release left behind. The target must not contain the builds, or they
  // would be deleted with it.
  await rm(target, { recursive: true, force: true });
  await mkdir(target, { recursive: true });
  for (const folder of folders) await cp(folder, target, { recursive: true });
  const startPageMark = await writeStartPage(folders, target);
  // The list is made after everything is merged. It lacks the start page, whose policy is passed
  // on instead as the mark of this release.
  await writeOfflineWorker(target, await listFiles(target), startPageMark);
};
