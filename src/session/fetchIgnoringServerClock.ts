/**
 * Removes `expires_at` from the replies of the sign-in service, because it is based on the server's clock. The Supabase
 * client then calculates the expiry time with the device's clock.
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
