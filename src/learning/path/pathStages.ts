/*
 * Turns stage definitions, which refer to lessons by id, into display groups that hold the lessons
 * themselves. Stages are sorted and their ids resolved to indexes in the lesson list; empty stages
 * are then dropped before the end flags are set. Without any stages, one group with the id 'all'
 * takes every lesson.
 */
import type { BlockLesson, BlockStage } from '../lessonBlocks';

export interface PathStage {
  stageId: string;
  order: number;
  /** Undefined if the lessons are not divided into stages. */
  title?: string;
  /**
   * The number is the lesson's position in the whole list, starting at 1, so it does not restart
   * in each stage.
   */
  lessons: { lesson: BlockLesson; number: number; isLastInStage: boolean; isOverallLast: boolean }[];
}

/** Groups the lessons by stage and numbers them. Empty stages are omitted. */
export function buildPathStages(stages: readonly BlockStage[], lessons: readonly BlockLesson[]): PathStage[] {
  const allLessonsStage = {
    stageId: 'all',
    order: 1,
    title: undefined,
    lessonIds: lessons.map((lesson) => lesson.lessonId),
  };
  // The array is copied first because sort works in place and would reorder the caller's stages.
  // Ids without a lesson give index -1 and are filtered out.
  const nonEmptyStages = (
    stages.length > 0 ? [...stages].sort((a, b) => a.order - b.order) : [allLessonsStage]
  )
    .map(({ lessonIds, ...stage }) => ({
      ...stage,
      lessonIndexes: lessonIds
        .map((id) => lessons.findIndex(({ lessonId }) => lessonId === id))
        .filter((index) => index >= 0),
    }))
    .filter(({ lessonIndexes }) => lessonIndexes.length > 0);
  return nonEmptyStages.map(({ stageId, order, title, lessonIndexes }, stageIndex) => ({
    stageId,
    order,
    title,
    lessons: lessonIndexes.map((index, positionInStage) => {
      const isLastInStage = positionInStage === lessonIndexes.length - 1;
      return {
        lesson: lessons[index]!,
        number: index + 1,
        isLastInStage,
        isOverallLast: isLastInStage && stageIndex === nonEmptyStages.length - 1,
      };
    }),
  }));
}
