import type { IncomingMessage, ServerResponse } from 'node:http';
import { setTimeout as pause } from 'node:timers/promises';
import type { Trouble } from './faults';
import { findRoute } from './routes';
import { Answer, type Call, Refusal } from './routing';
import { tokenHolder } from './users';

type Surroundings = Pick<Call, 'tables' | 'settings' | 'send'>;

/** The server's own paths; every other one belongs to the app. */
export const isOwnPath = (path: string) =>
  /^\/(v1|auth\/v1|storage|realtime|phone-proof|downloads)\/|^\/(release\.json|terms|privacy)$/.test(path);

/**
 * Breaks the connection. The first letters of an answer go out before that: a browser tries again by itself when a
 * connection that has served before ends without a word.
 */
export function breakOff({ socket }: IncomingMessage): void {
  socket.end('HTTP/', () => socket.destroy());
}

/** Answers a request, in the way that `trouble` asks for. */
export async function answer(
  request: IncomingMessage,
  response: ServerResponse,
  surroundings: Surroundings,
  trouble: Trouble | null,
): Promise<void> {
  if (trouble === 'refuse') return breakOff(request);
  const bytes = await bodyOf(request);
  if (trouble === 'ignore') return;
  if (trouble === 'web-page') {
    return void response.writeHead(200, { 'content-type': 'text/html' }).end('<h1>Wi-Fi</h1>');
  }
  const { status, headers, body } =
    typeof trouble === 'number'
      ? toAnswer(new Refusal(trouble, 'Something went wrong'))
      : toAnswer(work(request, bytes, surroundings));

  if (trouble === 'keep-answer') return;
  if (trouble === 'lose-answer') return breakOff(request);
  if (trouble === 'gateway-timeout') return void response.writeHead(504).end('<h1>504 Gateway Time-out</h1>');
  if (typeof trouble === 'object' && trouble) {
    await (typeof trouble.late === 'number' ? pause(trouble.late) : trouble.late);
  }
  const content = Buffer.from(body);
  response.writeHead(status, { ...headers, 'content-length': content.length });
  if (trouble !== 'cut-answer') return void response.end(content);
  response.write(content.subarray(0, content.length / 2), () => request.socket.destroy());
}

async function bodyOf(request: IncomingMessage): Promise<Buffer> {
  const pieces: Buffer[] = [];
  for await (const piece of request) pieces.push(piece);
  return Buffer.concat(pieces);
}

function work(request: IncomingMessage, bytes: Buffer, { tables, settings, send }: Surroundings): object {
  const { method, headers } = request;
  const address = `https://${headers.host}`;
  const { pathname: path, searchParams: query } = new URL(request.url ?? '/', address);
  try {
    const found = findRoute(`${method} ${path}`);
    if (!found) throw new Refusal(404, `The stand-in does not serve ${method} ${path} yet`);
    const call: Call = {
      tables,
      settings,
      send,
      address,
      path,
      params: found.params,
      query,
      headers,
      body: headers['content-type']?.includes('json') ? parse(bytes) : {},
      bytes,
      now: new Date().toISOString(),
      get person() {
        const holder = tokenHolder(tables, headers.authorization?.replace(/^Bearer /i, ''));
        if (!holder) throw new Refusal(401, 'Not signed in', 'bad_jwt');
        return holder.person;
      },
    };
    return tables.atomically(() => found.route(call));
  } catch (error) {
    if (error instanceof Refusal) return error;
    console.error(`The stand-in failed at ${method} ${path}:`, error);
    return new Refusal(500, String(error));
  }
}

function parse(bytes: Buffer): unknown {
  try {
    return JSON.parse(bytes.toString() || '{}');
  } catch {
    throw new Refusal(400, 'This is not JSON');
  }
}

function toAnswer(result: object): Answer {
  if (result instanceof Answer) return result;
  const json = { 'content-type': 'application/json; charset=utf-8' };
  if (!(result instanceof Refusal)) return new Answer(200, json, JSON.stringify(result));
  // The hosted backend's client looks for the code under its own name.
  const { status, message, code } = result;
  return new Answer(status, json, JSON.stringify({ error: message, code, error_code: code }));
}

/** Pages of any origin may call, with the headers that the app sends. */
export function allowOrigins(request: IncomingMessage, response: ServerResponse): void {
  response.setHeader('access-control-allow-origin', '*');
  response.setHeader('access-control-expose-headers', '*');
  response.setHeader('access-control-allow-methods', 'GET, POST, PUT, PATCH, DELETE');
  response.setHeader(
    'access-control-allow-headers',
    request.headers['access-control-request-headers'] ?? '*',
  );
}
