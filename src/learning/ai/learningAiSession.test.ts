import { ApiError, type TandryApiClient } from '@/src/session/apiClient';
import { createLearningAiSession } from './learningAiSession';

const id = '0f8fad5b-d9cb-469f-a165-70867728950e';
const consent = { accepted: true, generation: 1, policyVersion: 1 };
const aJob = (status: string, ...statementIds: string[]) => ({ id, status, statementIds });

/** A session whose person has agreed. */
async function agreed() {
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
  const keysSent = () => (api.enqueueLearningAi.mock.calls as unknown[][]).map((call) => call[2]);
  return { api, session, keysSent };
}

test('the same request goes out under the same key until it is over', async () => {
  const { api, session, keysSent } = await agreed();
  api.enqueueLearningAi.mockRejectedValueOnce(new ApiError('no answer', 0));
  await session.generate('vi');
  expect(session.snapshot()).toMatchObject({ error: 'unavailable', job: null });
  await session.generate('vi');
  await session.generate('en');
  api.learningAiJob.mockResolvedValueOnce(aJob('completed', 'timing'));
  await session.poll();
  await session.generate('en');
  expect(keysSent()).toEqual(['one', 'one', 'two', 'three']);
});

test('a day has only so many explanations', async () => {
  const { api, session } = await agreed();
  api.enqueueLearningAi.mockRejectedValueOnce(new ApiError('enough', 429));
  await session.generate('vi');
  expect(session.snapshot()).toMatchObject({ error: 'quota', busy: false });
});

test.each([
  ['four statements', aJob('completed', 'timing', 'buffer', 'incomplete-records', 'timing')],
  ['words of its own', aJob('completed', 'buy-gold')],
  ['nothing at the end', aJob('completed')],
  ['something before the end', aJob('queued', 'timing')],
  ['an answer to somebody else', { ...aJob('completed', 'timing'), id: id.replace('0', '1') }],
])('%s: not shown, and the explanation is still awaited', async (_, reply) => {
  const { api, session } = await agreed();
  await session.generate('vi');
  api.learningAiJob.mockResolvedValueOnce(reply);
  await session.poll();
  expect(session.snapshot()).toMatchObject({ job: aJob('queued'), error: 'unavailable' });
});

test('an explanation that the server no longer has is over', async () => {
  const { api, session } = await agreed();
  await session.generate('vi');
  api.learningAiJob.mockRejectedValueOnce(new ApiError('gone', 404));
  await session.poll();
  await session.poll();
  expect(session.snapshot()).toMatchObject({ job: aJob('cancelled'), error: null });
  expect(api.learningAiJob).toHaveBeenCalledTimes(1);
});

test('who withdraws consent is not kept waiting, and nothing comes after', async () => {
  const { api, session } = await agreed();
  await session.generate('vi');
  let answer = (_job: object) => {};
  api.learningAiJob.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  const poll = session.poll();
  const withdrawal = session.setConsent(false);
  expect(session.snapshot()).toMatchObject({ job: null, busy: true });
  const [, , signal] = api.learningAiJob.mock.calls[0] as unknown as [string, string, AbortSignal];
  expect(signal.aborted).toBe(true);
  answer(aJob('completed', 'timing'));
  await Promise.all([poll, withdrawal]);
  expect(session.snapshot()).toEqual({
    consent: { ...consent, accepted: false },
    job: null,
    busy: false,
    error: null,
  });
  await session.generate('vi');
  expect(api.enqueueLearningAi).toHaveBeenCalledTimes(1);
});

test('consent that was given anew elsewhere drops what was asked before', async () => {
  const { api, session } = await agreed();
  await session.generate('vi');
  await session.load();
  expect(session.snapshot().job).toEqual(aJob('queued'));
  api.learningAiConsent.mockResolvedValueOnce({ ...consent, generation: 3 });
  await session.load();
  expect(session.snapshot().job).toBeNull();
});
