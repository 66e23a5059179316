/** Sends a request whose reply isn't stored on the phone, because the stored copy would not be encrypted. */
export const fetchUncached: typeof fetch = (input, init) => {
  const headers = new Headers(init?.headers ?? (input instanceof Request ? input.headers : undefined));
  // An existing cache-control header isn't replaced.
  if (!headers.has('cache-control')) headers.set('cache-control', 'no-store');
  return fetch(input, { ...init, headers });
};
