/** Builds the release and serves it. */
import { serveRelease } from './serve.ts';

console.log('Building tavelind, in English and Polish…');
await import('./build.ts');

const port = Number(process.env.PORT ?? 4173);
const { address } = await serveRelease(port).catch((error) => {
  if (error.code === 'EADDRINUSE') return serveRelease(0);
  throw error;
});
console.log(`tavelind is at ${address} (stop it with Ctrl+C)`);
