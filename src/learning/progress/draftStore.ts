import { assertValid, fieldsOf } from '@/src/ledger/documentChecks';
import type { OwnerStorage } from '@/src/vault/ownerDocument';
import { findLesson } from '../curriculum';
import { learningDocument } from './learningDocument';

/** The quiz of a lesson that is half-way, in either language. */
export interface LearningDraft {
  lessonId: string;
  version: number;
  /** For each question, in the curriculum's order, the place of the chosen answer; null: none yet. */
  answers: (number | null)[];
}

interface LearningDraftDocument {
  schemaVersion: 1;
  draft: LearningDraft | null;
}

const noDraft: LearningDraftDocument = { schemaVersion: 1, draft: null };

function checkDraft(draft: unknown): LearningDraft {
  assertValid(typeof draft === 'object' && draft !== null, 'Invalid learning draft');
  const { lessonId, version, answers } = fieldsOf(draft);
  const questions = findLesson(lessonId, version)?.questions;
  assertValid(
    Array.isArray(answers) &&
      answers.length === questions?.length &&
      questions.every(({ choices }, index) => {
        const answer = answers[index];
        return answer === null || (Number.isInteger(answer) && answer >= 0 && answer < choices.length);
      }),
    'Invalid learning answers',
  );
  return { lessonId, version, answers: [...answers] } as LearningDraft;
}

function parseDraftDocument(stored: unknown): LearningDraftDocument {
  if (stored == null) return noDraft;
  const { schemaVersion, draft } = fieldsOf(stored);
  assertValid(schemaVersion === 1, 'Unsupported learning draft');
  return draft === null ? noDraft : { schemaVersion, draft: checkDraft(draft) };
}

/** Keeps one half-way lesson for each owner. */
export function createLearningDraftStore(storage: OwnerStorage) {
  const documents = learningDocument(storage, parseDraftDocument);

  const save = async (owner: string, draft: LearningDraft | null) => {
    const checked = draft && checkDraft(draft);
    await documents.change(owner, () => ({ schemaVersion: 1, draft: checked }));
  };

  return {
    load: async (owner: string) => (await documents.load(owner)).draft,
    save,
    clear: (owner: string) => save(owner, null),

    /** Leaves a draft alone that has gone on since. */
    async clearIfUnchanged(owner: string, expected: LearningDraft) {
      const { lessonId, version, answers } = checkDraft(expected);
      await documents.change(owner, (document) => {
        const { draft } = document;
        const unchanged =
          draft?.lessonId === lessonId &&
          draft.version === version &&
          draft.answers.every((answer, index) => answer === answers[index]);
        return unchanged ? noDraft : document;
      });
    },
  };
}
