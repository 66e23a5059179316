import {
  cancelPendingEmailSignup,
  createEmailCodeDelivery,
  emailCodeErrorFor,
  emailCodeSentAtFor,
  emailCodeStateFor,
} from './emailCodeDelivery';
import { otpLifetimeMs } from './otpState';

const an = 'an@example.com';
const binh = 'binh@example.com';
const sent = async () => {};
const lost = async () => {
  throw new Error('lost');
};

beforeEach(() => jest.spyOn(console, 'info').mockImplementation(() => {}));
afterEach(() => jest.restoreAllMocks());

test('a code is sent once at a time, and one that is out stays good when the next is lost', async () => {
  let now = 1000;
  const delivery = createEmailCodeDelivery(() => now);
  expect(delivery.start(an, sent)).toBe(true);
  expect(delivery.start(an, sent)).toBe(false);
  await delivery.delivered();
  now = 2000;
  delivery.start(an, lost);
  expect(delivery.snapshot()).toMatchObject({ status: 'sending', sentAt: 1000 });
  await delivery.delivered();
  expect(delivery.snapshot()).toMatchObject({ status: 'sent', sentAt: 1000, error: { message: 'lost' } });

  // Also for whoever goes back and asks for another one.
  delivery.reset();
  delivery.start(an, lost);
  await delivery.delivered();
  expect(delivery.snapshot()).toMatchObject({ status: 'sent', sentAt: 1000 });

  // Nor does another address take it away that gets none.
  delivery.start(binh, lost);
  await delivery.delivered();
  expect(delivery.goodSince(an)).toBe(1000);

  // But none is good for ever.
  now += otpLifetimeMs;
  delivery.start(an, lost);
  await delivery.delivered();
  expect(delivery.snapshot()).toMatchObject({ status: 'failed', sentAt: null });

  delivery.start(binh, lost);
  await delivery.delivered();
  const failed = delivery.snapshot();
  expect([emailCodeStateFor(failed, binh), emailCodeSentAtFor(failed, binh)]).toEqual(['failed', null]);
  expect([emailCodeStateFor(failed, an), emailCodeErrorFor(failed, an)]).toEqual(['ready', null]);
});

test('a code that nobody here remembers can be typed when it is too soon for another, and a used one keeps none back', async () => {
  const delivery = createEmailCodeDelivery(() => 1000);
  const tooSoon = () => Promise.reject({ status: 429 });
  delivery.start(an, tooSoon);
  await delivery.delivered();
  const refused = delivery.snapshot();
  expect([emailCodeStateFor(refused, an), refused.sentAt]).toEqual(['ready', null]);

  delivery.start(an, sent);
  await delivery.delivered();
  delivery.spend();
  expect(delivery.goodSince(an)).toBeNull();
});

test('the outcome of a sending that was given up shows nowhere, but its code has come', async () => {
  const delivery = createEmailCodeDelivery(() => 1000);
  delivery.start(an, sent);
  const given = delivery.delivered();
  delivery.reset();
  const idle = delivery.snapshot();
  await given;
  expect(delivery.snapshot()).toBe(idle);
  expect(delivery.goodSince(an)).toBe(1000);
});

test('each address has its own code, whichever goes out last', async () => {
  const delivery = createEmailCodeDelivery(() => 1000);
  let arrive = () => {};
  const slow = () =>
    new Promise<void>((resolve) => {
      arrive = resolve;
    });
  delivery.start(an, slow);
  const first = delivery.delivered();
  delivery.reset();
  delivery.start(binh, sent);
  await delivery.delivered();
  arrive();
  await first;
  expect([an, binh].map(delivery.goodSince)).toEqual([1000, 1000]);
});

test('an unfinished sign-up is undone as far as possible, and the person signed out', async () => {
  const steps: string[] = [];
  const cancel = async (token: string) => {
    steps.push(`cancel ${token}`);
    throw new Error('offline');
  };
  const signOut = async () => {
    steps.push('sign out');
  };
  await cancelPendingEmailSignup({ accessToken: 't', cancel, signOut });
  await cancelPendingEmailSignup({ accessToken: null, cancel, signOut });
  expect(steps).toEqual(['cancel t', 'sign out', 'sign out']);
});
