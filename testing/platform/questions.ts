import type { Question, QuestionStyle } from '@/src/platform/questions';

/** All questions that the app has asked, in order. */
export const askedQuestions: Question<string>[] = [];

const nextAnswers: (string | null)[] = [];

export const setQuestionStyle = (_style: QuestionStyle): void => {};

/** Sets the user's answers to the next questions, in order. Questions without an answer are dismissed. */
export function answerNext(...ids: (string | null)[]): void {
  nextAnswers.splice(0, nextAnswers.length, ...ids);
}

export async function askUser<Id extends string>(question: Question<Id>): Promise<Id | null> {
  askedQuestions.push(question);
  const chosenId = nextAnswers.shift() ?? null;
  if (chosenId === null) return null;
  const answer = question.answers.find(({ id }) => id === chosenId);
  if (!answer) throw new Error(`"${question.title}" has no answer "${chosenId}".`);
  return answer.id;
}
