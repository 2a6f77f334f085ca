import { Alert } from 'react-native';
import type { Dialog, Dialogs } from '../device.types';
import { createTurns } from '../turns';

function present<Answer extends string>(dialog: Dialog<Answer>, resolve: (answer: Answer) => void): void {
  const { title, message, buttons, dismissAnswer } = dialog;
  Alert.alert(
    title,
    message,
    buttons.map(({ text, style, answer }) => ({ text, style, onPress: () => resolve(answer) })),
    {
      cancelable: dismissAnswer !== undefined,
      // The system may take away even an alert that can't be cancelled; the question then still stands.
      onDismiss: () => (dismissAnswer === undefined ? present(dialog, resolve) : resolve(dismissAnswer)),
    },
  );
}

// A second alert would replace the first, which would never be answered.
const inTurn = createTurns();

export const dialogs: Dialogs = {
  show: (dialog) => inTurn(() => new Promise((resolve) => present(dialog, resolve))),
};
