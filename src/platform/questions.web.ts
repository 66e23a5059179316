import { addLayer } from './pageLayers';
import type { Question } from './questions';

export const ask = <Id extends string>(question: Question<Id>): Promise<Id | null> =>
  new Promise((resolve) => {
    const { title, message, answers, mustAnswer } = question;
    const finish = (answer: Id | null) => {
      remove();
      resolve(answer);
    };

    const buttons = answers.map(({ id, label, role }) => {
      const button = element('button', `answer ${role ?? ''}`, label);
      button.type = 'button';
      button.onclick = () => finish(id);
      return button;
    });
    const row = element('div', 'answers');
    row.append(...buttons);
    const card = element('div', 'card');
    card.append(element('h2', '', title), ...(message ? [element('p', '', message)] : []), row);

    const dialog = element('dialog', 'question layer-fade');
    dialog.role = 'alertdialog';
    dialog.ariaLabel = title;
    if (message) dialog.ariaDescription = message;
    dialog.append(card);

    const dismiss = () => {
      if (!mustAnswer) finish(null);
    };
    dialog.onclick = ({ target }) => {
      if (target === dialog) dismiss();
    };
    const remove = addLayer(dialog, dismiss);
  });

function element<Name extends keyof HTMLElementTagNameMap>(name: Name, className: string, text = '') {
  const made = document.createElement(name);
  made.className = className;
  made.textContent = text;
  return made;
}

const style = document.createElement('style');
style.textContent = `
.question { align-items: center; justify-content: center; font: 16px/1.45 Nunito, system-ui, sans-serif; }
.question[open] { background: #30213266; }
.question .card {
  box-sizing: border-box; width: min(340px, 100% - 48px); max-height: calc(100% - 48px); overflow: auto;
  padding: 22px; border: 1px solid light-dark(#eaddd5, #4a3d48); border-radius: 22px;
  background: light-dark(#fff8ed, #2d252c); color: light-dark(#302132, #faedf0);
}
.question h2 { margin: 0; font-size: 19px; font-weight: 700; line-height: 1.3; }
.question p { margin: 8px 0 0; color: light-dark(#72636e, #d2bbc2); white-space: pre-line; }
.question .answers { display: flex; flex-wrap: wrap; gap: 10px; margin-top: 20px; }
.question .answer {
  flex: 1 1 auto; min-height: 48px; padding: 8px 16px; border: 1px solid transparent; border-radius: 24px;
  background: light-dark(#793268, #e9a3dc); color: light-dark(#fff, #302132); font: inherit; font-weight: 700; cursor: pointer;
}
.question .answer.cancel { border-color: #94818d; background: transparent; color: light-dark(#793268, #e9a3dc); }
.question .answer.destructive { background: #9f2545; color: #fff; }
.question .answer:focus-visible { outline: 3px solid light-dark(#075e83, #8fd0ee); outline-offset: 2px; }
`;
document.head.append(style);
