import { build, type Plugin } from 'vite';
import { expect, test } from 'vitest';
import { withoutVersionCheck } from './framework.ts';

/** An app of one file: the router's, under the name given. */
const buildRouter = (file: string, code: string) => {
  const router: Plugin = {
    name: 'router',
    resolveId: (id) => (id === file ? id : undefined),
    load: (id) => (id === file ? code : undefined),
  };
  return build({
    configFile: false,
    logLevel: 'silent',
    plugins: [withoutVersionCheck(), router],
    build: { write: false, minify: false, rolldownOptions: { input: file } },
  });
};

const ROUTER = '/runtime/app/state/client.svelte.js';
const asks = (first: string) =>
  `console.log({\n\tasync check() {\n\t\t${first}\n\t\treturn fetch('version.json');\n\t}\n})`;

test('no release is built in which the router asks for new versions', async () => {
  const today = asks('if (DEV) return false;');
  const built = await buildRouter(ROUTER, today);
  expect(JSON.stringify(built)).toContain('return false;');
  await expect(buildRouter('/runtime/app/state/renamed.js', today)).rejects.toThrow('another way');
  await expect(buildRouter(ROUTER, asks(''))).rejects.toThrow('another way');
});
