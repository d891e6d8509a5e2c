/** Where the framework's own habits don't suit a private, offline app. */
import type { Plugin } from 'vite';

const CHECK = 'async check() {\n\t\tif (DEV) return false;';

/**
 * The router asks for `version.json` on every focus and reloads by itself when it changed, which
 * would lock the journal. New releases come only when the person asks for them.
 */
export const withoutVersionCheck = (): Plugin => {
  let isCut = false;
  const assertCut = () => {
    if (isCut) return;
    throw new Error('The router asks for new versions in another way now: cut that out anew');
  };

  return {
    name: 'without-version-check',
    enforce: 'pre',
    transform(code, id) {
      if (!id.split('?')[0].endsWith('/runtime/app/state/client.svelte.js')) return;
      isCut = code.split(CHECK).length === 2;
      assertCut();
      return { code: code.replace(CHECK, 'async check() {\n\t\treturn false;'), map: null };
    },
    /** Also where the router's file has moved. */
    generateBundle() {
      if (this.environment.name === 'client') assertCut();
    },
  };
};
