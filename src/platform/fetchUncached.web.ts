/** A browser would have to ask the server first whether it may send such a header. */
export const fetchUncached: typeof fetch = (input, init) => fetch(input, init);
