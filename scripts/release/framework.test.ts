/*
 * Builds the installed router's files through `withOwnHabits` and checks that its replacements
 * take hold. Then it spoils the input in two ways, by a renamed file and by altered code, and
 * expects the build to fail each time. Nothing is written to disk.
 */
import { readFileSync } from 'node:fs';
import { build, type Plugin } from 'vite';
import { expect, test } from 'vitest';
import { withOwnHabits } from './framework.ts';

const kit = 'node_modules/@sveltejs/kit/src';
/**
 * These names serve as module ids and end just as the paths in `habits` do, which is how the
 * plugin recognises them.
 */
const files = ['/runtime/app/state/client.svelte.js', '/runtime/client/client.js'];
const installed = Object.fromEntries(files.map((file) => [file, readFileSync(kit + file, 'utf8')]));

/** An app of the router's files alone, each by its name. */
const buildRouter = (modules: Record<string, string>) => {
  const names = Object.keys(modules);
  const router: Plugin = {
    name: 'router',
    enforce: 'pre',
    // Whatever else the router imports stays external, so the build needs none of the framework's
    // other files.
    resolveId: (id) => (names.includes(id) ? id : { id, external: true }),
    load: (id) => modules[id],
  };
  return build({
    configFile: false,
    logLevel: 'silent',
    plugins: [withOwnHabits(), router],
    build: { write: false, minify: false, rolldownOptions: { input: names } },
  });
};

test('no release is built in which the router has gone back to its own habits', async () => {
  const built = JSON.stringify(await buildRouter(installed));
  expect(built).not.toContain('if (DEV) return false;');
  const [state, client] = files;
  const changed = installed[client].replace('_app.hooks.init', '_app.hooks.start');
  // Under its new name the state file never reaches a replacement, so only the check in
  // `generateBundle` can notice. The altered client fails earlier, in `transform`.
  const moved = { '/renamed.js': installed[state], [client]: installed[client] };
  for (const router of [moved, { ...installed, [client]: changed }]) {
    await expect(buildRouter(router)).rejects.toThrow('another way');
  }
});
