/**
 * The backend's client ends a session that can't be renewed, unless the sign-in service is out of reach. But an overloaded
 * service, or whoever answers in its place on a café's network, says nothing about the session either: only a new token
 * counts, or a refusal in the service's own words.
 */
export const fetchKeepingSession =
  (send: typeof fetch): typeof fetch =>
  async (input, init) => {
    const reply = await send(input, init);
    const renews = /\/token\?.*\bgrant_type=refresh_token\b/.test(
      input instanceof Request ? input.url : String(input),
    );
    if (!renews || (await isFromService(reply.clone()))) return reply;
    return new Response('{}', { status: 503 });
  };

async function isFromService(reply: Response): Promise<boolean> {
  const body = await reply.json().catch(() => null);
  if (reply.ok) return Boolean(body?.access_token);
  const words = [body?.error_code, body?.code, body?.error];
  return [400, 401, 403].includes(reply.status) && words.some(isErrorCode);
}

/** "refresh_token_not_found", "invalid_grant". */
const isErrorCode = (word: unknown) => typeof word === 'string' && /^[a-z]+(_[a-z]+)+$/.test(word);
