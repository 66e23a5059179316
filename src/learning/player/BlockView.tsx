/*
 * Picks the component for one lesson block by its type and hands it the matching saved answer. It
 * keeps no state: answers and the current guess come from the parent, and changes go back through
 * the callbacks.
 */
import type { BlockAnswers } from '../lessonAnswers';
import { quizBlocks } from '../lessonAnswers';
import type { BlockLesson, LessonBlock } from '../lessonBlocks';
import { CardBlock } from './CardBlock';
import { EstimateBlock } from './EstimateBlock';
import { MythBlock } from './MythBlock';
import { QuizBlock } from './QuizBlock';

interface BlockViewProps {
  block: LessonBlock;
  lesson: BlockLesson;
  answers: BlockAnswers;
  /**
   * The guess before it is submitted. An estimate block reports changes through
   * onEstimateGuessChange and is not given onAnswer.
   */
  estimateGuess: number;
  disabled: boolean;
  onAnswer: (answer: number) => void;
  onEstimateGuessChange: (guess: number) => void;
}

export function BlockView({
  block,
  lesson,
  answers,
  estimateGuess,
  disabled,
  onAnswer,
  onEstimateGuessChange,
}: BlockViewProps) {
  const answer = answers[block.id];
  switch (block.type) {
    case 'card':
      return <CardBlock block={block} lessonTitle={lesson.title} />;
    case 'myth':
      return <MythBlock block={block} answer={answer} disabled={disabled} onAnswer={onAnswer} />;
    case 'quiz': {
      // The number counts quiz blocks, not all blocks. indexOf compares by reference, so block
      // must be the same object as in the lesson; a copy would give -1 and show number 0.
      const questions = quizBlocks(lesson);
      return (
        <QuizBlock
          block={block}
          number={questions.indexOf(block) + 1}
          total={questions.length}
          answer={answer}
          disabled={disabled}
          onAnswer={onAnswer}
        />
      );
    }
    case 'estimate':
      return (
        <EstimateBlock
          block={block}
          guess={estimateGuess}
          answer={answer}
          disabled={disabled}
          onGuessChange={onEstimateGuessChange}
        />
      );
  }
}
