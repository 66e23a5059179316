import { assertValid, fieldsOf } from '@/src/ledger/documentChecks';
import { isAttemptKey } from '@/src/ledger/recordChecks';
import type { OwnerStorage } from '@/src/vault/ownerDocument';
import { findLesson } from '../curriculum';
import { gradeQuiz } from '../gradeQuiz';
import { learningDocument } from '../progress/learningDocument';

/** One finished quiz on its way to the server. */
export interface LessonAttempt {
  /** Lets the server count the attempt once, however often it arrives. */
  key: string;
  lessonId: string;
  contentVersion: number;
  answers: number[];
}

interface AttemptOutboxDocument {
  schemaVersion: 1;
  attempts: LessonAttempt[];
}

const mostAttempts = 100;

function checkAttempt(attempt: unknown): LessonAttempt {
  const { key, lessonId, contentVersion, answers } = fieldsOf(attempt);
  assertValid(isAttemptKey(key), 'Invalid attempt key');
  const lesson = findLesson(lessonId, contentVersion);
  assertValid(lesson && Array.isArray(answers), 'Unknown lesson attempt');
  gradeQuiz(lesson, answers);
  return { key, lessonId: lesson.lessonId, contentVersion: lesson.version, answers: [...answers] };
}

function parseOutbox(stored: unknown): AttemptOutboxDocument {
  if (stored == null) return { schemaVersion: 1, attempts: [] };
  const { schemaVersion, attempts } = fieldsOf(stored);
  assertValid(
    schemaVersion === 1 && Array.isArray(attempts) && attempts.length <= mostAttempts,
    'Invalid attempt outbox',
  );
  const checked = attempts.map(checkAttempt);
  assertValid(new Set(checked.map(({ key }) => key)).size === checked.length, 'Duplicate attempt key');
  return { schemaVersion, attempts: checked };
}

/** Keeps each owner's finished quizzes until the server has them. */
export function createAttemptOutbox(storage: OwnerStorage) {
  const documents = learningDocument(storage, parseOutbox);
  const drains = new Map<string, Promise<void>>();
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

    /** The same attempt again changes nothing. */
    async enqueue(owner: string, attempt: LessonAttempt) {
      const added = checkAttempt(attempt);
      await documents.change(owner, (document) => {
        const known = document.attempts.find(({ key }) => key === added.key);
        if (!known) return { ...document, attempts: [...document.attempts, added] };
        if (JSON.stringify(known) !== JSON.stringify(added)) throw new Error('Attempt key payload mismatch');
        return document;
      });
    },

    /** Sends what is there, in order, up to the first failure. Whoever asks meanwhile shares the outcome. */
    async drain(owner: string, send: (attempt: LessonAttempt) => Promise<unknown>) {
      const running = drains.get(owner);
      if (running) return running;
      const drain = sendAll(owner, send).finally(() => drains.delete(owner));
      drains.set(owner, drain);
      return drain;
    },
  };
}
