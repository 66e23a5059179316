/*
 * Checks how a server reply becomes a list of sign-up methods, and when the loader uses its
 * memory, the device or the server. Each loader gets its own clock, store and API mock, so the
 * tests can set the time and make requests fail or hang.
 */
import {
  availableSignupMethods,
  createSignupVerificationLoader,
  parseSignupVerification,
  shownSignupMethod,
} from './signupMethods';

const emailOnly = { email: true, sms: false };
const both = { email: true, sms: true };

// Only the boolean true turns a method on, so the text 'true' counts as false. If no method is on,
// email is used.
test.each([
  [{ verification: both }, both],
  [{ verification: { email: 'true', sms: true } }, { email: false, sms: true }],
  [{ verification: { email: false, sms: false } }, emailOnly],
  ['<html>', emailOnly],
  [null, emailOnly],
])('reads the available sign-up methods from the reply %j', (reply, verification) => {
  expect(parseSignupVerification(reply)).toEqual(verification);
});

test('the user can sign up by phone only if the device supports it', () => {
  expect(availableSignupMethods(both, true)).toEqual(['email', 'phone']);
  expect(availableSignupMethods({ email: false, sms: true }, true)).toEqual(['phone']);
  // Phone is the only method here, but the device can't use it, so email takes its place.
  expect(availableSignupMethods({ email: false, sms: true }, false)).toEqual(['email']);
  expect(shownSignupMethod('phone', ['email'])).toBe('email');
  expect(shownSignupMethod('phone', [])).toBe('email');
});

describe('loads the sign-up methods from the server', () => {
  beforeEach(() => jest.spyOn(console, 'info').mockImplementation(() => {}));
  afterEach(() => jest.restoreAllMocks());

  const createLoader = (stored: string | null = null) => {
    const clock = { now: 0 };
    const store = {
      text: stored,
      read: async () => store.text,
      async write(text: string) {
        store.text = text;
      },
    };
    const api = { authChannels: jest.fn().mockResolvedValue({ verification: both }) };
    return { loader: createSignupVerificationLoader({ now: () => clock.now, store }), api, clock, store };
  };

  test('loads the sign-up methods again after five minutes', async () => {
    const { loader, api, clock, store } = createLoader();
    expect(loader.peek()).toBeNull();
    loader.prefetch(api);
    // The prefetch has already started a request. Neither load starts another, as the call count
    // below shows.
    expect(await Promise.all([loader.load(api), loader.load(api)])).toEqual([both, both]);
    // One millisecond before the five minutes are over, the reply still counts as recent.
    clock.now = 299_999;
    await loader.load(api);
    expect(api.authChannels).toHaveBeenCalledTimes(1);
    expect(JSON.parse(store.text!)).toEqual(both);

    clock.now = 300_000;
    // This request never ends, so the load below can finish only by returning the methods it
    // already knows.
    api.authChannels.mockReturnValue(new Promise(() => {}));
    expect(await loader.load(api)).toEqual(both);
    expect(api.authChannels).toHaveBeenCalledTimes(2);
  });

  test('uses the stored sign-up methods if the server does not reply', async () => {
    const offline = createLoader('{"email":false,"sms":true}');
    offline.api.authChannels.mockRejectedValue(new Error('offline'));
    await offline.loader.load(offline.api);
    // A failed request doesn't count as a reply, so the second load asks the server again.
    await offline.loader.load(offline.api);
    expect(offline.loader.peek()).toEqual({ email: false, sms: true });
    expect(offline.api.authChannels).toHaveBeenCalledTimes(2);

    const corrupt = createLoader('{"broken');
    const listener = jest.fn();
    corrupt.loader.subscribe(listener);
    // The stored text isn't valid JSON and there is no API to ask, which leaves only the fallback
    // to email.
    expect(await corrupt.loader.load(null)).toEqual(emailOnly);
    expect(corrupt.loader.peek()).toEqual(emailOnly);
    expect(listener).toHaveBeenCalledTimes(1);
  });
});
