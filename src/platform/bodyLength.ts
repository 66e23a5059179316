/** How many bytes the body of a reply has at least. A phone takes a connection that breaks off for the body's end. */
export const minBodyLength = (headers: Headers): number => Number(headers.get('content-length'));
