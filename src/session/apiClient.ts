import { request } from '@/src/platform/http';
import { type ApiCall, apiEndpoints } from './apiEndpoints';
import type { CloudReceipt } from './apiReplies';

/** Why the REST API did not do what it was asked. Status 0: no answer of its own came at all. */
export class ApiError extends Error {
  override name = 'ApiError';

  constructor(
    message: string,
    readonly status: number,
    readonly details?: unknown,
  ) {
    super(message);
  }
}

export type HttpTransport = typeof request;

interface ApiRequest {
  method?: string;
  headers?: Record<string, string>;
  body?: string;
  signal?: AbortSignal;
  timeoutMs?: number;
}

type Endpoints = typeof apiEndpoints;
/** For each endpoint a method with the same arguments, which sends the request and returns the reply. */
type EndpointMethods = {
  [Name in keyof Endpoints]: Endpoints[Name] extends (...args: infer Args) => ApiCall<infer Reply>
    ? (...args: Args) => Promise<Reply>
    : never;
};

const DEFAULT_TIMEOUT_MS = 12_000;
/** A reply that has begun may be long, but must not stall for good. */
const BODY_TIMEOUT_MS = 60_000;

export interface TandryApiClient extends EndpointMethods {}

/** The one door to the REST API. It keeps no session, never retries and never refreshes a token. */
// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: the constructor gives the instance these methods.
export class TandryApiClient {
  private readonly baseUrl: string;
  private readonly fetcher: HttpTransport;
  private readonly requestTimeoutMs: number;

  constructor(baseUrl: string, options: { fetch?: HttpTransport; requestTimeoutMs?: number } = {}) {
    this.baseUrl = baseUrl.replace(/\/$/, '');
    this.fetcher = options.fetch ?? request;
    this.requestTimeoutMs = options.requestTimeoutMs ?? DEFAULT_TIMEOUT_MS;
    if (!Number.isSafeInteger(this.requestTimeoutMs) || this.requestTimeoutMs < 1) {
      throw new ApiError('Invalid request timeout', 400);
    }

    const describe = apiEndpoints as Record<string, (...args: never[]) => ApiCall>;
    const methods = Object.keys(apiEndpoints).map((name) => [
      name,
      (...args: never[]) => this.call(describe[name]!(...args)),
    ]);
    Object.assign(this, Object.fromEntries(methods));
  }

  /** The receipt that belongs to a transaction, if it has one. */
  findReceiptByTransaction(
    token: string,
    transactionId: string,
    signal?: AbortSignal,
  ): Promise<CloudReceipt | null> {
    return this.listReceipts(token, signal, { transactionId }).then(
      ({ receipts }) => receipts.find((receipt) => receipt.transactionId === transactionId) ?? null,
    );
  }

  async request(path: string, options: ApiRequest = {}): Promise<unknown> {
    const { timeoutMs = this.requestTimeoutMs, signal, ...init } = options;
    const response = await this.answer(`${this.baseUrl}${path}`, init, timeoutMs, signal);

    const text = await response.text();
    const type = response.headers.get('content-type') ?? '';
    const body: unknown = type.includes('application/json') ? JSON.parse(text) : text;
    if (response.status >= 200 && response.status < 300) {
      if (isWebPage(type, body)) throw noAnswer(body);
      return body;
    }
    throw new ApiError(errorText(body) ?? `Tandry API trả về lỗi ${response.status}`, response.status, body);
  }

  /** Not `async`: arguments that cannot be sent are refused at the call itself. */
  private call({ refusal, token, headers, body, ...call }: ApiCall) {
    if (refusal) throw new ApiError(refusal, 400);
    if (token !== undefined && !token.trim()) throw new ApiError('Missing access token', 401);
    return this.request(call.path, {
      method: call.method,
      headers: token === undefined ? headers : { authorization: `Bearer ${token}`, ...headers },
      body: body && JSON.stringify(body),
      signal: call.signal,
      timeoutMs: call.timeoutMs,
    });
  }

  /** Waits for status and headers; after that neither the deadline nor the caller's signal counts. */
  private async answer(url: string, init: ApiRequest, timeoutMs: number, signal?: AbortSignal) {
    const ours = new AbortController();
    let tooLate = false;
    const timer = setTimeout(() => {
      tooLate = true;
      ours.abort();
    }, timeoutMs);
    const cancel = () => ours.abort();
    if (signal?.aborted) cancel();
    signal?.addEventListener('abort', cancel, { once: true });

    try {
      return await this.fetcher(url, { ...init, signal: ours.signal, bodyTimeoutMs: BODY_TIMEOUT_MS });
    } catch (failure) {
      const cancelled = failure instanceof Error && failure.name === 'AbortError' && !tooLate;
      throw cancelled ? failure : noAnswer(failure);
    } finally {
      clearTimeout(timer);
      signal?.removeEventListener('abort', cancel);
    }
  }
}

const noAnswer = (details: unknown) => new ApiError('Không thể kết nối đến Tandry API', 0, details);

/** The server has no pages: a hotspot or a proxy shows one in its place, and has never asked it. */
const isWebPage = (type: string, body: unknown) =>
  typeof body === 'string' && (type ? type.includes('text/html') : body.trimStart().startsWith('<'));

function errorText(body: unknown) {
  if (typeof body !== 'object' || body === null || !('error' in body)) return null;
  return typeof body.error === 'string' ? body.error : JSON.stringify(body.error);
}
