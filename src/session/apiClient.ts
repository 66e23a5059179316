import { request } from '@/src/platform/http';
import { type ApiCall, apiEndpoints } from './apiEndpoints';
import type { CloudReceipt } from './apiReplies';

/** The error for a failed request to the REST API. Status 0 means that the server didn't reply. */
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
/** The methods of the API client. There is one for each endpoint. */
type EndpointMethods = {
  [Name in keyof Endpoints]: Endpoints[Name] extends (...args: infer Args) => ApiCall<infer Reply>
    ? (...args: Args) => Promise<Reply>
    : never;
};

const DEFAULT_TIMEOUT_MS = 12_000;
/** The longest time that reading a reply may take. */
const BODY_TIMEOUT_MS = 60_000;

export interface TandryApiClient extends EndpointMethods {}

/** Sends all requests to the REST API. */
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

    const endpoints = apiEndpoints as Record<string, (...args: never[]) => ApiCall>;
    const methods = Object.keys(apiEndpoints).map((name) => [
      name,
      (...args: never[]) => this.call(endpoints[name]!(...args)),
    ]);
    Object.assign(this, Object.fromEntries(methods));
  }

  /** Returns the receipt of a transaction, or null if it has none. */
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
    const response = await this.fetchResponse(`${this.baseUrl}${path}`, init, timeoutMs, signal);

    const text = await response.text();
    const contentType = response.headers.get('content-type') ?? '';
    const body: unknown = contentType.includes('application/json') ? JSON.parse(text) : text;
    if (response.status >= 200 && response.status < 300) {
      if (isWebPage(contentType, body)) throw createNoReplyError(body);
      return body;
    }
    throw new ApiError(
      getErrorText(body) ?? `Tandry API trả về lỗi ${response.status}`,
      response.status,
      body,
    );
  }

  /** This method isn't `async`, so that it throws an error immediately if an argument is invalid. */
  private call({ argumentError, token, headers, body, ...call }: ApiCall) {
    if (argumentError) throw new ApiError(argumentError, 400);
    if (token !== undefined && !token.trim()) throw new ApiError('Missing access token', 401);
    return this.request(call.path, {
      method: call.method,
      headers: token === undefined ? headers : { authorization: `Bearer ${token}`, ...headers },
      body: body && JSON.stringify(body),
      signal: call.signal,
      timeoutMs: call.timeoutMs,
    });
  }

  /** Sends a request, and waits for the headers of the reply. */
  private async fetchResponse(url: string, init: ApiRequest, timeoutMs: number, signal?: AbortSignal) {
    const controller = new AbortController();
    let hasTimedOut = false;
    const timer = setTimeout(() => {
      hasTimedOut = true;
      controller.abort();
    }, timeoutMs);
    const cancel = () => controller.abort();
    if (signal?.aborted) cancel();
    signal?.addEventListener('abort', cancel, { once: true });

    try {
      return await this.fetcher(url, { ...init, signal: controller.signal, bodyTimeoutMs: BODY_TIMEOUT_MS });
    } catch (error) {
      const isCanceled = error instanceof Error && error.name === 'AbortError' && !hasTimedOut;
      throw isCanceled ? error : createNoReplyError(error);
    } finally {
      clearTimeout(timer);
      signal?.removeEventListener('abort', cancel);
    }
  }
}

const createNoReplyError = (details: unknown) => new ApiError('Không thể kết nối đến Tandry API', 0, details);

/** Returns true if the reply is a web page, such as the login page of a public Wi-Fi. */
const isWebPage = (contentType: string, body: unknown) =>
  typeof body === 'string' &&
  (contentType ? contentType.includes('text/html') : body.trimStart().startsWith('<'));

function getErrorText(body: unknown) {
  if (typeof body !== 'object' || body === null || !('error' in body)) return null;
  return typeof body.error === 'string' ? body.error : JSON.stringify(body.error);
}
