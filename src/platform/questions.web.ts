/*
 * Shows questions in the browser as dialog elements. askUser builds a card with buttons, hands the
 * dialog to addLayer and resolves its promise when a button or a dismissal closes it.
 * setQuestionStyle stores the font and colors as CSS variables on the root element, where the
 * style sheet that is added when the module loads picks them up.
 */
import { addLayer } from './pageLayers';
import type { Question, QuestionStyle } from './questions';

export const askUser = <Id extends string>(question: Question<Id>): Promise<Id | null> =>
  new Promise((resolve) => {
    const { title, message, answers, mustAnswer } = question;
    // Uses removeLayer, which gets its value only at the end of askUser, so this must not run
    // before addLayer has returned.
    const closeQuestion = (answer: Id | null) => {
      removeLayer();
      resolve(answer);
    };

    const buttons = answers.map(({ id, label, role }) => {
      const button = createElement('button', `answer ${role ?? ''}`, label);
      button.type = 'button';
      button.onclick = () => closeQuestion(id);
      return button;
    });
    const buttonRow = createElement('div', 'answers');
    buttonRow.append(...buttons);
    const questionCard = createElement('div', 'card');
    questionCard.append(
      createElement('h2', '', title),
      ...(message ? [createElement('p', '', message)] : []),
      buttonRow,
    );

    const dialog = createElement('dialog', 'question layer-fade');
    dialog.role = 'alertdialog';
    dialog.ariaLabel = title;
    if (message) dialog.ariaDescription = message;
    dialog.append(questionCard);

    // If mustAnswer is set, this does nothing, and the promise stays pending until a button is
    // pressed.
    const dismiss = () => {
      if (!mustAnswer) closeQuestion(null);
    };
    dialog.onclick = ({ target }) => {
      // Clicks inside the card bubble up to the dialog too, so only a click on the area around the
      // card dismisses the question.
      if (target === dialog) dismiss();
    };
    const removeLayer = addLayer(dialog, dismiss);
  });

function createElement<Name extends keyof HTMLElementTagNameMap>(name: Name, className: string, text = '') {
  const element = document.createElement(name);
  element.className = className;
  element.textContent = text;
  return element;
}

export function setQuestionStyle(questionStyle: QuestionStyle): void {
  for (const [name, value] of Object.entries(questionStyle)) {
    // Names of CSS variables are case-sensitive, so the style sheet must spell each key exactly as
    // in QuestionStyle: onPrimary becomes --question-onPrimary.
    document.documentElement.style.setProperty(`--question-${name}`, value);
  }
}

const questionStyleElement = document.createElement('style');
questionStyleElement.textContent = `
.question { align-items: center; justify-content: center; font: 600 15px/1.45 var(--question-font), sans-serif; }
.question[open] { background: #30213266; }
.question .card {
  box-sizing: border-box; width: min(340px, 100% - 48px); max-height: calc(100% - 48px); overflow: auto;
  padding: 22px; border: 1px solid var(--question-border); border-radius: 22px;
  background: var(--question-canvas); color: var(--question-text);
}
.question h2 { margin: 0; font-size: 18px; font-weight: 800; line-height: 1.3; }
.question p { margin: 8px 0 0; color: var(--question-muted); white-space: pre-line; }
.question .answers { display: flex; flex-wrap: wrap; gap: 10px; margin-top: 20px; }
.question .answer {
  flex: 1 1 auto; min-height: 48px; padding: 8px 16px; border: 1px solid transparent; border-radius: 24px;
  background: var(--question-primary); color: var(--question-onPrimary); font: inherit; font-weight: 800; cursor: pointer;
}
.question .answer.cancel {
  border-color: var(--question-controlBorder); background: transparent; color: var(--question-text);
}
.question .answer.destructive { background: var(--question-danger); color: var(--question-surface); }
.question .answer:focus-visible { outline: 3px solid var(--question-focusRing); outline-offset: 2px; }
`;
document.head.append(questionStyleElement);
