import { Alert } from 'react-native';
import { isAppCovered, onAppCoverChange } from './appCovered';
import { isForeground, onForegroundChange } from './device';
import { createLock } from './locks';

export type Answer<Id extends string> = { id: Id; label: string; role?: 'cancel' | 'destructive' };

export type Question<Id extends string> = {
  title: string;
  message?: string;
  /** One to three, in reading order. */
  answers: Answer<Id>[];
  /** The question closes only through its buttons. */
  mustAnswer?: boolean;
};

/** What questions wear where the app draws them itself. Colours are written #RRGGBB. */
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

/** The alerts of a phone look like the phone. */
export function setQuestionStyle(_look: QuestionStyle): void {}

// A second alert takes the first one off the screen, so each question waits for its turn.
const inTurn = createLock();

/** Resolves to the chosen answer, or to null when the person dismissed the question. */
export const ask = <Id extends string>(question: Question<Id>): Promise<Id | null> =>
  inTurn(async () => {
    for (;;) {
      await until(isForeground, onForegroundChange);
      await until(() => !isAppCovered(), onAppCoverChange);
      const answer = await showAlert(question);
      // The system keeps an open alert above the lock screen. What is pressed there doesn't count.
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

const until = (holds: () => boolean, onChange: (listener: () => void) => () => void) =>
  new Promise<void>((resolve) => {
    if (holds()) return resolve();
    const stop = onChange(() => {
      if (!holds()) return;
      stop();
      resolve();
    });
  });
