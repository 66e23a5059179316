/*
 * Checks that each entry in `routes` leads to a screen file on disk, and that `verifyCode` leaves
 * out an empty purpose.
 */
import { existsSync } from 'node:fs';
import { routes } from './routes';

/**
 * For "/bills" this tries `bills.tsx` and `bills/index.tsx`, both directly under the screens
 * folder and in its `(tabs)` group.
 */
const screenFiles = (path: string) =>
  ['', '(tabs)'].flatMap((group) =>
    ['.tsx', '/index.tsx'].map(
      (ending) => `src/screens/${group}${path === '/' ? '/index.tsx' : path + ending}`,
    ),
  );

test('every route has a screen', () => {
  const sample = (route: (typeof routes)[keyof typeof routes]) => {
    if (typeof route === 'string') return route;
    if (typeof route === 'object') return route.pathname;
    // Only the path matters here, so placeholder values are enough. Functions with one parameter
    // ignore the second value.
    return (route as (...values: string[]) => { pathname: string })('a', 'b').pathname;
  };
  const missing = Object.values(routes)
    .map(sample)
    .filter((path) => !screenFiles(path).some(existsSync));
  expect(missing).toEqual([]);
});

test.each([
  [undefined, { channel: 'email', destination: 'an@tandry.app' }],
  ['', { channel: 'email', destination: 'an@tandry.app' }],
  ['reset', { channel: 'email', destination: 'an@tandry.app', purpose: 'reset' }],
])('opens the screen for entering a verification code (purpose: %p)', (purpose, params) => {
  expect(routes.verifyCode('email', 'an@tandry.app', purpose)).toEqual({
    pathname: '/(auth)/verify-code',
    params,
  });
});
