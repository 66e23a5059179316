import { assertValid, fieldsOf } from '@/src/ledger/documentChecks';
import type { LessonAttempt } from './attemptOutbox';

export type LessonAttemptRequest = Omit<LessonAttempt, 'key'>;

/** What the server made of an attempt. */
export interface LessonAttemptAck {
  correct: number;
  total: number;
  awardedXp: 0 | 20;
  replayed: boolean;
}

export function validateAttemptAcknowledgement(reply: unknown, answers: number): LessonAttemptAck {
  const { correct, total, awardedXp, replayed } = fieldsOf(reply);
  assertValid(
    Number.isInteger(correct) &&
      (correct as number) >= 0 &&
      (correct as number) <= answers &&
      total === answers &&
      (awardedXp === 0 || awardedXp === 20) &&
      typeof replayed === 'boolean',
    'Invalid learning acknowledgement',
  );
  return reply as LessonAttemptAck;
}

/** Fails unless the server surely has the attempt, so that the outbox keeps it. */
export async function submitPendingLearningAttempt(
  { key, lessonId, contentVersion, answers }: LessonAttempt,
  request: (body: LessonAttemptRequest, key: string) => Promise<unknown>,
): Promise<LessonAttemptAck> {
  const reply = await request({ lessonId, contentVersion, answers: [...answers] }, key);
  return validateAttemptAcknowledgement(reply, answers.length);
}
