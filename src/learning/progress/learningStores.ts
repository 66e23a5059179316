import { sealedStorage } from '@/src/vault/ownerDocument';
import { createAttemptOutbox } from '../cloud/attemptOutbox';
import { createLearningDraftStore } from './draftStore';
import { createLearningProgressStore } from './lessonProgressStore';
import { createWeeklyPracticeStore } from './weeklyPracticeStore';

// One of each for the whole app, so that its screens share turns and news.
export const learningProgress = createLearningProgressStore(sealedStorage('learning-progress'));
export const learningDrafts = createLearningDraftStore(sealedStorage('learning-draft'));
export const learningAttempts = createAttemptOutbox(sealedStorage('learning-attempts'));
export const weeklyPractice = createWeeklyPracticeStore(sealedStorage('learning-weekly'));
