/*
 * Builds the Vietnamese and English lessons and returns them by language. Both packs are built,
 * parsed and compared with the curriculum of their language once, when the module loads, so a
 * mismatch makes the import fail.
 */
import { normalizeLanguage } from '@/src/i18n/format';
import { curriculum, curriculumForLanguage } from './curriculum';
import type { Curriculum } from './curriculumDocument';
import { quizBlocks } from './lessonAnswers';
import { type BlockLesson, type LessonBlocksPack, parseLessonBlocksPack } from './lessonBlocks';
import { buildLessonPack } from './lessons/buildLessonPack';

/** Throws if the lessons differ from the curriculum, because saved answers would then be wrong. */
export function assertPackMatchesCurriculum(
  pack: LessonBlocksPack,
  { lessons }: Curriculum,
): LessonBlocksPack {
  if (pack.lessons.length !== lessons.length) throw new Error('Lesson blocks do not match the curriculum');
  pack.lessons.forEach((lesson, index) => {
    // Lessons are compared by position, so their order must be the same too. The length check
    // above guarantees that this index exists.
    const { lessonId, version, questions } = lessons[index]!;
    if (lesson.lessonId !== lessonId || lesson.version !== version) {
      throw new Error(`Lesson ${lesson.lessonId} changed identity`);
    }
    const quizQuestions = quizBlocks(lesson);
    // Questions are matched by their index in the curriculum, so their order on the screen is
    // free. This check alone would accept a lesson with too few questions, which is why the number
    // is compared as well.
    const hasSameAnswerKey = quizQuestions.every(
      ({ questionIndex, correctIndex }) => questions[questionIndex]?.correctIndex === correctIndex,
    );
    if (quizQuestions.length !== questions.length || !hasSameAnswerKey) {
      throw new Error(`Lesson ${lesson.lessonId} changed its answer key`);
    }
  });
  return pack;
}

const lessonPacksByLanguage = {
  vi: assertPackMatchesCurriculum(parseLessonBlocksPack(buildLessonPack(curriculum, 'vi')), curriculum),
  en: assertPackMatchesCurriculum(
    parseLessonBlocksPack(buildLessonPack(curriculumForLanguage('en'), 'en')),
    curriculumForLanguage('en'),
  ),
};

export function lessonBlocksForLanguage(languageTag: string): LessonBlocksPack {
  return lessonPacksByLanguage[normalizeLanguage(languageTag)];
}

/** Returns the lessons in the order in which the user completes them, stage by stage. */
export function orderedLessons({ stages, lessons }: LessonBlocksPack): BlockLesson[] {
  if (stages.length === 0) return lessons;
  const lessonsById = new Map(lessons.map((lesson) => [lesson.lessonId, lesson]));
  // Sorts a copy, because `sort` would reorder the stages of the shared pack. An id without a
  // lesson becomes an empty list, which `flatMap` removes.
  return [...stages]
    .sort((a, b) => a.order - b.order)
    .flatMap((stage) => stage.lessonIds)
    .flatMap((id) => lessonsById.get(id) ?? []);
}
