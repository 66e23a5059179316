/** Sends no cache-control header, because browsers would then need an extra request (CORS preflight). */
export const fetchUncached: typeof fetch = (input, init) => fetch(input, init);
