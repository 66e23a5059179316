import type { Language } from '@/src/i18n/languages';
import type { Curriculum, CurriculumLesson } from '../curriculumDocument';
import type { BlockLesson, LessonBlock, LessonBlocksPack } from '../lessonBlocks';
import { paragraphsOf } from './buildCurriculum';
import type { LessonSource } from './lessonContent';
import { stages } from './path';

/** The lessons of one language as they are played, from its curriculum and the same sources. */
export function writeLessonPack(curriculum: Curriculum, language: Language): LessonBlocksPack {
  const sources = stages.flatMap((stage) => stage.lessons);
  return {
    schemaVersion: 2,
    locale: language,
    sourceCurriculumId: curriculum.curriculumId,
    sourceEditorialRevision: curriculum.editorialRevision,
    stages: curriculum.stages ?? [],
    lessons: keepTogether(
      curriculum.lessons.map((lesson, index) => writeLesson(lesson, sources[index]!, language)),
    ),
  };
}

/** On a card, a number shares its line with the next word, and no short last word has a line to itself. */
const keepTogether = (lessons: BlockLesson[]): BlockLesson[] =>
  JSON.parse(JSON.stringify(lessons).replace(/(\d) | (?=[^ "]{1,8}")/g, '$1\u00a0'));

function writeLesson(lesson: CurriculumLesson, source: LessonSource, language: Language): BlockLesson {
  return {
    lessonId: lesson.lessonId,
    version: lesson.version,
    stageId: lesson.stageId ?? '',
    title: lesson.title,
    objective: lesson.objective,
    blocks: writeBlocks(lesson, source, language),
    optionalAction: lesson.optionalAction.text,
    sources: lesson.sources,
  };
}

function writeBlocks(lesson: CurriculumLesson, source: LessonSource, language: Language): LessonBlock[] {
  const { number, estimate } = source;
  const { myth, practice, remember } = source[language];
  const blocks: LessonBlock[] = [
    { type: 'card', id: `${number}-objective`, kind: 'objective', text: lesson.objective },
  ];
  if (estimate) {
    blocks.push({
      type: 'estimate',
      id: `${number}-estimate`,
      prompt: practice.question,
      min: 0,
      max: estimate.answer * 2,
      step: estimate.step,
      answer: estimate.answer,
      unit: 'VND',
      explanation: practice.explanation,
    });
  }
  paragraphsOf(source[language])
    .flat()
    .forEach((text, index) => {
      blocks.push({ type: 'card', id: `${number}-card-${index + 1}`, kind: 'concept', text });
    });
  blocks.push({ type: 'myth', id: `${number}-myth`, answer: 'myth', ...myth });
  lesson.questions.forEach((question, questionIndex) => {
    blocks.push({ type: 'quiz', id: `${number}-quiz-${questionIndex + 1}`, questionIndex, ...question });
  });
  blocks.push({ type: 'card', id: `${number}-summary`, kind: 'summary', points: remember });
  return blocks;
}
