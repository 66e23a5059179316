import { assertValid, getFields } from '@/src/ledger/documentChecks';
import type { LessonAttempt } from './attemptOutbox';

export type LessonAttemptRequest = Omit<LessonAttempt, 'key'>;

/** The server's reply to a submitted quiz. */
export interface LessonAttemptAck {
  correct: number;
  total: number;
  awardedXp: 0 | 20;
  replayed: boolean;
}

export function validateAttemptAcknowledgement(reply: unknown, answerCount: number): LessonAttemptAck {
  const { correct, total, awardedXp, replayed } = getFields(reply);
  assertValid(
    Number.isInteger(correct) &&
      (correct as number) >= 0 &&
      (correct as number) <= answerCount &&
      total === answerCount &&
      (awardedXp === 0 || awardedXp === 20) &&
      typeof replayed === 'boolean',
    'Invalid learning acknowledgement',
  );
  return reply as LessonAttemptAck;
}

/** Sends a completed quiz to the server. Throws if the server doesn't confirm it. */
export async function submitPendingLearningAttempt(
  { key, lessonId, contentVersion, answers }: LessonAttempt,
  request: (body: LessonAttemptRequest, key: string) => Promise<unknown>,
): Promise<LessonAttemptAck> {
  const reply = await request({ lessonId, contentVersion, answers: [...answers] }, key);
  return validateAttemptAcknowledgement(reply, answers.length);
}
