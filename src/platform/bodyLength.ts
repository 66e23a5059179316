/** Returns the expected size of the server's reply in bytes. A shorter reply is incomplete. */
export const getMinBodyLength = (headers: Headers): number => Number(headers.get('content-length'));
