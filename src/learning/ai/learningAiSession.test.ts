import { ApiError, type TandryApiClient } from '@/src/session/apiClient';
import { createLearningAiSession } from './learningAiSession';

const id = '0f8fad5b-d9cb-469f-a165-70867728950e';
const consent = { accepted: true, generation: 1, policyVersion: 1 };
const aJob = (status: string, ...statementIds: string[]) => ({ id, status, statementIds });

/** Starts a session in which the user has consented. */
async function startWithConsent() {
  const api = {
    learningAiConsent: jest.fn(async (): Promise<object> => consent),
    setLearningAiConsent: jest.fn(async (_token, accepted): Promise<object> => ({ ...consent, accepted })),
    enqueueLearningAi: jest.fn(async (): Promise<object> => ({ id, status: 'queued' })),
    learningAiJob: jest.fn(async (): Promise<object> => aJob('queued')),
    deleteLearningAiHistory: jest.fn(async () => ({})),
  };
  const keys = ['one', 'two', 'three', 'four'];
  const session = createLearningAiSession(
    api as unknown as TandryApiClient,
    () => 'token',
    () => keys.shift()!,
  );
  await session.load();
  const sentKeys = () => (api.enqueueLearningAi.mock.calls as unknown[][]).map((call) => call[2]);
  return { api, session, sentKeys };
}

test('uses the same request key when retrying a failed AI request', async () => {
  const { api, session, sentKeys } = await startWithConsent();
  api.enqueueLearningAi.mockRejectedValueOnce(new ApiError('no answer', 0));
  await session.generate('vi');
  expect(session.snapshot()).toMatchObject({ error: 'unavailable', job: null });
  await session.generate('vi');
  await session.generate('en');
  api.learningAiJob.mockResolvedValueOnce(aJob('completed', 'timing'));
  await session.poll();
  await session.generate('en');
  expect(sentKeys()).toEqual(['one', 'one', 'two', 'three']);
});

test('shows an error when the daily AI limit is reached', async () => {
  const { api, session } = await startWithConsent();
  api.enqueueLearningAi.mockRejectedValueOnce(new ApiError('enough', 429));
  await session.generate('vi');
  expect(session.snapshot()).toMatchObject({ error: 'quota', busy: false });
});

test.each([
  ['a repeated statement', aJob('completed', 'timing', 'buffer', 'incomplete-records', 'timing')],
  ['an unknown statement', aJob('completed', 'buy-gold')],
  ['a finished job without statements', aJob('completed')],
  ['a waiting job with statements', aJob('queued', 'timing')],
  ['the result of another job', { ...aJob('completed', 'timing'), id: id.replace('0', '1') }],
])('shows an error if the AI reply is invalid: %s', async (_, reply) => {
  const { api, session } = await startWithConsent();
  await session.generate('vi');
  api.learningAiJob.mockResolvedValueOnce(reply);
  await session.poll();
  expect(session.snapshot()).toMatchObject({ job: aJob('queued'), error: 'unavailable' });
});

test('stops loading an AI explanation that was deleted', async () => {
  const { api, session } = await startWithConsent();
  await session.generate('vi');
  api.learningAiJob.mockRejectedValueOnce(new ApiError('gone', 404));
  await session.poll();
  await session.poll();
  expect(session.snapshot()).toMatchObject({ job: aJob('cancelled'), error: null });
  expect(api.learningAiJob).toHaveBeenCalledTimes(1);
});

test('stops the AI request when the user withdraws consent', async () => {
  const { api, session } = await startWithConsent();
  await session.generate('vi');
  let sendReply = (_job: object) => {};
  api.learningAiJob.mockReturnValueOnce(
    new Promise((resolve) => {
      sendReply = resolve;
    }),
  );
  const poll = session.poll();
  const consentUpdate = session.setConsent(false);
  expect(session.snapshot()).toMatchObject({ job: null, busy: true });
  const [, , signal] = api.learningAiJob.mock.calls[0] as unknown as [string, string, AbortSignal];
  expect(signal.aborted).toBe(true);
  sendReply(aJob('completed', 'timing'));
  await Promise.all([poll, consentUpdate]);
  expect(session.snapshot()).toEqual({
    consent: { ...consent, accepted: false },
    job: null,
    busy: false,
    error: null,
  });
  await session.generate('vi');
  expect(api.enqueueLearningAi).toHaveBeenCalledTimes(1);
});

test('removes the AI explanation after the consent has changed', async () => {
  const { api, session } = await startWithConsent();
  await session.generate('vi');
  await session.load();
  expect(session.snapshot().job).toEqual(aJob('queued'));
  api.learningAiConsent.mockResolvedValueOnce({ ...consent, generation: 3 });
  await session.load();
  expect(session.snapshot().job).toBeNull();
});
