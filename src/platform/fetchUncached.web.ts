/** The same as `fetch`, because browsers don't need a special header. */
export const fetchUncached: typeof fetch = (input, init) => fetch(input, init);
