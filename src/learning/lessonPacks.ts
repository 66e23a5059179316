import { normalizeLanguage } from '@/src/i18n/format';
import { curriculum, curriculumForLanguage } from './curriculum';
import type { Curriculum } from './curriculumDocument';
import { quizBlocks } from './lessonAnswers';
import { type BlockLesson, type LessonBlocksPack, parseLessonBlocksPack } from './lessonBlocks';
import { buildLessonPack } from './lessons/buildLessonPack';

/**
 * Throws if lessons or correct answers differ from the curriculum, because progress, drafts and grades refer to the
 * curriculum.
 */
export function assertPackMatchesCurriculum(
  pack: LessonBlocksPack,
  { lessons }: Curriculum,
): LessonBlocksPack {
  if (pack.lessons.length !== lessons.length) throw new Error('Lesson blocks do not match the curriculum');
  pack.lessons.forEach((lesson, index) => {
    const { lessonId, version, questions } = lessons[index]!;
    if (lesson.lessonId !== lessonId || lesson.version !== version) {
      throw new Error(`Lesson ${lesson.lessonId} changed identity`);
    }
    const quiz = quizBlocks(lesson);
    const hasSameAnswerKey = quiz.every(
      ({ questionIndex, correctIndex }) => questions[questionIndex]?.correctIndex === correctIndex,
    );
    if (quiz.length !== questions.length || !hasSameAnswerKey) {
      throw new Error(`Lesson ${lesson.lessonId} changed its answer key`);
    }
  });
  return pack;
}

const packs = {
  vi: assertPackMatchesCurriculum(parseLessonBlocksPack(buildLessonPack(curriculum, 'vi')), curriculum),
  en: assertPackMatchesCurriculum(
    parseLessonBlocksPack(buildLessonPack(curriculumForLanguage('en'), 'en')),
    curriculumForLanguage('en'),
  ),
};

export function lessonBlocksForLanguage(languageTag: string): LessonBlocksPack {
  return packs[normalizeLanguage(languageTag)];
}

/** The lessons in the order of the path, stage by stage. */
export function orderedLessons({ stages, lessons }: LessonBlocksPack): BlockLesson[] {
  if (stages.length === 0) return lessons;
  const byId = new Map(lessons.map((lesson) => [lesson.lessonId, lesson]));
  return [...stages]
    .sort((a, b) => a.order - b.order)
    .flatMap((stage) => stage.lessonIds)
    .flatMap((id) => byId.get(id) ?? []);
}
