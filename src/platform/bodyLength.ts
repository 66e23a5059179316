/**
 * Returns the minimum size of the reply in bytes. Android doesn't report a lost connection, so a shorter reply counts
 * as an error.
 */
export const getMinBodyLength = (headers: Headers): number => Number(headers.get('content-length'));
