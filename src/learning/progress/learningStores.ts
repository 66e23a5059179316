import { createEncryptedStorage } from '@/src/vault/ownerDocument';
import { createAttemptOutbox } from '../cloud/attemptOutbox';
import { createLearningDraftStore } from './draftStore';
import { createLearningProgressStore } from './lessonProgressStore';
import { createWeeklyPracticeStore } from './weeklyPracticeStore';

// All screens share these stores, so that each screen has the latest data.
export const learningProgress = createLearningProgressStore(createEncryptedStorage('learning-progress'));
export const learningDrafts = createLearningDraftStore(createEncryptedStorage('learning-draft'));
export const learningAttempts = createAttemptOutbox(createEncryptedStorage('learning-attempts'));
export const weeklyPractice = createWeeklyPracticeStore(createEncryptedStorage('learning-weekly'));
