/** Serves the emulated phone shell beside the development server's app. */
import { rolldown } from 'rolldown';
import type { Plugin } from 'vite';

const ADDRESS = '/phone-shell-installer.js';

/** The classic script that puts the emulated phone on a page; `module` is where its plugins load from. */
export const bundleInstaller = async (module: string) => {
  const build = await rolldown({
    input: 'src/phone-shell/installer.ts',
    transform: { define: { PHONE_SHELL_MODULE: JSON.stringify(module) } },
  });
  const { output } = await build.generate({ format: 'iife', codeSplitting: false });
  await build.close();
  return output[0].code;
};

export const phoneShell = {
  tag: `<script src="${ADDRESS}"></script>`,
  plugin: (): Plugin => ({
    name: 'emulated-phone-shell',
    configureServer(server) {
      server.middlewares.use(ADDRESS, (_request, response) => {
        void bundleInstaller('/src/phone-shell/index.ts').then((code) => {
          response.setHeader('content-type', 'text/javascript');
          response.end(code);
        });
      });
    },
  }),
};
