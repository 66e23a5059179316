import { TandryApiClient } from '@/src/session/apiClient';
import type { AuthSession } from '@/src/session/useAuth';
import { type FakeServer, startFakeServer } from '@/testing/server/startFakeServer';
import { learningAttempts, learningProgress, weeklyPractice } from '../progress/learningStores';
import { syncLearning } from './syncLearning';

let server: FakeServer;
beforeAll(async () => {
  server = await startFakeServer();
});
afterAll(() => server.stop());

const here = { lessonId: 'tandry.vi.financial.v1.13', contentVersion: 1, answers: [0, 0, 0] };
const elsewhere = { ...here, lessonId: 'tandry.vi.financial.v1.01' };

test('what was learned here reaches the server once, and what it knows comes back', async () => {
  const account = server.addAccount();
  const api = new TandryApiClient(server.address);
  const session = server.signIn(account) as AuthSession;
  await api.submitLearningAttempt(session.access_token, elsewhere, 'attempt-elsewhere');
  await learningProgress.complete(account.id, here.lessonId, 1);
  await learningAttempts.enqueue(account.id, { key: 'attempt-here', ...here });
  await weeklyPractice.record(account.id, '2026-01-05', false);

  server.misbehave({ on: 'POST /v1/lesson-attempts', trouble: 'lose-answer' });
  await expect(syncLearning(api, session)).rejects.toThrow();
  await syncLearning(api, session);
  await syncLearning(api, session);

  const lessons = [elsewhere, here].map(({ lessonId }) => ({ lesson_id: lessonId, xp: 20 }));
  expect(server.stored('learning_completions', account)).toMatchObject(lessons);
  expect(server.stored('learning_activity', account)).toMatchObject([{ event: { weekStart: '2026-01-05' } }]);
  expect(await learningAttempts.load(account.id)).toEqual([]);
  expect((await learningProgress.load(account.id)).completed).toMatchObject(
    [here, elsewhere].map(({ lessonId }) => ({ lessonId })),
  );
});

test('an attempt that the server will never take holds up nothing that was learned elsewhere', async () => {
  const account = server.addAccount();
  const api = new TandryApiClient(server.address);
  const session = server.signIn(account) as AuthSession;
  await api.submitLearningAttempt(session.access_token, elsewhere, 'attempt-elsewhere');
  await learningAttempts.enqueue(account.id, { key: 'attempt-here', ...here });
  server.misbehave({ on: 'POST /v1/lesson-attempts', trouble: 409 });
  await syncLearning(api, session);
  expect((await learningProgress.load(account.id)).completed).toMatchObject([
    { lessonId: elsewhere.lessonId },
  ]);
  expect(await learningAttempts.load(account.id)).toEqual([]);
});
