import { normalizeLanguage } from '@/src/i18n/format';
import { type CurriculumLesson, validateCurriculum } from './curriculumDocument';
import { buildCurriculum } from './lessons/buildCurriculum';

// Contains all lessons in both languages, so don't import this module in code that runs at startup.

/** The Vietnamese lessons. Their ids, versions and correct answers are also used for English. */
export const curriculum = validateCurriculum(buildCurriculum('vi'));

const englishCurriculum = validateCurriculum(buildCurriculum('en'));

export function curriculumForLanguage(languageTag: string) {
  return normalizeLanguage(languageTag) === 'en' ? englishCurriculum : curriculum;
}

/** Returns the lesson with this id and version, or undefined if it doesn't exist. */
export const findLesson = (lessonId: unknown, version: unknown): CurriculumLesson | undefined =>
  curriculum.lessons.find((lesson) => lesson.lessonId === lessonId && lesson.version === version);
