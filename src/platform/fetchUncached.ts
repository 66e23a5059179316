/** Android's HTTP client keeps readable copies of the answers, unless the request forbids it. */
export const fetchUncached: typeof fetch = (input, init) => {
  const headers = new Headers(init?.headers ?? (input instanceof Request ? input.headers : undefined));
  // An upload tells the server with it how long others may keep the photo.
  if (!headers.has('cache-control')) headers.set('cache-control', 'no-store');
  return fetch(input, { ...init, headers });
};
