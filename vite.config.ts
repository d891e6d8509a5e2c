import { readFileSync } from 'node:fs';
import adapter from '@sveltejs/adapter-static';
import { sveltekit } from '@sveltejs/kit/vite';
import { defineConfig } from 'vite';

const locale = process.env.LOCALE === 'pl' ? 'pl' : 'en';
const { version } = JSON.parse(readFileSync('package.json', 'utf8')) as { version: string };

export default defineConfig({
  define: {
    LOCALE: JSON.stringify(locale),
    APP_VERSION: JSON.stringify(version),
  },
  optimizeDeps: { exclude: ['@evolu/sqlite-wasm', '@phi-ag/argon2'] },
  worker: { format: 'es' },
  plugins: [
    sveltekit({
      outDir: `.svelte-kit/${locale}`,
      adapter: adapter({ pages: `.svelte-kit/release-${locale}`, fallback: 'index.html' }),
      version: { name: version, pollInterval: 0 },
      serviceWorker: { register: false },
    }),
  ],
});
