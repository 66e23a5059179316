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

/** `createAppHandler` replaces this text in the build with the server's address. */
const serverUrlPlaceholder = 'https://stand-in.invalid';

/** `createAppHandler` replaces this text in the build with "on" or "off". */
const cashflowHostPlaceholder = 'cashflow.invalid';

/** Build settings for an app that uses the server from which it was loaded. */
export const sameOriginSettings = {
  EXPO_PUBLIC_API_URL: serverUrlPlaceholder,
  EXPO_PUBLIC_SUPABASE_URL: serverUrlPlaceholder,
  EXPO_PUBLIC_SUPABASE_PUBLISHABLE_KEY: 'stand-in',
  EXPO_PUBLIC_PHONE_PROOF_URL: serverUrlPlaceholder,
  EXPO_PUBLIC_SITE_URL: serverUrlPlaceholder,
  EXPO_PUBLIC_CASHFLOW: cashflowHostPlaceholder,
};

/** Returns a request handler that serves the app. For unknown paths, it returns index.html. */
export function createAppHandler(folder, { hasCashflowScreens = false } = {}) {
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
    const contentType = contentTypes[extname(file)] ?? 'application/octet-stream';
    const headers = {
      // The names of these files contain a hash of their content, so the browser can cache them.
      'cache-control': /^\/(_expo|assets)\//.test(path) ? 'public, max-age=31536000, immutable' : 'no-cache',
      etag: `"${statSync(file).mtimeMs}"`,
    };
    if (contentType !== contentTypes['.html'] && request.headers['if-none-match'] === headers.etag) {
      response.writeHead(304, headers).end();
      return;
    }
    // Only the fake server uses HTTPS. Without a server address, the app runs in device-only mode.
    const serverUrl = request.socket.encrypted ? `https://${request.headers.host}` : '';
    let content = readFileSync(file);
    if (contentType === contentTypes['.js']) {
      const script = content.toString().replaceAll(serverUrlPlaceholder, serverUrl);
      content = Buffer.from(script.replaceAll(cashflowHostPlaceholder, hasCashflowScreens ? 'on' : 'off'));
    } else if (contentType === contentTypes['.html'] && hasCashflowScreens) {
      // Changes the script addresses, because browsers may have cached scripts without the cash-flow screens.
      content = Buffer.from(content.toString().replaceAll('.js"', '.js?cashflow"'));
    }
    response.writeHead(200, { ...headers, 'content-type': contentType, 'content-length': content.length });
    response.end(content);
  };
}

export function serveApp(folder, port) {
  const server = createServer(createAppHandler(folder));
  return new Promise((resolve, reject) => {
    server.once('error', reject).listen(port, 'localhost', () => resolve(server));
  });
}
