import { Alert } from 'react-native';
import { isAppCovered, onAppCoverChange } from './appCovered';
import { isForeground, onForegroundChange } from './device';
import { createLock } from './locks';

export type Answer<Id extends string> = { id: Id; label: string; role?: 'cancel' | 'destructive' };

export type Question<Id extends string> = {
  title: string;
  message?: string;
  /** The buttons of the dialog. */
  answers: Answer<Id>[];
  /** If true, the user can close the dialog only with its buttons. */
  mustAnswer?: boolean;
};

/** The font and colors of dialogs in browsers. */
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

/** Does nothing on a phone, because the phone's own dialogs are used. */
export function setQuestionStyle(_style: QuestionStyle): void {}

// Makes sure that only one dialog is shown at a time.
const withDialogLock = createLock();

/** Shows a dialog. Returns the id of the chosen answer, or null if the user closes the dialog. */
export const askUser = <Id extends string>(question: Question<Id>): Promise<Id | null> =>
  withDialogLock(async () => {
    for (;;) {
      await waitUntil(isForeground, onForegroundChange);
      await waitUntil(() => !isAppCovered(), onAppCoverChange);
      const answer = await showAlert(question);
      // The answer only counts if the app isn't locked.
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
