import { existsSync, readFileSync, statSync } from 'node:fs';
import { createServer } from 'node:http';
import { extname, join, normalize } from 'node:path';

const contentTypes = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webp': 'image/webp',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ico': 'image/x-icon',
  '.ttf': 'font/ttf',
};

/** Placeholder for the server's address in a build. It is replaced when the file is served. */
const serverPlaceholder = 'https://stand-in.invalid';

/** Placeholder for the cash-flow feature flag in a build. It is replaced when the file is served. */
const cashflowPlaceholder = 'cashflow.invalid';

/** Build settings for an app that is served by the same server that it connects to. */
export const sameServerSettings = {
  EXPO_PUBLIC_API_URL: serverPlaceholder,
  EXPO_PUBLIC_SUPABASE_URL: serverPlaceholder,
  EXPO_PUBLIC_SUPABASE_PUBLISHABLE_KEY: 'stand-in',
  EXPO_PUBLIC_PHONE_PROOF_URL: serverPlaceholder,
  EXPO_PUBLIC_SITE_URL: serverPlaceholder,
  EXPO_PUBLIC_CASHFLOW: cashflowPlaceholder,
};

/**
 * Returns a request handler that serves the files of a build. All other paths get index.html, because the app does its
 * own routing.
 */
export function createAppHandler(folder, { cashflow = false } = {}) {
  return (request, response) => {
    const path = normalize(decodeURIComponent(new URL(request.url ?? '/', 'http://app').pathname));
    const requestedFile = join(folder, path);
    const isFile =
      requestedFile.startsWith(folder) && existsSync(requestedFile) && statSync(requestedFile).isFile();
    if (!isFile && extname(path)) {
      response.writeHead(404).end();
      return;
    }
    const file = isFile ? requestedFile : join(folder, 'index.html');
    const type = contentTypes[extname(file)] ?? 'application/octet-stream';
    const headers = {
      // The names of these files contain a hash of their content. The browser checks all other files for changes on
      // each request.
      'cache-control': /^\/(_expo|assets)\//.test(path) ? 'public, max-age=31536000, immutable' : 'no-cache',
      etag: `"${statSync(file).mtimeMs}"`,
    };
    if (type !== contentTypes['.html'] && request.headers['if-none-match'] === headers.etag) {
      response.writeHead(304, headers).end();
      return;
    }
    // Only the fake server uses HTTPS. Other servers have no API, so the app gets no server address and runs in
    // device-only mode.
    const serverUrl = request.socket.encrypted ? `https://${request.headers.host}` : '';
    let content = readFileSync(file);
    if (type === contentTypes['.js']) {
      const script = content.toString().replaceAll(serverPlaceholder, serverUrl);
      content = Buffer.from(script.replaceAll(cashflowPlaceholder, cashflow ? 'on' : 'off'));
    } else if (type === contentTypes['.html'] && cashflow) {
      // Scripts are cached permanently. With the cash-flow feature they have different content, so they need another
      // address.
      content = Buffer.from(content.toString().replaceAll('.js"', '.js?cashflow"'));
    }
    response.writeHead(200, { ...headers, 'content-type': type, 'content-length': content.length });
    response.end(content);
  };
}

export function serveApp(folder, port) {
  const server = createServer(createAppHandler(folder));
  return new Promise((resolve, reject) => {
    server.once('error', reject).listen(port, 'localhost', () => resolve(server));
  });
}
