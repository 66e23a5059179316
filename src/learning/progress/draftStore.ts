import { assertValid, getFields } from '@/src/ledger/documentChecks';
import type { OwnerStorage } from '@/src/vault/ownerDocument';
import { findLesson } from '../curriculum';
import { createLearningDocumentStore } from './learningDocument';

/** The quiz answers of a lesson that the user has started but not finished. */
export interface LearningDraft {
  lessonId: string;
  version: number;
  /** For each question, the index of the chosen answer. Null if the question is not answered yet. */
  answers: (number | null)[];
}

interface LearningDraftDocument {
  schemaVersion: 1;
  draft: LearningDraft | null;
}

const emptyDraftDocument: LearningDraftDocument = { schemaVersion: 1, draft: null };

function parseDraft(draft: unknown): LearningDraft {
  assertValid(typeof draft === 'object' && draft !== null, 'Invalid learning draft');
  const { lessonId, version, answers } = getFields(draft);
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

function parseDraftDocument(storedDocument: unknown): LearningDraftDocument {
  if (storedDocument == null) return emptyDraftDocument;
  const { schemaVersion, draft } = getFields(storedDocument);
  assertValid(schemaVersion === 1, 'Unsupported learning draft');
  return draft === null ? emptyDraftDocument : { schemaVersion, draft: parseDraft(draft) };
}

/** Stores the draft of one started lesson for each owner. */
export function createLearningDraftStore(storage: OwnerStorage) {
  const draftDocumentStore = createLearningDocumentStore(storage, parseDraftDocument);

  const save = async (owner: string, draft: LearningDraft | null) => {
    const parsedDraft = draft && parseDraft(draft);
    await draftDocumentStore.change(owner, () => ({ schemaVersion: 1, draft: parsedDraft }));
  };

  return {
    load: async (owner: string) => (await draftDocumentStore.load(owner)).draft,
    save,
    clear: (owner: string) => save(owner, null),

    /** Deletes the draft only if it is still equal to `expected`. */
    async clearIfUnchanged(owner: string, expected: LearningDraft) {
      const { lessonId, version, answers } = parseDraft(expected);
      await draftDocumentStore.change(owner, (document) => {
        const { draft } = document;
        const isUnchanged =
          draft?.lessonId === lessonId &&
          draft.version === version &&
          draft.answers.every((answer, index) => answer === answers[index]);
        return isUnchanged ? emptyDraftDocument : document;
      });
    },
  };
}
