import {
  availableSignupMethods,
  createSignupVerificationLoader,
  parseSignupVerification,
  shownSignupMethod,
} from './signupMethods';

const emailOnly = { email: true, sms: false };
const both = { email: true, sms: true };

test.each([
  [{ verification: both }, both],
  [{ verification: { email: 'true', sms: true } }, { email: false, sms: true }],
  [{ verification: { email: false, sms: false } }, emailOnly],
  ['<html>', emailOnly],
  [null, emailOnly],
])('the reply %j allows %j', (reply, verification) => {
  expect(parseSignupVerification(reply)).toEqual(verification);
});

test('the phone is offered where it can be proven, and something always is', () => {
  expect(availableSignupMethods(both, true)).toEqual(['email', 'phone']);
  expect(availableSignupMethods({ email: false, sms: true }, true)).toEqual(['phone']);
  expect(availableSignupMethods({ email: false, sms: true }, false)).toEqual(['email']);
  expect(shownSignupMethod('phone', ['email'])).toBe('email');
  expect(shownSignupMethod('phone', [])).toBe('email');
});

describe('asking the server', () => {
  beforeEach(() => jest.spyOn(console, 'info').mockImplementation(() => {}));
  afterEach(() => jest.restoreAllMocks());

  const makeLoader = (stored: string | null = null) => {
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

  test('happens once for all who ask, and again after five minutes, behind the known answer', async () => {
    const { loader, api, clock, store } = makeLoader();
    expect(loader.peek()).toBeNull();
    loader.prefetch(api);
    expect(await Promise.all([loader.load(api), loader.load(api)])).toEqual([both, both]);
    clock.now = 299_999;
    await loader.load(api);
    expect(api.authChannels).toHaveBeenCalledTimes(1);
    expect(JSON.parse(store.text!)).toEqual(both);

    clock.now = 300_000;
    api.authChannels.mockReturnValue(new Promise(() => {}));
    expect(await loader.load(api)).toEqual(both);
    expect(api.authChannels).toHaveBeenCalledTimes(2);
  });

  test('without an answer: what was stored, else e-mail only, and the next screen asks again', async () => {
    const known = makeLoader('{"email":false,"sms":true}');
    known.api.authChannels.mockRejectedValue(new Error('offline'));
    await known.loader.load(known.api);
    await known.loader.load(known.api);
    expect(known.loader.peek()).toEqual({ email: false, sms: true });
    expect(known.api.authChannels).toHaveBeenCalledTimes(2);

    const fresh = makeLoader('{"broken');
    const seen = jest.fn();
    fresh.loader.subscribe(seen);
    expect(await fresh.loader.load(null)).toEqual(emailOnly);
    expect(fresh.loader.peek()).toEqual(emailOnly);
    expect(seen).toHaveBeenCalledTimes(1);
  });
});
