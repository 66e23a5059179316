/**
 * The backend's client ends a session that can't be renewed, unless the sign-in service is out of reach. But an overloaded
 * service, or the page of a café's network, says nothing about the session either: only a refusal in the service's own
 * words counts.
 */
export const heedingRefusals =
  (send: typeof fetch): typeof fetch =>
  async (input, init) => {
    const reply = await send(input, init);
    const renews = /\/token\?.*\bgrant_type=refresh_token\b/.test(
      input instanceof Request ? input.url : String(input),
    );
    if (!renews || reply.ok || (await isRefusal(reply.clone()))) return reply;
    return new Response('{}', { status: 503 });
  };

async function isRefusal(reply: Response): Promise<boolean> {
  if (reply.status >= 500 || reply.status === 429) return false;
  const body = await reply.json().catch(() => null);
  return Boolean(body?.error_code ?? body?.code ?? body?.error);
}
