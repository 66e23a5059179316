import type { BlockLesson, BlockStage } from '../lessonBlocks';

export interface PathStage {
  stageId: string;
  order: number;
  /** None: the whole path is one stage. */
  title?: string;
  lessons: { lesson: BlockLesson; number: number; isLastInStage: boolean; isOverallLast: boolean }[];
}

/** The stages as they are drawn: those that have lessons, each lesson with its number on the whole path. */
export function stagesOfPath(stages: readonly BlockStage[], lessons: readonly BlockLesson[]): PathStage[] {
  const everything = {
    stageId: 'all',
    order: 1,
    title: undefined,
    lessonIds: lessons.map((lesson) => lesson.lessonId),
  };
  const drawn = (stages.length > 0 ? [...stages].sort((a, b) => a.order - b.order) : [everything])
    .map(({ lessonIds, ...stage }) => ({
      ...stage,
      numbers: lessonIds
        .map((id) => lessons.findIndex(({ lessonId }) => lessonId === id))
        .filter((index) => index >= 0),
    }))
    .filter(({ numbers }) => numbers.length > 0);
  return drawn.map(({ stageId, order, title, numbers }, stage) => ({
    stageId,
    order,
    title,
    lessons: numbers.map((index, row) => {
      const isLastInStage = row === numbers.length - 1;
      return {
        lesson: lessons[index]!,
        number: index + 1,
        isLastInStage,
        isOverallLast: isLastInStage && stage === drawn.length - 1,
      };
    }),
  }));
}
