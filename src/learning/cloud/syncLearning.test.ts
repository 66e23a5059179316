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

const localQuiz = { lessonId: 'tandry.vi.financial.v1.13', contentVersion: 1, answers: [0, 0, 0] };
const otherDeviceQuiz = { ...localQuiz, lessonId: 'tandry.vi.financial.v1.01' };

test('syncs the learning progress between devices', async () => {
  const account = server.addAccount();
  const api = new TandryApiClient(server.address);
  const session = server.signIn(account) as AuthSession;
  await api.submitLearningAttempt(session.access_token, otherDeviceQuiz, 'attempt-elsewhere');
  await learningProgress.complete(account.id, localQuiz.lessonId, 1);
  await learningAttempts.enqueue(account.id, { key: 'attempt-here', ...localQuiz });
  await weeklyPractice.record(account.id, '2026-01-05', false);

  server.injectFault({ on: 'POST /v1/lesson-attempts', fault: 'lose-reply' });
  await expect(syncLearning(api, session)).rejects.toThrow();
  await syncLearning(api, session);
  await syncLearning(api, session);

  const lessons = [otherDeviceQuiz, localQuiz].map(({ lessonId }) => ({ lesson_id: lessonId, xp: 20 }));
  expect(server.stored('learning_completions', account)).toMatchObject(lessons);
  expect(server.stored('learning_activity', account)).toMatchObject([{ event: { weekStart: '2026-01-05' } }]);
  expect(await learningAttempts.load(account.id)).toEqual([]);
  expect((await learningProgress.load(account.id)).completed).toMatchObject(
    [localQuiz, otherDeviceQuiz].map(({ lessonId }) => ({ lessonId })),
  );
});

test('downloads learning progress even if an upload is rejected', async () => {
  const account = server.addAccount();
  const api = new TandryApiClient(server.address);
  const session = server.signIn(account) as AuthSession;
  await api.submitLearningAttempt(session.access_token, otherDeviceQuiz, 'attempt-elsewhere');
  await learningAttempts.enqueue(account.id, { key: 'attempt-here', ...localQuiz });
  server.injectFault({ on: 'POST /v1/lesson-attempts', fault: 409 });
  await syncLearning(api, session);
  expect((await learningProgress.load(account.id)).completed).toMatchObject([
    { lessonId: otherDeviceQuiz.lessonId },
  ]);
  expect(await learningAttempts.load(account.id)).toEqual([]);
});
