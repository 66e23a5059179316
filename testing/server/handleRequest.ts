/*
 * Answers HTTP requests to the fake server. `handleRequest` reads the body, lets `runRoute` find
 * and run the route, and turns the result into a reply with `toReply`. A fault can step in before
 * the route runs, or afterwards, when the changes to the tables are already made and only the
 * reply suffers. Errors thrown in a route become replies instead of reaching the caller.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { setTimeout as pause } from 'node:timers/promises';
import type { Fault } from './faults';
import { findRoute } from './routes';
import { HttpReply, RequestError, type ServerCall } from './routing';
import { readAccessToken } from './users';

type ServerContext = Pick<ServerCall, 'tables' | 'settings' | 'deliverCode'>;

/** Returns true if the fake server handles this path, and false if the path belongs to the app. */
export const isServerPath = (path: string) =>
  /^\/(v1|auth\/v1|storage|realtime|phone-proof|downloads)\/|^\/(release\.json|terms|privacy)$/.test(path);

/** Closes the connection in the middle of a reply. Browsers would repeat a request that gets no reply at all. */
export function breakConnection({ socket }: IncomingMessage): void {
  socket.end('HTTP/', () => socket.destroy());
}

/** Replies to a request, or simulates an error. */
export async function handleRequest(
  request: IncomingMessage,
  response: ServerResponse,
  context: ServerContext,
  fault: Fault | null,
): Promise<void> {
  if (fault === 'disconnect') return breakConnection(request);
  const bytes = await readBody(request);
  if (fault === 'ignore') return;
  if (fault === 'web-page') {
    return void response.writeHead(200, { 'content-type': 'text/html' }).end('<h1>Wi-Fi</h1>');
  }
  // A numeric fault replaces the route, so nothing is processed. For the faults handled below, the
  // route has run by now.
  const { status, headers, body } =
    typeof fault === 'number'
      ? toReply(new RequestError(fault, 'Simulated fault'))
      : toReply(runRoute(request, bytes, context));

  if (fault === 'withhold-reply') return;
  if (fault === 'lose-reply') return breakConnection(request);
  if (fault === 'gateway-timeout') return void response.writeHead(504).end('<h1>504 Gateway Time-out</h1>');
  // The second condition excludes null, whose type is also "object".
  if (typeof fault === 'object' && fault) {
    await (typeof fault.delay === 'number' ? pause(fault.delay) : fault.delay);
  }
  // The length header counts bytes, not characters: "é" is one character but two bytes.
  const replyBytes = Buffer.from(body);
  response.writeHead(status, { ...headers, 'content-length': replyBytes.length });
  if (fault !== 'cut-reply') return void response.end(replyBytes);
  // The header has announced the full length, so the client can tell that the reply is incomplete.
  // The socket is destroyed only once the first half is written.
  response.write(replyBytes.subarray(0, replyBytes.length / 2), () => request.socket.destroy());
}

async function readBody(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk);
  return Buffer.concat(chunks);
}

function runRoute(
  request: IncomingMessage,
  bodyBytes: Buffer,
  { tables, settings, deliverCode }: ServerContext,
): object {
  const { method, headers } = request;
  const address = `https://${headers.host}`;
  // `request.url` holds only the path and query, so it needs a base address to be parsed.
  const { pathname: path, searchParams: query } = new URL(request.url ?? '/', address);
  try {
    const matchedRoute = findRoute(`${method} ${path}`);
    if (!matchedRoute) throw new RequestError(404, `The fake server has no route for ${method} ${path}`);
    const call: ServerCall = {
      tables,
      settings,
      deliverCode,
      address,
      path,
      params: matchedRoute.params,
      query,
      headers,
      body: headers['content-type']?.includes('json') ? parseJson(bodyBytes) : {},
      bodyBytes,
      now: new Date().toISOString(),
      // Reads the token only when a route asks for the user. Routes that never do so work without
      // signing in, and the others fail with 401 at that moment.
      get user() {
        const tokenData = readAccessToken(tables, headers.authorization?.replace(/^Bearer /i, ''));
        if (!tokenData) throw new RequestError(401, 'Not signed in', 'bad_jwt');
        return tokenData.user;
      },
    };
    // Nothing awaits the result, so a route must finish synchronously. A promise would be sent as
    // "{}".
    return tables.atomically(() => matchedRoute.route(call));
  } catch (error) {
    // Expected errors are returned as values for `toReply`. Anything else is logged and reported
    // as status 500.
    if (error instanceof RequestError) return error;
    console.error(`The fake server failed at ${method} ${path}:`, error);
    return new RequestError(500, String(error));
  }
}

function parseJson(bytes: Buffer): unknown {
  try {
    // An empty body counts as an empty object, because `JSON.parse` would throw on empty text.
    return JSON.parse(bytes.toString() || '{}');
  } catch {
    throw new RequestError(400, 'Invalid JSON');
  }
}

function toReply(result: object): HttpReply {
  if (result instanceof HttpReply) return result;
  const jsonHeaders = { 'content-type': 'application/json; charset=utf-8' };
  // Plain results of routes become JSON with status 200.
  if (!(result instanceof RequestError)) return new HttpReply(200, jsonHeaders, JSON.stringify(result));
  // The Supabase client expects the error code in `error_code`.
  const { status, message, code } = result;
  return new HttpReply(status, jsonHeaders, JSON.stringify({ error: message, code, error_code: code }));
}

/** Allows all websites to use the fake server. */
export function allowAllOrigins(request: IncomingMessage, response: ServerResponse): void {
  response.setHeader('access-control-allow-origin', '*');
  response.setHeader('access-control-expose-headers', '*');
  response.setHeader('access-control-allow-methods', 'GET, POST, PUT, PATCH, DELETE');
  // Repeats the headers that the browser asks for, because the wildcard doesn't cover
  // `Authorization`.
  response.setHeader(
    'access-control-allow-headers',
    request.headers['access-control-request-headers'] ?? '*',
  );
}
