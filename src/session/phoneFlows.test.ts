import type { PhoneAuthDriver, PhoneAuthState } from '@/src/platform/phoneAuth';
import type { TandryApiClient } from './apiClient';
import { otpLifetimeMs } from './otpState';
import { createPhoneSignupSession } from './phoneFlows';
import { startAndAwaitDelivery } from './phoneVerification';

const firstPhone = '+84912345678';
const secondPhone = '+84987654321';

const codeSent: PhoneAuthState = { state: 'sent', verificationId: 'id', code: null };
const verifiedInstantly: PhoneAuthState = { state: 'verified', verificationId: null, code: null };

/** Creates a phone verification with a fake SMS service. */
function createFlow() {
  const requests: { phone: string; report(state: PhoneAuthState): void; fail(error: unknown): void }[] = [];
  const driver = {
    verifyPhoneNumber: (phone, _seconds, _again, report, fail) => requests.push({ phone, report, fail }),
    signInWithCode: jest.fn(async (id, code) => {
      if (code !== '123456') throw { code: 'auth/invalid-verification-code' };
      return `proof of ${id}`;
    }),
    currentIdToken: jest.fn(async () => null),
    instantIdToken: jest.fn(async () => null),
    cleanup: jest.fn(async () => {}),
  } satisfies PhoneAuthDriver;
  const api = {
    phoneSignupStart: jest.fn(async () => ({})),
    phoneSignupComplete: jest.fn(async () => ({ access_token: 'a', refresh_token: 'r' })),
    phoneLogin: jest.fn(),
  };
  const clock = { now: 1000 };
  const setSession = jest.fn(async () => {});
  const session = createPhoneSignupSession({
    driver: () => driver,
    api: () => api as unknown as TandryApiClient,
    now: () => clock.now,
    setSession,
  });
  return { session, requests, driver, api, clock, setSession, latest: () => requests.at(-1)! };
}

/** Waits until all resolved promises have run their callbacks. */
const runPendingPromises = () => new Promise(setImmediate);

/** Creates a phone verification that has already sent a code. */
async function createFlowWithSentCode() {
  const flow = createFlow();
  await flow.session.start(firstPhone);
  flow.latest().report(codeSent);
  await flow.session.delivered();
  return flow;
}

beforeEach(() => jest.spyOn(console, 'info').mockImplementation(() => {}));
afterEach(() => jest.restoreAllMocks());

test('the user can sign in after verifying a phone number', async () => {
  const { session, driver, api, setSession } = await createFlowWithSentCode();
  expect(session.snapshot()).toMatchObject({ step: 'code-sent', phone: firstPhone, sentAt: 1000 });
  await expect(session.complete('password')).rejects.toMatchObject({ code: 'not-verified' });
  await expect(session.confirm('000000')).rejects.toMatchObject({ code: 'auth/invalid-verification-code' });

  driver.signInWithCode.mockClear();
  await Promise.all([session.confirm('123456'), session.confirm('123456')]);
  expect(driver.signInWithCode).toHaveBeenCalledTimes(1);
  expect(session.snapshot().step).toBe('verified');

  api.phoneSignupComplete.mockResolvedValueOnce({ access_token: 'a' } as never);
  await expect(session.complete('password')).rejects.toMatchObject({ code: 'invalid-session' });
  expect(session.snapshot().step).toBe('verified');
  await session.complete('password');
  expect(api.phoneSignupComplete).toHaveBeenLastCalledWith(firstPhone, 'proof of id', 'password');
  expect(setSession).toHaveBeenCalledWith({ access_token: 'a', refresh_token: 'r' });
  expect(session.snapshot()).toMatchObject({ step: 'completed', phone: null });
});

test("the user can sign up by phone even if the server's reply is lost", async () => {
  const { session, api, setSession } = await createFlowWithSentCode();
  await session.confirm('123456');
  const [connectionError, rejection] = [{ status: 0 }, { status: 403 }];
  api.phoneSignupComplete.mockRejectedValueOnce(connectionError).mockRejectedValue(rejection);
  await expect(session.complete('password')).rejects.toBe(connectionError);
  expect(api.phoneLogin).not.toHaveBeenCalled();
  api.phoneLogin.mockRejectedValueOnce({ status: 401 });
  await expect(session.complete('another')).rejects.toBe(rejection);
  api.phoneLogin.mockResolvedValue({ access_token: 'b', refresh_token: 's' });
  await session.complete('password');
  expect(api.phoneLogin).toHaveBeenLastCalledWith(firstPhone, 'password');
  expect(setSession.mock.calls).toEqual([[{ access_token: 'b', refresh_token: 's' }]]);
});

test('ignores a late reply after the user has entered another phone number', async () => {
  const { session, requests } = createFlow();
  const first = startAndAwaitDelivery(session, firstPhone);
  const second = startAndAwaitDelivery(session, secondPhone);
  expect(await first).toEqual({ status: 'superseded' });
  await runPendingPromises();
  expect(requests.map(({ phone }) => phone)).toEqual([secondPhone]);
  requests[0]!.report(codeSent);
  expect(await second).toEqual({ status: 'sent' });

  const third = startAndAwaitDelivery(session, firstPhone);
  await runPendingPromises();
  session.reset();
  requests[1]!.report(codeSent);
  expect(await third).toEqual({ status: 'superseded' });
  expect(session.snapshot().step).toBe('idle');
});

test('the first SMS code still works if sending another one fails', async () => {
  const { session, api, clock, latest } = await createFlowWithSentCode();
  clock.now = 2000;
  await session.resend();
  expect(await session.resend()).toBe(false);
  latest().fail('no signal');
  await session.delivered();
  expect(session.snapshot()).toMatchObject({ step: 'code-sent', sentAt: 1000, sendError: 'no signal' });

  // The first code remains valid if the user goes back and requests another code.
  session.reset();
  const retry = startAndAwaitDelivery(session, firstPhone);
  await runPendingPromises();
  latest().fail('no signal');
  expect(await retry).toEqual({ status: 'sent' });
  expect(session.snapshot()).toMatchObject({ sentAt: 1000, sendError: 'no signal' });

  // The first code remains valid if sending a code to another number fails.
  session.reset();
  const other = startAndAwaitDelivery(session, secondPhone);
  await runPendingPromises();
  latest().fail('no signal');
  expect(await other).toEqual({ status: 'failed', error: 'no signal' });

  // The user has returned with the phone's back button, so `reset` was not called.
  api.phoneSignupStart.mockRejectedValue({ status: 429 });
  expect(await startAndAwaitDelivery(session, firstPhone)).toEqual({ status: 'sent' });
  session.reset();
  await expect(startAndAwaitDelivery(session, secondPhone)).rejects.toEqual({ status: 429 });
  clock.now = 1000 + otpLifetimeMs;
  await expect(startAndAwaitDelivery(session, firstPhone)).rejects.toEqual({ status: 429 });
  clock.now = 2000;
  expect(await startAndAwaitDelivery(session, firstPhone)).toEqual({ status: 'sent' });
  expect(session.snapshot()).toMatchObject({ sentAt: 1000, sendError: { status: 429 } });
});

test('the user can verify the phone number again if the SMS fails', async () => {
  const { session, api, latest } = createFlow();
  const before = session.snapshot();
  api.phoneSignupStart.mockRejectedValueOnce({ status: 409 });
  await expect(startAndAwaitDelivery(session, firstPhone)).rejects.toEqual({ status: 409 });
  expect(session.snapshot()).toBe(before);

  const sending = startAndAwaitDelivery(session, firstPhone);
  await runPendingPromises();
  latest().report({ state: 'error', verificationId: null, code: null, error: 'no signal' });
  expect(await sending).toEqual({ status: 'failed', error: 'no signal' });
  await expect(session.resend()).rejects.toMatchObject({ code: 'no-phone' });
});

test('accepts an SMS code that the device reads automatically', async () => {
  const { session, latest, driver } = createFlow();
  await session.start(firstPhone);
  latest().report({ state: 'verified', verificationId: 'id', code: '123456' });
  await session.delivered();
  expect(session.snapshot()).toMatchObject({ step: 'code-sent', autoCode: '123456' });

  await session.start(secondPhone);
  latest().report(verifiedInstantly);
  await session.delivered();
  expect(session.snapshot()).toMatchObject({
    step: 'send-failed',
    sendError: { code: 'instant-unavailable' },
  });

  await session.start(firstPhone);
  latest().report(codeSent);
  await session.delivered();
  driver.instantIdToken.mockResolvedValue('instant proof' as never);
  latest().report(verifiedInstantly);
  await runPendingPromises();
  expect(session.snapshot().step).toBe('verified');
  expect(await session.confirm('anything')).toBe('instant proof');
});

test('throws an error if there is no SMS service', async () => {
  const api = { phoneSignupStart: jest.fn() } as unknown as TandryApiClient;
  const noSms = createPhoneSignupSession({ driver: () => null, api: () => api, setSession: jest.fn() });
  await expect(noSms.start(firstPhone)).rejects.toMatchObject({ code: 'auth/operation-not-allowed' });
  expect(api.phoneSignupStart).not.toHaveBeenCalled();
  const noServer = createPhoneSignupSession({ driver: () => null, api: () => null, setSession: jest.fn() });
  await expect(noServer.start(firstPhone)).rejects.toMatchObject({ message: 'API unavailable', status: 0 });
});
