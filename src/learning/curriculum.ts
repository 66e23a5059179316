import { normalizeLanguage } from '@/src/i18n/format';
import { type CurriculumLesson, validateCurriculum } from './curriculumDocument';
import { buildCurriculum } from './lessons/buildCurriculum';

// This module contains all lessons in both languages. Don't import it in code that runs at startup: the lessons are
// loaded only when they are needed.

/** The reference for the ids, versions, questions and correct answers of all lessons, in both languages. */
export const curriculum = validateCurriculum(buildCurriculum('vi'));

const englishCurriculum = validateCurriculum(buildCurriculum('en'));

export function curriculumForLanguage(languageTag: string) {
  return normalizeLanguage(languageTag) === 'en' ? englishCurriculum : curriculum;
}

/** Finds the lesson that stored data refers to. Returns undefined if this version doesn't exist. */
export const findLesson = (lessonId: unknown, version: unknown): CurriculumLesson | undefined =>
  curriculum.lessons.find((lesson) => lesson.lessonId === lessonId && lesson.version === version);
