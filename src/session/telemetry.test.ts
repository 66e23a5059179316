/*
 * Tests which events reach the telemetry address. The replaced `fetch` records the body of each
 * telemetry request and answers all requests with `status`. Consent is configured again for the
 * token `t` before each test, which also resets the session and the one-minute limit.
 */
import { configureTelemetry, instrumentedFetch, sendTelemetry } from './telemetry';

jest.mock('@/src/config/publicConfig', () => ({ readPublicConfig: () => ({ apiUrl: 'https://api.test' }) }));

interface Event {
  event: string;
  sessionId: string;
}
const events: Event[] = [];
let status = 200;

beforeEach(() => {
  jest.useFakeTimers();
  events.length = 0;
  status = 200;
  globalThis.fetch = async (url, init) => {
    if (String(url) === 'https://api.test/v1/telemetry') events.push(JSON.parse(String(init?.body)));
    return new Response('{}', { status });
  };
  configureTelemetry('t');
});
afterEach(() => jest.useRealTimers());

const write = (path: string, method = 'POST', token = 't') =>
  instrumentedFetch(`https://api.test${path}`, { method, headers: { Authorization: `Bearer ${token}` } });

test.each([
  ['POST', '/v1/transactions/1/refunds', 1],
  ['PATCH', '/v1/accounts/1', 1],
  ['DELETE', '/v1/bills?x=1', 1],
  ['GET', '/v1/transactions', 0],
  ['POST', '/v1/transfers', 0],
  ['POST', '/v1/transaction-attempts/resolve', 0],
])('the request "%s %s" counts as %i user actions', async (method, path, count) => {
  await write(path, method);
  expect(events.map(({ event }) => event)).toEqual(Array(count).fill('meaningful_action'));
});

test('reports at most one user action per minute', async () => {
  // The refused write (409) doesn't start the minute, so the next write is reported. The one 30 s
  // later is too early. After 61 s, the write with another token reports nothing but still uses up
  // the new minute, so the last write is dropped too.
  status = 409;
  await write('/v1/bills');
  status = 200;
  await write('/v1/bills');
  jest.advanceTimersByTime(30_000);
  await write('/v1/bills');
  expect(events).toHaveLength(1);
  jest.advanceTimersByTime(31_000);
  await write('/v1/bills', 'POST', 'another token');
  await write('/v1/bills');
  expect(events).toHaveLength(1);
});

test('sends no usage statistics if the user does not allow it', () => {
  sendTelemetry('app_open');
  // A gap of exactly 1,800,000 ms still continues the session. One millisecond more starts a new
  // one.
  jest.advanceTimersByTime(1_800_000);
  sendTelemetry('app_open', 't');
  jest.advanceTimersByTime(1_800_001);
  sendTelemetry('app_open');
  const [first, second, third] = events.map(({ sessionId }) => sessionId);
  expect(second).toBe(first);
  expect(third).not.toBe(first);

  sendTelemetry('app_open', 'another token');
  configureTelemetry(null);
  sendTelemetry('app_open');
  expect(events).toHaveLength(3);
});
