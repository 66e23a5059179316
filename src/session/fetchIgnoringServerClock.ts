/**
 * Removes the expiry time from replies of the sign-in service, because the server's clock and the device's clock may
 * differ.
 */
export const fetchIgnoringServerClock =
  (send: typeof fetch): typeof fetch =>
  async (input, init) => {
    const reply = await send(input, init);
    const clonedReply = reply.clone();
    const body = await clonedReply.json().catch(() => null);
    if (!body?.expires_in) return reply;
    const { status, headers } = reply;
    return new Response(JSON.stringify({ ...body, expires_at: undefined }), { status, headers });
  };
