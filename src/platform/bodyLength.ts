/**
 * The least number of bytes that a complete reply body has. If the connection is lost, Android reports the end of the
 * body instead of an error, so the size must be checked.
 */
export const minBodyLength = (headers: Headers): number => Number(headers.get('content-length'));
