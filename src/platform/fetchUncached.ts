/** Tells Android not to store replies, because the stored copies would not be encrypted. */
export const fetchUncached: typeof fetch = (input, init) => {
  const headers = new Headers(init?.headers ?? (input instanceof Request ? input.headers : undefined));
  // Photo uploads already have this header. It says how long the photo may be cached, so it isn't replaced.
  if (!headers.has('cache-control')) headers.set('cache-control', 'no-store');
  return fetch(input, { ...init, headers });
};
