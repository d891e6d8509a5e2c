/** Serves `build/` the way a web host would. */
import { createReadStream, existsSync, statSync } from 'node:fs';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join, normalize, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

const mediaTypes: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.gz': 'application/gzip',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json',
  '.woff2': 'font/woff2',
};

const release = resolve(fileURLToPath(new URL('../build', import.meta.url)));

/** The file behind an address; unknown addresses belong to the app, which knows its screens. */
const findFile = (root: string, address: string) => {
  const path = normalize(decodeURIComponent(new URL(address, 'http://localhost').pathname));
  const file = join(root, path);
  if (file.startsWith(root) && existsSync(file) && statSync(file).isFile()) return file;
  return path.startsWith('/_app/') ? undefined : join(root, 'index.html');
};

const answer = (root: string, request: IncomingMessage, response: ServerResponse) => {
  let file;
  try {
    file = findFile(root, request.url ?? '/');
  } catch {
    response.writeHead(400).end();
    return;
  }
  if (!file) {
    response.writeHead(404).end();
    return;
  }
  const forever = file.startsWith(join(root, '_app/immutable'));
  response.writeHead(200, {
    'content-type': mediaTypes[extname(file)] ?? 'application/octet-stream',
    'content-length': statSync(file).size,
    'cache-control': forever ? 'public, max-age=31536000, immutable' : 'no-cache',
    'x-content-type-options': 'nosniff',
    'referrer-policy': 'no-referrer',
  });
  if (request.method === 'HEAD') response.end();
  else createReadStream(file).pipe(response);
};

/** Starts the server; port 0 takes a free one. Gives the address and a way to stop it. */
export const serveRelease = (port = 0, root = release) =>
  new Promise<{ address: string; stop(): void }>((done, failed) => {
    const server = createServer((request, response) => answer(root, request, response));
    server.on('error', failed);
    server.listen(port, '127.0.0.1', () =>
      done({
        address: `http://localhost:${(server.address() as AddressInfo).port}`,
        stop() {
          server.close();
          server.closeAllConnections();
        },
      }),
    );
  });

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const { address } = await serveRelease(Number(process.env.PORT ?? 4173));
  console.log(`tavelind is at ${address}`);
}
