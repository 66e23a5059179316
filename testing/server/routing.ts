import type { IncomingHttpHeaders } from 'node:http';
import type { Settings } from './settings';
import type { Tables, User } from './tables';

/** A request, as the routes receive it. */
export interface ServerCall {
  tables: Tables;
  settings: Settings;
  /** The URL of this server, without a slash at the end. */
  address: string;
  path: string;
  /** The parts of the path that match `:name` in the route. The part that matches `*` is called `rest`. */
  params: Record<string, string>;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  /** The JSON body. It is not validated yet. */
  body: unknown;
  bytes: Buffer;
  now: string;
  /** The signed-in user. Reading it throws if the request has no valid token. */
  readonly user: User;
  /** Sends a one-time code to an email address or a phone number. */
  deliverCode(to: string, code: string): void;
}

/**
 * Returns the JSON of the reply, or an `HttpReply` for other content. If it throws, its changes are undone. If it
 * returns a `RequestError`, they are kept.
 */
export type Route = (call: ServerCall) => object;

/** Keys are a method and a path, such as "PATCH /v1/accounts/:id". The first route that matches is used. */
export type Routes = Record<string, Route>;

export class HttpReply {
  constructor(
    readonly status: number,
    readonly headers: Record<string, string> = {},
    readonly body: Buffer | string = '',
  ) {}
}

/** An error reply. The Supabase client tells errors apart by `code`. */
export class RequestError extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly code?: string,
  ) {
    super(message);
  }
}

/**
 * Returns a function that matches requests such as "GET /v1/accounts" against the pattern. It returns the parameters,
 * or null if the request doesn't match.
 */
export function createMatcher(pattern: string): (request: string) => Record<string, string> | null {
  const names: string[] = [];
  const source = pattern.replace(/[.+?^${}()|[\]\\]/g, '\\$&').replace(/:(\w+)|\*/g, (_, name) => {
    names.push(name ?? 'rest');
    return name ? '([^/]+)' : '(.*)';
  });
  const expression = new RegExp(`^${source}$`);
  return (request) => {
    const values = expression.exec(request)?.slice(1);
    return values
      ? Object.fromEntries(names.map((name, at) => [name, decodeURIComponent(values[at]!)]))
      : null;
  };
}
