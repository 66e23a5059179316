import { normalizeLanguage } from '@/src/i18n/format';
import { validateCurriculum } from './curriculumDocument';
import { writeCurriculum } from './lessons/writeCurriculum';

// All lessons in both languages come with this module. Only the learning room imports it, and that room
// loads when somebody opens it: nothing that runs at the app's start may.

/** The reference: which lessons, versions, questions and right answers there are, in every language. */
export const curriculum = validateCurriculum(writeCurriculum('vi'));

const englishCurriculum = validateCurriculum(writeCurriculum('en'));

export function curriculumForLanguage(languageTag: string) {
  return normalizeLanguage(languageTag) === 'en' ? englishCurriculum : curriculum;
}
