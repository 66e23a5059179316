import { assertValid, fieldsOf } from '@/src/ledger/documentChecks';
import { isIdempotencyKey } from '@/src/ledger/recordChecks';
import type { OwnerStorage } from '@/src/vault/ownerDocument';
import { findLesson } from '../curriculum';
import { gradeQuiz } from '../gradeQuiz';
import { createLearningDocument } from '../progress/learningDocument';

/** A completed quiz that is to be sent to the server. */
export interface LessonAttempt {
  /** Identifies the attempt, so that the server counts it only once, even if it is sent again. */
  key: string;
  lessonId: string;
  contentVersion: number;
  answers: number[];
}

interface AttemptOutboxDocument {
  schemaVersion: 1;
  attempts: LessonAttempt[];
}

const maxAttempts = 100;

function parseAttempt(attempt: unknown): LessonAttempt {
  const { key, lessonId, contentVersion, answers } = fieldsOf(attempt);
  assertValid(isIdempotencyKey(key), 'Invalid attempt key');
  const lesson = findLesson(lessonId, contentVersion);
  assertValid(lesson && Array.isArray(answers), 'Unknown lesson attempt');
  gradeQuiz(lesson, answers);
  return { key, lessonId: lesson.lessonId, contentVersion: lesson.version, answers: [...answers] };
}

function parseOutbox(stored: unknown): AttemptOutboxDocument {
  if (stored == null) return { schemaVersion: 1, attempts: [] };
  const { schemaVersion, attempts } = fieldsOf(stored);
  assertValid(
    schemaVersion === 1 && Array.isArray(attempts) && attempts.length <= maxAttempts,
    'Invalid attempt outbox',
  );
  const parsedAttempts = attempts.map(parseAttempt);
  assertValid(
    new Set(parsedAttempts.map(({ key }) => key)).size === parsedAttempts.length,
    'Duplicate attempt key',
  );
  return { schemaVersion, attempts: parsedAttempts };
}

/** Stores each owner's completed quizzes until the server has received them. */
export function createAttemptOutbox(storage: OwnerStorage) {
  const documents = createLearningDocument(storage, parseOutbox);
  const runningDrains = new Map<string, Promise<void>>();
  const load = async (owner: string) => (await documents.load(owner)).attempts;

  const sendAll = async (owner: string, send: (attempt: LessonAttempt) => Promise<unknown>) => {
    for (const attempt of await load(owner)) {
      await send(attempt);
      await documents.change(owner, (document) => ({
        ...document,
        attempts: document.attempts.filter(({ key }) => key !== attempt.key),
      }));
    }
  };

  return {
    load,

    /** Does nothing if the same attempt is already stored. */
    async enqueue(owner: string, attempt: LessonAttempt) {
      const newAttempt = parseAttempt(attempt);
      await documents.change(owner, (document) => {
        const existing = document.attempts.find(({ key }) => key === newAttempt.key);
        if (!existing) return { ...document, attempts: [...document.attempts, newAttempt] };
        if (JSON.stringify(existing) !== JSON.stringify(newAttempt))
          throw new Error('Attempt key payload mismatch');
        return document;
      });
    },

    /**
     * Sends the attempts in order and stops at the first error. A call while another one is running gets the same
     * result.
     */
    async drain(owner: string, send: (attempt: LessonAttempt) => Promise<unknown>) {
      const running = runningDrains.get(owner);
      if (running) return running;
      const drain = sendAll(owner, send).finally(() => runningDrains.delete(owner));
      runningDrains.set(owner, drain);
      return drain;
    },
  };
}
