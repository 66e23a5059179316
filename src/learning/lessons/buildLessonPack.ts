/*
 * Joins two views of the same lessons into the pack that the lesson player reads: the curriculum
 * gives ids, versions and questions, and the authored contents give the myth, practice, takeaways
 * and estimate. Both are walked by position, so their order has to agree. Each lesson becomes a
 * fixed sequence of blocks, and the finished list is then serialized, given non-breaking spaces
 * and parsed again, which reaches strings at any depth.
 */
import type { Language } from '@/src/i18n/languages';
import type { Curriculum, CurriculumLesson } from '../curriculumDocument';
import type { BlockLesson, LessonBlock, LessonBlocksPack } from '../lessonBlocks';
import { paragraphsOf } from './buildCurriculum';
import type { LessonContent } from './lessonContent';
import { stages } from './path';

/** Converts the lessons of one language to the blocks that the lesson player shows. */
export function buildLessonPack(curriculum: Curriculum, language: Language): LessonBlocksPack {
  // Flattened in stage order, so that entry n here belongs to entry n of `curriculum.lessons`. The
  // ids are not compared: a different order would combine one lesson's title with another lesson's
  // cards.
  const contents = stages.flatMap((stage) => stage.lessons);
  return {
    schemaVersion: 2,
    locale: language,
    sourceCurriculumId: curriculum.curriculumId,
    sourceEditorialRevision: curriculum.editorialRevision,
    stages: curriculum.stages ?? [],
    lessons: addNonBreakingSpaces(
      curriculum.lessons.map((lesson, index) => buildLesson(lesson, contents[index]!, language)),
    ),
  };
}

/** Prevents line breaks between a number and its unit, and before a short last word. */
const addNonBreakingSpaces = (lessons: BlockLesson[]): BlockLesson[] =>
  JSON.parse(JSON.stringify(lessons).replace(/(\d) | (?=[^ "]{1,8}")/g, '$1\u00a0'));

/**
 * Title, objective and sources come from the curriculum, which is already in one language.
 * `language` is only passed on to choose the authored texts. A lesson without a stage gets an
 * empty `stageId`.
 */
function buildLesson(lesson: CurriculumLesson, content: LessonContent, language: Language): BlockLesson {
  return {
    lessonId: lesson.lessonId,
    version: lesson.version,
    stageId: lesson.stageId ?? '',
    title: lesson.title,
    objective: lesson.objective,
    blocks: buildBlocks(lesson, content, language),
    optionalAction: lesson.optionalAction.text,
    sources: lesson.sources,
  };
}

function buildBlocks(lesson: CurriculumLesson, content: LessonContent, language: Language): LessonBlock[] {
  // `number` starts the id of each block, as in "13-objective", which keeps block ids different
  // between lessons.
  const { number, estimate } = content;
  const { myth, practice, takeaways } = content[language];
  const blocks: LessonBlock[] = [
    { type: 'card', id: `${number}-objective`, kind: 'objective', text: lesson.objective },
  ];
  // Lessons without an estimate get no guessing block. The range runs from 0 to twice the answer,
  // so the answer lies in the middle: an answer of 3000000 gives 0 to 6000000.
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
  // The nested lists are flattened before numbering, so card numbers continue across paragraphs.
  // With two texts in the first paragraph, the second paragraph starts at card 3, and a text added
  // early shifts the ids after it.
  paragraphsOf(content[language])
    .flat()
    .forEach((text, index) => {
      blocks.push({ type: 'card', id: `${number}-card-${index + 1}`, kind: 'concept', text });
    });
  blocks.push({ type: 'myth', id: `${number}-myth`, answer: 'myth', ...myth });
  // `questionIndex` counts from 0 and points into `lesson.questions`, while the block id counts
  // from 1.
  lesson.questions.forEach((question, questionIndex) => {
    blocks.push({ type: 'quiz', id: `${number}-quiz-${questionIndex + 1}`, questionIndex, ...question });
  });
  blocks.push({ type: 'card', id: `${number}-summary`, kind: 'summary', points: takeaways });
  return blocks;
}
