/** Without this header, Android's HTTP client would store unencrypted copies of the replies. */
export const fetchUncached: typeof fetch = (input, init) => {
  const headers = new Headers(init?.headers ?? (input instanceof Request ? input.headers : undefined));
  // Uploads use this header to tell the server how long the photo may be cached. That value must not be replaced.
  if (!headers.has('cache-control')) headers.set('cache-control', 'no-store');
  return fetch(input, { ...init, headers });
};
