import { existsSync, readFileSync, statSync } from 'node:fs';
import { createServer } from 'node:http';
import { extname, join, normalize } from 'node:path';

const types = {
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

/** Stands in a build for the address of its server, which is filled in when the build is handed out. */
const ownServer = 'https://stand-in.invalid';

/** Stands in a build for whether it plans the cash flow, which is filled in likewise. */
const cashflowSwitch = 'cashflow.invalid';

/** For a build that talks to the very server it comes from. */
export const ownServerSettings = {
  EXPO_PUBLIC_API_URL: ownServer,
  EXPO_PUBLIC_SUPABASE_URL: ownServer,
  EXPO_PUBLIC_SUPABASE_PUBLISHABLE_KEY: 'stand-in',
  EXPO_PUBLIC_PHONE_PROOF_URL: ownServer,
  EXPO_PUBLIC_SITE_URL: ownServer,
  EXPO_PUBLIC_CASHFLOW: cashflowSwitch,
};

/** Answers with a file of the built app; every path of the app itself is its one page. */
export function appFiles(folder, { cashflow = false } = {}) {
  return (request, response) => {
    const path = normalize(decodeURIComponent(new URL(request.url ?? '/', 'http://app').pathname));
    const asked = join(folder, path);
    const isFile = asked.startsWith(folder) && existsSync(asked) && statSync(asked).isFile();
    if (!isFile && extname(path)) {
      response.writeHead(404).end();
      return;
    }
    const file = isFile ? asked : join(folder, 'index.html');
    const type = types[extname(file)] ?? 'application/octet-stream';
    const headers = {
      // These names carry a hash of their content. The others are asked about each time, and sent when they are new.
      'cache-control': /^\/(_expo|assets)\//.test(path) ? 'public, max-age=31536000, immutable' : 'no-cache',
      etag: `"${statSync(file).mtimeMs}"`,
    };
    if (type !== types['.html'] && request.headers['if-none-match'] === headers.etag) {
      response.writeHead(304, headers).end();
      return;
    }
    // Only the stand-in server speaks TLS. Everywhere else the app finds no server and lives on the device alone.
    const address = request.socket.encrypted ? `https://${request.headers.host}` : '';
    let content = readFileSync(file);
    if (type === types['.js']) {
      const script = content.toString().replaceAll(ownServer, address);
      content = Buffer.from(script.replaceAll(cashflowSwitch, cashflow ? 'on' : 'off'));
    } else if (type === types['.html'] && cashflow) {
      // The browser keeps scripts for good: those with cash flow go by another name.
      content = Buffer.from(content.toString().replaceAll('.js"', '.js?cashflow"'));
    }
    response.writeHead(200, { ...headers, 'content-type': type, 'content-length': content.length });
    response.end(content);
  };
}

export function serveApp(folder, port) {
  const server = createServer(appFiles(folder));
  return new Promise((resolve, reject) => {
    server.once('error', reject).listen(port, 'localhost', () => resolve(server));
  });
}
