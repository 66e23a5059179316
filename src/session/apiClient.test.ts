import { ApiError, type HttpTransport, TandryApiClient } from './apiClient';

type Sent = Parameters<HttpTransport>;

const reply = (status: number, body: string, type = 'application/json; charset=utf-8') => ({
  status,
  headers: { get: () => type },
  text: async () => body,
  bytes: async () => new Uint8Array(),
});

/** Creates a client for a fake server that always gives the same reply. `sent` contains all requests. */
function createClient(serverReply: ReturnType<typeof reply> | HttpTransport = reply(200, '{}')) {
  const sent: Sent[] = [];
  const fetch: HttpTransport = async (...request) => {
    sent.push(request);
    return typeof serverReply === 'function' ? serverReply(...request) : serverReply;
  };
  return { api: new TandryApiClient('https://api.test/', { fetch }), sent };
}

const bearerHeader = { authorization: 'Bearer t' };
const jsonHeader = { 'content-type': 'application/json' };
const publicHeaders = { 'Content-Type': 'application/json', Accept: 'application/json' };
const body = { title: 'Phở' };

type Call = (api: TandryApiClient) => Promise<unknown>;
test.each<[string, Call, Record<string, string> | undefined, object | undefined]>([
  ['GET /v1/auth/channels', (api) => api.authChannels(), undefined, undefined],
  [
    'POST /v1/auth/email-signup',
    (api) => api.emailResetStart('a@b.c'),
    publicHeaders,
    { action: 'reset-start', email: 'a@b.c' },
  ],
  [
    'POST /v1/auth/email-signup/cancel',
    (api) => api.emailSignupCancel('t'),
    { ...bearerHeader, ...jsonHeader },
    {},
  ],
  ['GET /v1/transactions', (api) => api.listTransactions('t'), bearerHeader, undefined],
  [
    'GET /v1/transactions?limit=0&from=2026-01-01T00%3A00&wallet=v%C3%AD+1&ids=a%2Cb&count=exact',
    (api) =>
      api.listTransactions('t', {
        limit: 0,
        from: '2026-01-01T00:00',
        to: '',
        wallet: 'ví 1',
        ids: ['a', 'b'],
        count: true,
      }),
    bearerHeader,
    undefined,
  ],
  [
    'POST /v1/transactions',
    (api) => api.createTransaction('t', body, ' k '),
    { ...bearerHeader, ...jsonHeader, 'idempotency-key': ' k ' },
    body,
  ],
  [
    'POST /v1/transactions/a%2Fb/refunds',
    (api) => api.createRefund('t', 'a/b', body, 'k'),
    { ...bearerHeader, ...jsonHeader, 'idempotency-key': 'k' },
    body,
  ],
  ['DELETE /v1/bills/x?expectedVersion=3', (api) => api.archiveBill('t', 'x', 3), bearerHeader, undefined],
  ['POST /v1/keepsakes', (api) => api.createKeepsake('t', body), { ...bearerHeader, ...jsonHeader }, body],
  [
    'GET /v1/receipts?transactionId=a%20b',
    (api) => api.listReceipts('t', undefined, { transactionId: 'a b' }),
    bearerHeader,
    undefined,
  ],
  [
    'DELETE /v1/account',
    (api) => api.deleteAccount('t'),
    { ...bearerHeader, ...jsonHeader },
    { confirmation: 'DELETE' },
  ],
  [
    'GET /v1/forecast/settings',
    (api) => api.forecastSettings(null),
    { Accept: 'application/json' },
    undefined,
  ],
  [
    'GET /v1/announcements?channel=beta&locale=vi',
    (api) => api.announcements({ channel: 'beta', versionCode: 0 }, ''),
    undefined,
    undefined,
  ],
  [
    'GET /v1/admin/portal?section=users&page=2',
    (api) => api.adminPortal('t', 'users', { page: 2 }),
    bearerHeader,
    undefined,
  ],
])('sends the API request "%s"', async (request, call, headers, sentBody) => {
  const { api, sent } = createClient();
  await call(api);
  const [url, options] = sent[0]!;
  expect(`${options?.method} ${url.replace('https://api.test', '')}`).toBe(request);
  expect(options?.headers).toEqual(headers);
  expect(options?.body && JSON.parse(options.body as string)).toEqual(sentBody);
});

test.each<[string, number, Call]>([
  ['Missing access token', 401, (api) => api.listBills(' ')],
  ['Missing access token', 401, (api) => api.announcements({ channel: 'x' }, ' ')],
  ['Missing idempotency key', 400, (api) => api.createBill('', {}, ' ')],
  ['Invalid transaction attempt key', 400, (api) => api.resolveTransactionAttempt('t', '1234567')],
  ['Expected 1 to 25 transaction IDs', 400, (api) => api.listTransactionSplitsByIds('t', [])],
  ['Invalid admin page', 400, (api) => api.adminOverview('t', 1.5)],
])('does not send a request with invalid arguments: %s', (message, status, call) => {
  const { api, sent } = createClient();
  expect(() => call(api)).toThrow(expect.objectContaining({ name: 'ApiError', message, status }));
  expect(sent).toEqual([]);
});

test.each([
  [
    409,
    '{"error":"Version changed","version":4}',
    undefined,
    'Version changed',
    { error: 'Version changed', version: 4 },
  ],
  [400, '{"error":""}', undefined, '', { error: '' }],
  [400, '[]', undefined, 'Tandry API trả về lỗi 400', []],
  [500, '<h1>Oh</h1>', 'text/html', 'Tandry API trả về lỗi 500', '<h1>Oh</h1>'],
])('throws an error if the server replies with status %i', async (status, text, type, message, details) => {
  const { api } = createClient(reply(status, text, type));
  const error = await api.listBills('t').catch((failure) => failure);
  expect(error).toBeInstanceOf(ApiError);
  expect(error).toMatchObject({ message, status, details });
});

test.each([
  ['text/html; charset=utf-8', 'Welcome to our Wi-Fi'],
  ['', '\n<!doctype html><title>Wi-Fi</title>'],
])('reports a connection error if the server replies with a web page', async (type, page) => {
  await expect(createClient(reply(200, page, type)).api.listBills('t')).rejects.toMatchObject({
    name: 'ApiError',
    status: 0,
  });
});

test('returns the data of a successful reply', async () => {
  expect(await createClient(reply(200, '[1]')).api.listBills('t')).toEqual([1]);
  expect(await createClient(reply(204, '', '')).api.listBills('t')).toBe('');
  expect(await createClient(reply(200, '[1]', 'text/plain')).api.listBills('t')).toBe('[1]');
  await expect(createClient(reply(200, '{"cut of')).api.listBills('t')).rejects.toThrow(SyntaxError);
});

describe('a request fails if the server does not reply', () => {
  const neverReply: HttpTransport = (_, options) =>
    new Promise((_resolve, reject) => {
      const abort = () => reject(Object.assign(new Error('aborted'), { name: 'AbortError' }));
      if (options?.signal?.aborted) abort();
      options?.signal?.addEventListener('abort', abort);
    });
  beforeEach(() => jest.useFakeTimers());
  afterEach(() => jest.useRealTimers());

  test('a request fails if it takes too long', async () => {
    const { api } = createClient(neverReply);
    const failures: string[] = [];
    for (const [name, call] of Object.entries({
      bills: api.listBills('t'),
      photo: api.readReceiptWithAi('t', {}),
      check: api.validateFinanceImport('t', {}),
    })) {
      call.catch((error) => failures.push(`${name} ${error.status}`));
    }
    await jest.advanceTimersByTimeAsync(12_000);
    expect(failures).toEqual(['bills 0']);
    await jest.advanceTimersByTimeAsync(18_000);
    expect(failures).toEqual(['bills 0', 'photo 0']);
    await jest.advanceTimersByTimeAsync(5_000);
    expect(failures).toEqual(['bills 0', 'photo 0', 'check 0']);
  });

  test('a running request can be canceled', async () => {
    const caller = new AbortController();
    const call = createClient(neverReply).api.listBills('t', caller.signal);
    caller.abort();
    await expect(call).rejects.toMatchObject({ name: 'AbortError' });
    await expect(createClient(neverReply).api.listBills('t', caller.signal)).rejects.toMatchObject({
      name: 'AbortError',
    });
  });
});

test('a request fails if the server sends no data for one minute', async () => {
  jest.useFakeTimers();
  const text = () => new Promise(() => {});
  globalThis.fetch = async () => ({ status: 200, headers: new Headers(), text }) as Response;
  const call = new TandryApiClient('https://api.test').listBills('t').catch((failure) => failure);
  await jest.advanceTimersByTimeAsync(60_000);
  const error = await call;
  expect(error).toBeInstanceOf(Error);
  expect(error).not.toBeInstanceOf(ApiError);
  jest.useRealTimers();
});

test('finds the receipt of a transaction', async () => {
  const { api } = createClient(
    reply(200, '{"receipts":[{"id":"1","transactionId":"other"},{"id":"2","transactionId":"mine"}]}'),
  );
  expect(await api.findReceiptByTransaction('t', 'mine')).toMatchObject({ id: '2' });
  expect(await api.findReceiptByTransaction('t', 'none')).toBeNull();
});

test.each([0, -1, 1.5, Number.NaN])('a timeout of %d milliseconds is invalid', (requestTimeoutMs) => {
  expect(() => new TandryApiClient('https://api.test', { requestTimeoutMs })).toThrow(
    'Invalid request timeout',
  );
});
