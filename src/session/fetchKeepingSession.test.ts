import { fetchKeepingSession } from './fetchKeepingSession';

const renewal = 'https://backend.test/auth/v1/token?grant_type=refresh_token';
const json = (body: object) => JSON.stringify(body);

test.each([
  ['a refusal of the service', 400, json({ error_code: 'refresh_token_not_found' }), 400],
  ['one of an older service', 400, json({ error: 'invalid_grant' }), 400],
  ['a service that fails', 500, json({ code: 'unexpected_failure' }), 503],
  ['a service that has too much to do', 429, json({ error_code: 'over_request_rate_limit' }), 503],
  ["the page of a café's network", 403, '<h1>Wi-Fi</h1>', 503],
  ['the same page as a good answer', 200, '<h1>Wi-Fi</h1>', 503],
  ["somebody else's good answer", 200, json({ status: 'login required' }), 503],
  ['somebody who knows no such address', 404, json({ error_code: 'not_found' }), 503],
  ['a proxy that lets nobody through', 403, json({ code: 403, error: 'Forbidden' }), 503],
  ['a gateway that knows nothing of sessions', 401, json({ message: 'Invalid API key' }), 503],
  ['a new token', 200, json({ access_token: 'new' }), 200],
])('%s (%i) reaches a renewal as told', async (_, status, body, heard) => {
  const fetch = fetchKeepingSession(async () => new Response(body, { status }));
  expect((await fetch(renewal)).status).toBe(heard);
  // Whoever signs in wants to know what went wrong.
  const signIn = await fetch('https://backend.test/auth/v1/token?grant_type=password');
  expect([signIn.status, await signIn.text()]).toEqual([status, body]);
});
