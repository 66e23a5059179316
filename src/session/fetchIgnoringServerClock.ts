/**
 * The sign-in service tells until when a token is good, by its own clock. On a phone whose clock is behind, the backend's
 * client would go on with a token that is long over. Where only its length is told, the client counts that from now on.
 */
export const fetchIgnoringServerClock =
  (send: typeof fetch): typeof fetch =>
  async (input, init) => {
    const reply = await send(input, init);
    const copy = reply.clone();
    const body = await copy.json().catch(() => null);
    if (!body?.expires_in) return reply;
    const { status, headers } = reply;
    return new Response(JSON.stringify({ ...body, expires_at: undefined }), { status, headers });
  };
