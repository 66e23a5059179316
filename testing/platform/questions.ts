import type { Question, QuestionStyle } from '@/src/platform/questions';

/** All questions that the app has asked, in order. */
export const askedQuestions: Question<string>[] = [];

const nextAnswers: (string | null)[] = [];

export const setQuestionStyle = (_style: QuestionStyle): void => {};

/**
 * Sets the answers to the next questions, in order. Earlier answers that were not used are dropped. A question without
 * an answer is dismissed.
 */
export function answerNext(...ids: (string | null)[]): void {
  nextAnswers.splice(0, nextAnswers.length, ...ids);
}

export async function askUser<Id extends string>(question: Question<Id>): Promise<Id | null> {
  askedQuestions.push(question);
  const chosen = nextAnswers.shift() ?? null;
  if (chosen === null) return null;
  const answer = question.answers.find(({ id }) => id === chosen);
  if (!answer) throw new Error(`"${question.title}" has no answer "${chosen}".`);
  return answer.id;
}
