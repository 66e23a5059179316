/**
 * Sends no cache-control header, because browsers would first need an extra request (CORS preflight) to ask whether it
 * is allowed.
 */
export const fetchUncached: typeof fetch = (input, init) => fetch(input, init);
