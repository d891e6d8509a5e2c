/** Where the framework's own habits don't suit a private, offline app. */
import type { Plugin } from 'vite';

const CHECK = 'async check() {\n\t\tif (DEV) return false;';

/**
 * The router asks for `version.json` on every focus and reloads by itself when it changed, which
 * would lock the journal. New releases come only when the person asks for them.
 */
export const withoutVersionCheck = (): Plugin => ({
  name: 'without-version-check',
  enforce: 'pre',
  transform(code, id) {
    if (!id.split('?')[0].endsWith('/runtime/app/state/client.svelte.js')) return;
    if (code.split(CHECK).length !== 2) {
      throw new Error('The router asks for new versions in another way now: cut that out anew');
    }
    return { code: code.replace(CHECK, 'async check() {\n\t\treturn false;'), map: null };
  },
});
