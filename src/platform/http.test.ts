import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { fetchUncached } from '@/src/platform/fetchUncached';
import { request } from '@/src/platform/http';

const server = createServer((incoming, reply) => {
  const chunks: Buffer[] = [];
  incoming.on('data', (chunk) => chunks.push(chunk));
  incoming.on('end', () => {
    switch (incoming.url) {
      case '/echo':
        reply.setHeader('X-Method', incoming.method ?? '');
        reply.setHeader('X-Sent', incoming.headers['x-sent'] ?? '');
        reply.setHeader('X-Cache', incoming.headers['cache-control'] ?? '');
        reply.writeHead(418).end(Buffer.concat(chunks));
        break;
      case '/moved':
        reply.writeHead(302, { location: '/echo' }).end();
        break;
      case '/slow-body':
        reply.writeHead(200).write('half');
        break;
      // All other URLs get no reply.
    }
  });
});
let base = '';

beforeAll(async () => {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => {
  server.closeAllConnections();
  server.close();
});

test('sends a request and returns the reply', async () => {
  const reply = await request(`${base}/echo`, {
    method: 'POST',
    headers: { 'X-Sent': 'yes' },
    body: 'Phở 🍜',
  });
  expect([reply.status, reply.headers.get('x-method'), reply.headers.get('x-sent')]).toEqual([
    418,
    'POST',
    'yes',
  ]);
  expect(await reply.text()).toBe('Phở 🍜');

  const bytes = new Uint8Array([0, 200, 7]);
  expect(await (await request(`${base}/echo`, { method: 'POST', body: bytes })).bytes()).toEqual(bytes);
});

test("doesn't store replies from the server in the cache", async () => {
  const sentCacheControl = async (headers?: HeadersInit) =>
    (await fetchUncached(`${base}/echo`, { headers })).headers.get('x-cache');
  expect(await sentCacheControl()).toBe('no-store');
  expect(await sentCacheControl({ 'Cache-Control': 'max-age=60' })).toBe('max-age=60');
});

test.each([
  ['10 characters', 'ấ'.repeat(10), true],
  ['11 characters', 'a'.repeat(11), false],
  ['1000 characters', 'a'.repeat(1000), false],
])('rejects a reply with more than 10 characters: %s', async (_name, body, isAllowed) => {
  const text = (await request(`${base}/echo`, { method: 'POST', body })).text(10);
  await (isAllowed
    ? expect(text).resolves.toBe(body)
    : expect(text).rejects.toThrow('longer than 10 characters'));
});

test('rejects an incomplete reply from the server', async () => {
  const half = new Response('half', { headers: { 'content-length': '8' } });
  jest.spyOn(globalThis, 'fetch').mockResolvedValueOnce(half);
  await expect((await request(`${base}/photo`)).bytes()).rejects.toThrow('connection was lost');
});

test('follows redirects by default', async () => {
  expect((await request(`${base}/moved`)).status).toBe(418);
  await expect(request(`${base}/moved`, { redirect: 'error' })).rejects.toThrow();
});

test('shows different errors for a timeout and a lost connection', async () => {
  const abort = new AbortController();
  const pendingRequests = [
    request(`${base}/never`, { signal: abort.signal }),
    request(`${base}/slow-body`, { signal: abort.signal }).then((reply) => reply.text()),
  ];
  setTimeout(() => abort.abort(), 50);
  for (const pendingRequest of pendingRequests)
    await expect(pendingRequest).rejects.toMatchObject({ name: 'AbortError' });
  await expect(request(`${base}/echo`, { signal: abort.signal })).rejects.toMatchObject({
    name: 'AbortError',
  });

  const slow = await request(`${base}/slow-body`, { bodyTimeoutMs: 20 });
  await expect(slow.text()).rejects.toMatchObject({ name: 'TimeoutError' });
  await expect(request('http://127.0.0.1:1/')).rejects.toMatchObject({ name: 'TypeError' });
});
