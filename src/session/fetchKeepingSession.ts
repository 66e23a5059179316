/** Keeps the user signed in if a token can't be renewed. Only the sign-in service can end the session. */
export const fetchKeepingSession =
  (send: typeof fetch): typeof fetch =>
  async (input, init) => {
    const reply = await send(input, init);
    const isTokenRenewal = /\/token\?.*\bgrant_type=refresh_token\b/.test(
      input instanceof Request ? input.url : String(input),
    );
    if (!isTokenRenewal || (await isFromSignInService(reply.clone()))) return reply;
    return new Response('{}', { status: 503 });
  };

async function isFromSignInService(reply: Response): Promise<boolean> {
  const body = await reply.json().catch(() => null);
  if (reply.ok) return Boolean(body?.access_token);
  const errorCodes = [body?.error_code, body?.code, body?.error];
  return [400, 401, 403].includes(reply.status) && errorCodes.some(isErrorCode);
}

/** Returns true for error codes such as "invalid_grant". */
const isErrorCode = (value: unknown) => typeof value === 'string' && /^[a-z]+(_[a-z]+)+$/.test(value);
