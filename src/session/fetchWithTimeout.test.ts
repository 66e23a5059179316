import { createBoundedFetch, routeByBaseUrl } from './fetchWithTimeout';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

const after = <T>(ms: number, value: T) => new Promise<T>((resolve) => setTimeout(resolve, ms, value));

/** A server that starts to answer after one time and has finished after another. */
const slow = (headMs: number, bodyMs: number) => async () => {
  const reply = await after(headMs, new Response('whole', { status: 201 }));
  reply.text = () => after(bodyMs, 'whole');
  return reply;
};

test.each([
  ['request', 11_000, 0],
  ['body', 9_000, 2_000],
])('a reply that stalls in the %s ends after 10 seconds', async (authPhase, headMs, bodyMs) => {
  const reply = createBoundedFetch(slow(headMs, bodyMs))('https://backend.test');
  const expected = { name: 'AbortError', authPhase, authFailureReason: 'deadline' };
  const ended = expect(reply).rejects.toMatchObject(expected);
  await jest.advanceTimersByTimeAsync(10_000);
  await ended;
});

test('a reply in time arrives whole, and a cancelled request is not sent', async () => {
  const reply = createBoundedFetch(slow(4_000, 4_000))('https://backend.test');
  await jest.advanceTimersByTimeAsync(8_000);
  expect([(await reply).status, await (await reply).text()]).toEqual([201, 'whole']);

  const send = jest.fn();
  const cancelled = createBoundedFetch(send)('https://backend.test', { signal: AbortSignal.abort() });
  await expect(cancelled).rejects.toMatchObject({ authFailureReason: 'caller' });
  expect(send).not.toHaveBeenCalled();
});

test.each([
  ['https://backend.test/auth/v1/token?grant_type=password', 'there'],
  ['https://backend.test/auth/v10/token', 'elsewhere'],
  ['https://backend.test.evil.test/auth/v1/token', 'elsewhere'],
])('%s goes %s', async (address, way) => {
  const answering = (text: string) => async () => new Response(text);
  const fetch = routeByBaseUrl('https://backend.test/auth/v1', answering('there'), answering('elsewhere'));
  expect(await (await fetch(address)).text()).toBe(way);
});
