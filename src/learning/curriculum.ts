import { normalizeLanguage } from '@/src/i18n/format';
import { type CurriculumLesson, validateCurriculum } from './curriculumDocument';
import { buildCurriculum } from './lessons/buildCurriculum';

// This file contains all lessons in both languages. Don't import it when the app starts.

/** The Vietnamese lessons. The English lessons have the same ids and correct answers. */
export const curriculum = validateCurriculum(buildCurriculum('vi'));

const englishCurriculum = validateCurriculum(buildCurriculum('en'));

export function curriculumForLanguage(languageTag: string) {
  return normalizeLanguage(languageTag) === 'en' ? englishCurriculum : curriculum;
}

/** Returns the lesson with this id and version, or undefined if it doesn't exist. */
export const findLesson = (lessonId: unknown, version: unknown): CurriculumLesson | undefined =>
  curriculum.lessons.find((lesson) => lesson.lessonId === lessonId && lesson.version === version);
