import { assertValid, getFields } from '@/src/ledger/documentChecks';
import { isIdempotencyKey } from '@/src/ledger/recordChecks';
import type { OwnerStorage } from '@/src/vault/ownerDocument';
import { findLesson } from '../curriculum';
import { gradeQuiz } from '../gradeQuiz';
import { createLearningDocumentStore } from '../progress/learningDocument';

/** A completed quiz that has not been sent to the server yet. */
export interface LessonAttempt {
  /** A unique id, so that the server never counts the same quiz twice. */
  key: string;
  lessonId: string;
  contentVersion: number;
  answers: number[];
}

interface AttemptOutboxDocument {
  schemaVersion: 1;
  attempts: LessonAttempt[];
}

const maxStoredQuizAttempts = 100;

function parseAttempt(attempt: unknown): LessonAttempt {
  const { key, lessonId, contentVersion, answers } = getFields(attempt);
  assertValid(isIdempotencyKey(key), 'Invalid attempt key');
  const lesson = findLesson(lessonId, contentVersion);
  assertValid(lesson && Array.isArray(answers), 'Unknown lesson attempt');
  gradeQuiz(lesson, answers);
  return { key, lessonId: lesson.lessonId, contentVersion: lesson.version, answers: [...answers] };
}

function parseOutbox(storedDocument: unknown): AttemptOutboxDocument {
  if (storedDocument == null) return { schemaVersion: 1, attempts: [] };
  const { schemaVersion, attempts } = getFields(storedDocument);
  assertValid(
    schemaVersion === 1 && Array.isArray(attempts) && attempts.length <= maxStoredQuizAttempts,
    'Invalid attempt outbox',
  );
  const parsedAttempts = attempts.map(parseAttempt);
  assertValid(
    new Set(parsedAttempts.map(({ key }) => key)).size === parsedAttempts.length,
    'Duplicate attempt key',
  );
  return { schemaVersion, attempts: parsedAttempts };
}

/** Stores completed quizzes until the server has received them. */
export function createAttemptOutbox(storage: OwnerStorage) {
  const outboxStore = createLearningDocumentStore(storage, parseOutbox);
  const sendPromisesByOwner = new Map<string, Promise<void>>();
  const load = async (owner: string) => (await outboxStore.load(owner)).attempts;

  const sendStoredAttempts = async (owner: string, send: (attempt: LessonAttempt) => Promise<unknown>) => {
    for (const attempt of await load(owner)) {
      await send(attempt);
      await outboxStore.change(owner, (document) => ({
        ...document,
        attempts: document.attempts.filter(({ key }) => key !== attempt.key),
      }));
    }
  };

  return {
    load,

    /** Does nothing if this quiz is already stored. */
    async enqueue(owner: string, attempt: LessonAttempt) {
      const newAttempt = parseAttempt(attempt);
      await outboxStore.change(owner, (document) => {
        const existingAttempt = document.attempts.find(({ key }) => key === newAttempt.key);
        if (!existingAttempt) return { ...document, attempts: [...document.attempts, newAttempt] };
        if (JSON.stringify(existingAttempt) !== JSON.stringify(newAttempt))
          throw new Error('Attempt key payload mismatch');
        return document;
      });
    },

    /** Sends the stored quizzes to the server in order. Stops at the first error. */
    async drain(owner: string, send: (attempt: LessonAttempt) => Promise<unknown>) {
      const sendPromise = sendPromisesByOwner.get(owner);
      if (sendPromise) return sendPromise;
      const drain = sendStoredAttempts(owner, send).finally(() => sendPromisesByOwner.delete(owner));
      sendPromisesByOwner.set(owner, drain);
      return drain;
    },
  };
}
