import type { PhoneProofDriver, PhoneProofState } from '@/src/platform/phoneAuth';
import type { TandryApiClient } from './apiClient';
import { otpLifetimeMs } from './otpState';
import { createPhoneSignupSession } from './phoneFlows';
import { startAndAwaitDelivery } from './phoneVerification';

const an = '+84912345678';
const binh = '+84987654321';

const codeSent: PhoneProofState = { state: 'sent', verificationId: 'id', code: null };
const provenAtOnce: PhoneProofState = { state: 'verified', verificationId: null, code: null };

/** A flow whose SMS service says what the test tells it to. */
function makeFlow() {
  const requests: { phone: string; report(state: PhoneProofState): void; fail(error: unknown): void }[] = [];
  const driver = {
    verifyPhoneNumber: (phone, _seconds, _again, report, fail) => requests.push({ phone, report, fail }),
    signInWithCode: jest.fn(async (id, code) => {
      if (code !== '123456') throw { code: 'auth/invalid-verification-code' };
      return `proof of ${id}`;
    }),
    currentIdToken: jest.fn(async () => null),
    instantIdToken: jest.fn(async () => null),
    cleanup: jest.fn(async () => {}),
  } satisfies PhoneProofDriver;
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

/** Lets everything happen that waits for nobody. */
const settle = () => new Promise(setImmediate);

/** A flow whose first code is out. */
async function withCodeOut() {
  const flow = makeFlow();
  await flow.session.start(an);
  flow.latest().report(codeSent);
  await flow.session.delivered();
  return flow;
}

beforeEach(() => jest.spyOn(console, 'info').mockImplementation(() => {}));
afterEach(() => jest.restoreAllMocks());

test('from the number to the account', async () => {
  const { session, driver, api, setSession } = await withCodeOut();
  expect(session.snapshot()).toMatchObject({ step: 'code-sent', phone: an, sentAt: 1000 });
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
  expect(api.phoneSignupComplete).toHaveBeenLastCalledWith(an, 'proof of id', 'password');
  expect(setSession).toHaveBeenCalledWith({ access_token: 'a', refresh_token: 'r' });
  expect(session.snapshot()).toMatchObject({ step: 'completed', phone: null });
});

test('whoever is refused because the first answer was lost is signed in with what they typed', async () => {
  const { session, api, setSession } = await withCodeOut();
  await session.confirm('123456');
  const [lost, refused] = [{ status: 0 }, { status: 403 }];
  api.phoneSignupComplete.mockRejectedValueOnce(lost).mockRejectedValue(refused);
  await expect(session.complete('password')).rejects.toBe(lost);
  expect(api.phoneLogin).not.toHaveBeenCalled();
  api.phoneLogin.mockRejectedValueOnce({ status: 401 });
  await expect(session.complete('another')).rejects.toBe(refused);
  api.phoneLogin.mockResolvedValue({ access_token: 'b', refresh_token: 's' });
  await session.complete('password');
  expect(api.phoneLogin).toHaveBeenLastCalledWith(an, 'password');
  expect(setSession.mock.calls).toEqual([[{ access_token: 'b', refresh_token: 's' }]]);
});

test('a number that the person gave up cannot disturb the next one', async () => {
  const { session, requests } = makeFlow();
  const first = startAndAwaitDelivery(session, an);
  const second = startAndAwaitDelivery(session, binh);
  expect(await first).toEqual({ status: 'superseded' });
  await settle();
  expect(requests.map(({ phone }) => phone)).toEqual([binh]);
  requests[0]!.report(codeSent);
  expect(await second).toEqual({ status: 'sent' });

  const third = startAndAwaitDelivery(session, an);
  await settle();
  session.reset();
  requests[1]!.report(codeSent);
  expect(await third).toEqual({ status: 'superseded' });
  expect(session.snapshot().step).toBe('idle');
});

test('a code that cannot be sent again leaves the first one good', async () => {
  const { session, api, clock, latest } = await withCodeOut();
  clock.now = 2000;
  await session.resend();
  expect(await session.resend()).toBe(false);
  latest().fail('no signal');
  await session.delivered();
  expect(session.snapshot()).toMatchObject({ step: 'code-sent', sentAt: 1000, sendError: 'no signal' });

  // Nor does it go for somebody who turns back and asks once more.
  session.reset();
  const again = startAndAwaitDelivery(session, an);
  await settle();
  latest().fail('no signal');
  expect(await again).toEqual({ status: 'sent' });
  expect(session.snapshot()).toMatchObject({ sentAt: 1000, sendError: 'no signal' });

  // Nor for somebody who tries another number, which gets no code either.
  session.reset();
  const other = startAndAwaitDelivery(session, binh);
  await settle();
  latest().fail('no signal');
  expect(await other).toEqual({ status: 'failed', error: 'no signal' });

  // The phone's own back button leads to the number without a word.
  api.phoneSignupStart.mockRejectedValue({ status: 429 });
  expect(await startAndAwaitDelivery(session, an)).toEqual({ status: 'sent' });
  session.reset();
  await expect(startAndAwaitDelivery(session, binh)).rejects.toEqual({ status: 429 });
  clock.now = 1000 + otpLifetimeMs;
  await expect(startAndAwaitDelivery(session, an)).rejects.toEqual({ status: 429 });
  clock.now = 2000;
  expect(await startAndAwaitDelivery(session, an)).toEqual({ status: 'sent' });
  expect(session.snapshot()).toMatchObject({ sentAt: 1000, sendError: { status: 429 } });
});

test('a refused start changes nothing; a failed SMS is told and forgotten', async () => {
  const { session, api, latest } = makeFlow();
  const before = session.snapshot();
  api.phoneSignupStart.mockRejectedValueOnce({ status: 409 });
  await expect(startAndAwaitDelivery(session, an)).rejects.toEqual({ status: 409 });
  expect(session.snapshot()).toBe(before);

  const sending = startAndAwaitDelivery(session, an);
  await settle();
  latest().report({ state: 'error', verificationId: null, code: null, error: 'no signal' });
  expect(await sending).toEqual({ status: 'failed', error: 'no signal' });
  await expect(session.resend()).rejects.toMatchObject({ code: 'no-phone' });
});

test('the phone may read the code or prove the number by itself, at once or later', async () => {
  const { session, latest, driver } = makeFlow();
  await session.start(an);
  latest().report({ state: 'verified', verificationId: 'id', code: '123456' });
  await session.delivered();
  expect(session.snapshot()).toMatchObject({ step: 'code-sent', autoCode: '123456' });

  await session.start(binh);
  latest().report(provenAtOnce);
  await session.delivered();
  expect(session.snapshot()).toMatchObject({
    step: 'send-failed',
    sendError: { code: 'instant-unavailable' },
  });

  await session.start(an);
  latest().report(codeSent);
  await session.delivered();
  driver.instantIdToken.mockResolvedValue('instant proof' as never);
  latest().report(provenAtOnce);
  await settle();
  expect(session.snapshot().step).toBe('verified');
  expect(await session.confirm('anything')).toBe('instant proof');
});

test('without an SMS service or a server nothing is asked for', async () => {
  const api = { phoneSignupStart: jest.fn() } as unknown as TandryApiClient;
  const noSms = createPhoneSignupSession({ driver: () => null, api: () => api, setSession: jest.fn() });
  await expect(noSms.start(an)).rejects.toMatchObject({ code: 'auth/operation-not-allowed' });
  expect(api.phoneSignupStart).not.toHaveBeenCalled();
  const noServer = createPhoneSignupSession({ driver: () => null, api: () => null, setSession: jest.fn() });
  await expect(noServer.start(an)).rejects.toMatchObject({ message: 'API unavailable', status: 0 });
});
