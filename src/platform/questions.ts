import { Alert } from 'react-native';
import { isAppCovered, onAppCoverChange } from './appCovered';
import { isForeground, onForegroundChange } from './device';
import { createLock } from './locks';

export type Answer<Id extends string> = { id: Id; label: string; role?: 'cancel' | 'destructive' };

export type Question<Id extends string> = {
  title: string;
  message?: string;
  /** One to three buttons, in reading order. */
  answers: Answer<Id>[];
  /** If true, the user can close the dialog only with its buttons. */
  mustAnswer?: boolean;
};

/** The font and colors ("#RRGGBB") of dialogs in browsers. Phones use the system's style. */
export interface QuestionStyle {
  font: string;
  canvas: string;
  surface: string;
  text: string;
  muted: string;
  border: string;
  controlBorder: string;
  primary: string;
  onPrimary: string;
  danger: string;
  focusRing: string;
}

/** Does nothing on a phone, where the system's own dialogs are used. */
export function setQuestionStyle(_style: QuestionStyle): void {}

// A second alert would replace the first one, so only one is shown at a time.
const withDialogLock = createLock();

/** Shows a dialog and resolves to the id of the chosen answer, or to null if the user dismissed the dialog. */
export const askUser = <Id extends string>(question: Question<Id>): Promise<Id | null> =>
  withDialogLock(async () => {
    for (;;) {
      await waitUntil(isForeground, onForegroundChange);
      await waitUntil(() => !isAppCovered(), onAppCoverChange);
      const answer = await showAlert(question);
      // Ignores answers that were given while the lock screen was shown, and asks again later.
      if (!isAppCovered()) return answer;
    }
  });

const showAlert = <Id extends string>({ title, message, answers, mustAnswer }: Question<Id>) =>
  new Promise<Id | null>((resolve) => {
    const buttons = answers.map(({ id, label, role }) => ({
      text: label,
      style: role ?? ('default' as const),
      onPress: () => resolve(id),
    }));
    Alert.alert(title, message, buttons, { cancelable: !mustAnswer, onDismiss: () => resolve(null) });
  });

const waitUntil = (condition: () => boolean, onChange: (listener: () => void) => () => void) =>
  new Promise<void>((resolve) => {
    if (condition()) return resolve();
    const unsubscribe = onChange(() => {
      if (!condition()) return;
      unsubscribe();
      resolve();
    });
  });
