import { fetchKeepingSession } from './fetchKeepingSession';

const renewal = 'https://backend.test/auth/v1/token?grant_type=refresh_token';
const json = (body: object) => JSON.stringify(body);

test.each([
  ['a rejection by the sign-in service', 400, json({ error_code: 'refresh_token_not_found' }), 400],
  ['a rejection in an older format', 400, json({ error: 'invalid_grant' }), 400],
  ['a server error', 500, json({ code: 'unexpected_failure' }), 503],
  ['too many requests', 429, json({ error_code: 'over_request_rate_limit' }), 503],
  ['a Wi-Fi login page with status 403', 403, '<h1>Wi-Fi</h1>', 503],
  ['a Wi-Fi login page with status 200', 200, '<h1>Wi-Fi</h1>', 503],
  ['a successful reply without a token', 200, json({ status: 'login required' }), 503],
  ['an unknown address', 404, json({ error_code: 'not_found' }), 503],
  ['a rejection by a proxy', 403, json({ code: 403, error: 'Forbidden' }), 503],
  ['a rejection by an API gateway', 401, json({ message: 'Invalid API key' }), 503],
  ['a new token', 200, json({ access_token: 'new' }), 200],
])(
  'signs the user out only if the server rejects the token (%s)',
  async (_, status, body, expectedStatus) => {
    const fetch = fetchKeepingSession(async () => new Response(body, { status }));
    expect((await fetch(renewal)).status).toBe(expectedStatus);
    // The reply to a sign-in stays the same.
    const signIn = await fetch('https://backend.test/auth/v1/token?grant_type=password');
    expect([signIn.status, await signIn.text()]).toEqual([status, body]);
  },
);
