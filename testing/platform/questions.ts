import type { Question, QuestionStyle } from '@/src/platform/questions';

/** All questions that the app has asked the user. */
export const askedQuestions: Question<string>[] = [];

const nextAnswerIds: (string | null)[] = [];

export const setQuestionStyle = (_style: QuestionStyle): void => {};

/** Sets the user's answers to the next questions. Null means that the user closes the question. */
export function answerNext(...ids: (string | null)[]): void {
  nextAnswerIds.splice(0, nextAnswerIds.length, ...ids);
}

export async function askUser<Id extends string>(question: Question<Id>): Promise<Id | null> {
  askedQuestions.push(question);
  const chosenAnswerId = nextAnswerIds.shift() ?? null;
  if (chosenAnswerId === null) return null;
  const answer = question.answers.find(({ id }) => id === chosenAnswerId);
  if (!answer) throw new Error(`"${question.title}" has no answer "${chosenAnswerId}".`);
  return answer.id;
}
