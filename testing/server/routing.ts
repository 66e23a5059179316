import type { IncomingHttpHeaders } from 'node:http';
import type { ServerSettings } from './settings';
import type { Tables, User } from './tables';

/** A request, with all data that is needed to handle it. */
export interface ServerCall {
  tables: Tables;
  settings: ServerSettings;
  /** The URL of this server, without a slash at the end. */
  address: string;
  path: string;
  /** The parts of the path that match placeholders such as `:id`. */
  params: Record<string, string>;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  /** The JSON body of the request, which isn't checked yet. */
  body: unknown;
  bodyBytes: Buffer;
  now: string;
  /** The signed-in user. Throws if no user is signed in. */
  readonly user: User;
  /** Sends a one-time code to an email address or a phone number. */
  deliverCode(to: string, code: string): void;
}

/** Handles a request and returns the reply. If it throws an error, its changes are undone. */
export type Route = (call: ServerCall) => object;

/** All routes by method and path, such as "PATCH /v1/accounts/:id". */
export type Routes = Record<string, Route>;

export class HttpReply {
  constructor(
    readonly status: number,
    readonly headers: Record<string, string> = {},
    readonly body: Buffer | string = '',
  ) {}
}

/** An error that is sent to the app. */
export class RequestError extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly code?: string,
  ) {
    super(message);
  }
}

/** Returns a function that compares requests with a pattern such as "GET /v1/accounts/:id". */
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
