import { fetchWithTimeout, routeByBaseUrl } from './fetchWithTimeout';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

const resolveAfter = <T>(ms: number, value: T) => new Promise<T>((resolve) => setTimeout(resolve, ms, value));

/** Creates a server that sends the headers after `headMs`, and the body `bodyMs` later. */
const createSlowServer = (headMs: number, bodyMs: number) => async () => {
  const reply = await resolveAfter(headMs, new Response('whole', { status: 201 }));
  reply.text = () => resolveAfter(bodyMs, 'whole');
  return reply;
};

test.each([
  ['request', 11_000, 0],
  ['body', 9_000, 2_000],
])('cancels a request after 10 seconds if the %s is slow', async (authPhase, headMs, bodyMs) => {
  const reply = fetchWithTimeout(createSlowServer(headMs, bodyMs))('https://backend.test');
  const expected = { name: 'AbortError', authPhase, authFailureReason: 'deadline' };
  const expectation = expect(reply).rejects.toMatchObject(expected);
  await jest.advanceTimersByTimeAsync(10_000);
  await expectation;
});

test('returns the reply if the server is fast enough', async () => {
  const reply = fetchWithTimeout(createSlowServer(4_000, 4_000))('https://backend.test');
  await jest.advanceTimersByTimeAsync(8_000);
  expect([(await reply).status, await (await reply).text()]).toEqual([201, 'whole']);

  const send = jest.fn();
  const canceled = fetchWithTimeout(send)('https://backend.test', { signal: AbortSignal.abort() });
  await expect(canceled).rejects.toMatchObject({ authFailureReason: 'caller' });
  expect(send).not.toHaveBeenCalled();
});

test.each([
  ['https://backend.test/auth/v1/token?grant_type=password', 'sendToBase'],
  ['https://backend.test/auth/v10/token', 'sendElsewhere'],
  ['https://backend.test.evil.test/auth/v1/token', 'sendElsewhere'],
])('sends the request to %s with the function "%s"', async (url, target) => {
  const replyWith = (text: string) => async () => new Response(text);
  const fetch = routeByBaseUrl(
    'https://backend.test/auth/v1',
    replyWith('sendToBase'),
    replyWith('sendElsewhere'),
  );
  expect(await (await fetch(url)).text()).toBe(target);
});
