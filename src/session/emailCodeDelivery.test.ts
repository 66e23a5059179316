import {
  cancelPendingEmailSignup,
  createEmailCodeDelivery,
  emailCodeErrorFor,
  emailCodeSentAtFor,
  emailCodeStateFor,
} from './emailCodeDelivery';
import { otpLifetimeMs } from './otpState';

const firstEmail = 'an@example.com';
const secondEmail = 'binh@example.com';
const send = async () => {};
const failToSend = async () => {
  throw new Error('lost');
};

beforeEach(() => jest.spyOn(console, 'info').mockImplementation(() => {}));
afterEach(() => jest.restoreAllMocks());

test('the first email code still works if sending another one fails', async () => {
  let now = 1000;
  const delivery = createEmailCodeDelivery(() => now);
  expect(delivery.start(firstEmail, send)).toBe(true);
  expect(delivery.start(firstEmail, send)).toBe(false);
  await delivery.delivered();
  now = 2000;
  delivery.start(firstEmail, failToSend);
  expect(delivery.snapshot()).toMatchObject({ status: 'sending', sentAt: 1000 });
  await delivery.delivered();
  expect(delivery.snapshot()).toMatchObject({ status: 'sent', sentAt: 1000, error: { message: 'lost' } });

  // The first code remains valid if the user goes back and requests another code.
  delivery.reset();
  delivery.start(firstEmail, failToSend);
  await delivery.delivered();
  expect(delivery.snapshot()).toMatchObject({ status: 'sent', sentAt: 1000 });

  // The first code remains valid if sending a code to another address fails.
  delivery.start(secondEmail, failToSend);
  await delivery.delivered();
  expect(delivery.getSentTimeOfValidCode(firstEmail)).toBe(1000);

  // The code has now expired.
  now += otpLifetimeMs;
  delivery.start(firstEmail, failToSend);
  await delivery.delivered();
  expect(delivery.snapshot()).toMatchObject({ status: 'failed', sentAt: null });

  delivery.start(secondEmail, failToSend);
  await delivery.delivered();
  const failed = delivery.snapshot();
  expect([emailCodeStateFor(failed, secondEmail), emailCodeSentAtFor(failed, secondEmail)]).toEqual([
    'failed',
    null,
  ]);
  expect([emailCodeStateFor(failed, firstEmail), emailCodeErrorFor(failed, firstEmail)]).toEqual([
    'ready',
    null,
  ]);
});

test('the first email code still works if it is too early for another one', async () => {
  const delivery = createEmailCodeDelivery(() => 1000);
  const rejectTooEarly = () => Promise.reject({ status: 429 });
  delivery.start(firstEmail, rejectTooEarly);
  await delivery.delivered();
  const rejected = delivery.snapshot();
  expect([emailCodeStateFor(rejected, firstEmail), rejected.sentAt]).toEqual(['ready', null]);

  delivery.start(firstEmail, send);
  await delivery.delivered();
  delivery.markUsed();
  expect(delivery.getSentTimeOfValidCode(firstEmail)).toBeNull();
});

test('remembers that an email code was sent even if the user cancels', async () => {
  const delivery = createEmailCodeDelivery(() => 1000);
  delivery.start(firstEmail, send);
  const sending = delivery.delivered();
  delivery.reset();
  const idle = delivery.snapshot();
  await sending;
  expect(delivery.snapshot()).toBe(idle);
  expect(delivery.getSentTimeOfValidCode(firstEmail)).toBe(1000);
});

test('remembers when a code was sent to each email address', async () => {
  const delivery = createEmailCodeDelivery(() => 1000);
  let finishSending = () => {};
  const sendSlowly = () =>
    new Promise<void>((resolve) => {
      finishSending = resolve;
    });
  delivery.start(firstEmail, sendSlowly);
  const first = delivery.delivered();
  delivery.reset();
  delivery.start(secondEmail, send);
  await delivery.delivered();
  finishSending();
  await first;
  expect([firstEmail, secondEmail].map(delivery.getSentTimeOfValidCode)).toEqual([1000, 1000]);
});

test('the user can cancel a sign-up while offline', async () => {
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
