import type { IncomingHttpHeaders } from 'node:http';
import type { Settings } from './settings';
import type { Person, Tables } from './tables';

/** One request, as the routes see it. */
export interface Call {
  tables: Tables;
  settings: Settings;
  /** Where this server is reached, without a slash at the end. */
  address: string;
  path: string;
  /** What stood in the place of `:name` in the route, and of `*` as `rest`. */
  params: Record<string, string>;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  /** The JSON body, unchecked. */
  body: unknown;
  bytes: Buffer;
  now: string;
  /** Who is signed in. Asking refuses everybody else. */
  readonly person: Person;
  /** Delivers a one-time code. */
  send(to: string, code: string): void;
}

/**
 * Gives the JSON of the reply, or an `Answer` where there is more to say. Whatever it changed is undone when it throws;
 * a `Refusal` that is returned keeps the changes.
 */
export type Route = (call: Call) => object;

/** By method and path: "PATCH /v1/accounts/:id". The first that fits answers. */
export type Routes = Record<string, Route>;

export class Answer {
  constructor(
    readonly status: number,
    readonly headers: Record<string, string> = {},
    readonly body: Buffer | string = '',
  ) {}
}

/** Why a request is not served. `code` is what the hosted backend's client tells failures apart by. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly code?: string,
  ) {
    super(message);
  }
}

/** The parameters of a request such as "GET /v1/accounts" when it fits the pattern, else null. */
export function fitter(pattern: string): (request: string) => Record<string, string> | null {
  const names: string[] = [];
  const source = pattern.replace(/[.+?^${}()|[\]\\]/g, '\\$&').replace(/:(\w+)|\*/g, (_, name) => {
    names.push(name ?? 'rest');
    return name ? '([^/]+)' : '(.*)';
  });
  const expression = new RegExp(`^${source}$`);
  return (request) => {
    const found = expression.exec(request)?.slice(1);
    return found ? Object.fromEntries(names.map((name, at) => [name, decodeURIComponent(found[at]!)])) : null;
  };
}
