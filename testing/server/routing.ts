import type { IncomingHttpHeaders } from 'node:http';
import type { Settings } from './settings';
import type { Tables, User } from './tables';

/** A request, with everything that a route needs to handle it. */
export interface ServerCall {
  tables: Tables;
  settings: Settings;
  /** The URL of this server, without a slash at the end. */
  address: string;
  path: string;
  /** The parts of the path that match `:name` or `*` in the route. The part for `*` is called `rest`. */
  params: Record<string, string>;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  /** The JSON body, which is not validated yet. */
  body: unknown;
  bodyBytes: Buffer;
  now: string;
  /** The signed-in user. Reading this throws if the request has no valid token. */
  readonly user: User;
  /** Sends a one-time code to an email address or a phone number. */
  deliverCode(to: string, code: string): void;
}

/**
 * Handles a request. Returns the JSON of the reply, or an `HttpReply` for other content. If it throws, its changes are
 * undone.
 */
export type Route = (call: ServerCall) => object;

/** Routes by method and path, such as "PATCH /v1/accounts/:id". The first route that matches is used. */
export type Routes = Record<string, Route>;

export class HttpReply {
  constructor(
    readonly status: number,
    readonly headers: Record<string, string> = {},
    readonly body: Buffer | string = '',
  ) {}
}

/** An error reply. The Supabase client identifies errors by their `code`. */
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
 * Returns a function that compares a request with a pattern such as "GET /v1/accounts/:id". It returns the parameters,
 * or null if the request doesn't match.
 */
export function createMatcher(pattern: string): (request: string) => Record<string, string> | null {
  const parameterNames: string[] = [];
  const patternSource = pattern.replace(/[.+?^${}()|[\]\\]/g, '\\$&').replace(/:(\w+)|\*/g, (_, name) => {
    parameterNames.push(name ?? 'rest');
    return name ? '([^/]+)' : '(.*)';
  });
  const expression = new RegExp(`^${patternSource}$`);
  return (request) => {
    const parameterValues = expression.exec(request)?.slice(1);
    return parameterValues
      ? Object.fromEntries(parameterNames.map((name, at) => [name, decodeURIComponent(parameterValues[at]!)]))
      : null;
  };
}
