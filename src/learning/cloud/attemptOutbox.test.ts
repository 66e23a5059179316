import { anOwnerStorage } from '@/testing/ownerStorage';
import { createAttemptOutbox } from './attemptOutbox';
import { validateAttemptAcknowledgement } from './submitAttempt';

const anAttempt = (key: string, answers = [0, 1, 2]) => ({
  key,
  lessonId: 'tandry.vi.financial.v1.13',
  contentVersion: 1,
  answers,
});
const keysIn = async (outbox: ReturnType<typeof createAttemptOutbox>) =>
  (await outbox.load('lan')).map(({ key }) => key);

test('stores each quiz result only once', async () => {
  const outbox = createAttemptOutbox(anOwnerStorage().storage);
  await outbox.enqueue('lan', anAttempt('attempt-1'));
  await outbox.enqueue('lan', anAttempt('attempt-1'));
  expect(await outbox.load('lan')).toEqual([anAttempt('attempt-1')]);
  await expect(outbox.enqueue('lan', anAttempt('attempt-1', [0, 0, 0]))).rejects.toThrow(
    'Attempt key payload mismatch',
  );
  await expect(outbox.enqueue('lan', anAttempt('attempt/1'))).rejects.toThrow('Invalid attempt key');
  await expect(outbox.enqueue('lan', anAttempt('attempt-2', [0, 1]))).rejects.toThrow(
    'Complete the quiz first',
  );
});

test('stores at most 100 unsent quiz results', async () => {
  const attempts = Array.from({ length: 100 }, (_, index) => anAttempt(`attempt-${index}`));
  const outbox = createAttemptOutbox(anOwnerStorage({ lan: { schemaVersion: 1, attempts } }).storage);
  await expect(outbox.enqueue('lan', anAttempt('attempt-100'))).rejects.toThrow('Invalid attempt outbox');
  await outbox.enqueue('lan', anAttempt('attempt-99'));
  expect(await outbox.load('lan')).toHaveLength(100);
});

test('uploads quiz results in the correct order', async () => {
  const outbox = createAttemptOutbox(anOwnerStorage().storage);
  for (const key of ['attempt-1', 'attempt-2', 'attempt-3']) await outbox.enqueue('lan', anAttempt(key));
  const sent: string[] = [];
  const send = async ({ key }: { key: string }) => {
    sent.push(key);
    if (key === 'attempt-2' && sent.length === 2) throw new Error('no connection');
  };
  const results = [outbox.drain('lan', send), outbox.drain('lan', send)];
  for (const result of results) await expect(result).rejects.toThrow('no connection');
  expect(sent).toEqual(['attempt-1', 'attempt-2']);
  expect(await keysIn(outbox)).toEqual(['attempt-2', 'attempt-3']);
  await outbox.drain('lan', send);
  expect(await keysIn(outbox)).toEqual([]);
});

const acknowledgement = { correct: 2, total: 3, awardedXp: 20, replayed: false };
test.each([
  ['a wrong number of questions', { ...acknowledgement, total: 4 }],
  ['more correct answers than questions', { ...acknowledgement, correct: 4 }],
  ['an invalid amount of XP', { ...acknowledgement, awardedXp: 10 }],
  ['a missing replay flag', { ...acknowledgement, replayed: undefined }],
])('rejects an invalid server reply: %s', (_, reply) => {
  expect(validateAttemptAcknowledgement(acknowledgement, 3)).toBe(acknowledgement);
  expect(() => validateAttemptAcknowledgement(reply, 3)).toThrow('Invalid learning acknowledgement');
});
