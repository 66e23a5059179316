import { normalizeLanguage } from '@/src/i18n/format';
import { type CurriculumLesson, validateCurriculum } from './curriculumDocument';
import { writeCurriculum } from './lessons/buildCurriculum';

// All lessons in both languages come with this module. Only the learning room imports it, and that room
// loads when somebody opens it: nothing that runs at the app's start may.

/** The reference: which lessons, versions, questions and right answers there are, in every language. */
export const curriculum = validateCurriculum(writeCurriculum('vi'));

const englishCurriculum = validateCurriculum(writeCurriculum('en'));

export function curriculumForLanguage(languageTag: string) {
  return normalizeLanguage(languageTag) === 'en' ? englishCurriculum : curriculum;
}

/** The lesson that something stored is about; none when this version of it never was. */
export const findLesson = (lessonId: unknown, version: unknown): CurriculumLesson | undefined =>
  curriculum.lessons.find((lesson) => lesson.lessonId === lessonId && lesson.version === version);
